#include "Runtime/Terrain/Ground/SplatDatabase.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Terrain/TerrainData.h"
#include "Runtime/Textures/Texture2D.h"
#include <cstring>

void SplatDatabase::CheckConsistency() {
    if (splats.size() > kMaxSplats) {
        m_Owner.ReportDamage("it has more than 128 splats");
        splats.resize(kMaxSplats);
    }
    if (alphaTextures.size() > size_t(GetNeededAlphamapCount())) {
        m_Owner.ReportDamage("it has more alphamaps than its splats need");
        alphaTextures.erase(alphaTextures.begin() + GetNeededAlphamapCount(), alphaTextures.end());
    }
    for (int* resolution : {&alphamapResolution, &baseMapResolution})
        if (*resolution < 1 || *resolution > kMaxResolution) {
            m_Owner.ReportDamage("the resolution of its alphamaps or of its base map is out of range");
            *resolution = kDefaultResolution;
        }
}

Texture2D* SplatDatabase::GetAlphaTexture(int index) const {
    return size_t(index) < alphaTextures.size() ? alphaTextures[size_t(index)].Deref() : nullptr;
}

static void FillWithColor(Texture2D& texture, const ColorRGBAf& color, const TerrainData& owner) {
    if (!texture.HasPixels()) return ReportErrorAbout(owner.GetInstanceID(), "Unable to retrieve image reference");
    const int side = texture.GetDataWidth();
    const TerrainVector<ColorRGBAf> row(size_t(side), color);
    for (int y = 0; y < side; ++y) texture.SetPixels(0, y, side, 1, row, 0);
    texture.Apply(true, false);
}

void SplatDatabase::CreateMissingAlphamaps() {
    const int count = std::min(GetNeededAlphamapCount(), int(alphaTextures.size()));
    for (int index = 0; index < count; ++index) {
        if (GetAlphaTexture(index)) continue;
        auto* texture = CreateObjectAsleep<Texture2D>();
        texture->InitTexture(alphamapResolution, alphamapResolution, ARGB32, Texture2D::kInitMipMaps);
        FillWithColor(*texture, {index == 0 ? 1.f : 0.f, 0, 0, 0}, m_Owner);
        texture->SetWrapMode(kTexWrapClamp);
        char name[32];
        snprintf(name, sizeof name, "SplatAlpha %u", unsigned(alphaTextures.size()));
        texture->SetName(name);
        alphaTextures[size_t(index)] = texture;
    }
    m_IsBaseMapDirty = true;
}

/// Takes the resolution from the first alphamap, and reports others that differ from it.
void SplatDatabase::ValidateAlphamaps() {
    const InstanceID owner = m_Owner.GetInstanceID();
    for (int index = 0; index < int(alphaTextures.size()); ++index) {
        const Texture2D* texture = GetAlphaTexture(index);
        if (!texture) {
            ReportErrorAbout(owner, "splatdatabase alphamap %d is null", index);
            continue;
        }
        const int width = texture->GetDataWidth();
        if (width == alphamapResolution) continue;
        if (index > 0) {
            ReportErrorAbout(owner, "splatdatabase alphamap %d texture size doesn't match to other alphamap textures.",
                             index);
            continue;
        }
        ReportFormatted(__FILE__, __LINE__, kReportWarning, owner,
                        "splatdatabase alphamap %d texture size doesn't match alphamap resolution setting: please "
                        "resave the terrain asset.",
                        index);
        alphamapResolution = std::clamp(width, 1, kMaxResolution);
    }
}

void SplatDatabase::GetAlphamapWeights(TerrainVector<uint8_t>& weights) {
    ValidateAlphamaps();
    const size_t texelCount = size_t(alphamapResolution * alphamapResolution);
    weights.assign(texelCount * splats.size(), 0);
    TerrainVector<ColorRGBA32> texels(alphaTextures.empty() ? 0 : texelCount);
    for (int index = 0; index < int(alphaTextures.size()); ++index) {
        const Texture2D* texture = GetAlphaTexture(index);
        const bool fits =
            texture && texture->GetDataWidth() == alphamapResolution && texture->GetDataHeight() == alphamapResolution;
        if (!fits || !CanReadPixelsOnThisThread(*texture) || !texture->GetPixels32(0, texels.data())) {
            ReportErrorAbout(m_Owner.GetInstanceID(), "splatdatabase alphamap %d is invalid", index);
            continue;
        }
        const size_t first = size_t(index * kSplatsPerAlphamap);
        const size_t channels = std::min(splats.size() - first, size_t(kSplatsPerAlphamap));
        for (size_t texel = 0; texel < texelCount; ++texel)
            memcpy(&weights[texel * splats.size() + first], &texels[texel], channels);
    }
}

bool SplatDatabase::UpdateBaseMapIfDirty() {
    if (!m_IsBaseMapDirty) return false;
    RecalculateBaseMap(true);
    return true;
}
