// Blends a terrain's splats into its base map, in 16.16 fixed point.
#include "Runtime/Core/Report.h"
#include "Runtime/Terrain/TerrainData.h"
#include "Runtime/Textures/Texture2D.h"
#include <bit>
#include <cstring>

namespace {
constexpr int kFractionBits = 16;
constexpr float kOne = 1 << kFractionBits;
constexpr ColorRGBA32 kWhite = {255, 255, 255, 255};

/// Maps the base map's texels to those of a splat's texture, along one axis. It wraps by masking, which is exact for
/// sizes that are powers of two.
struct SplatAxis {
    uint32_t start = 0, step = 0, mask = 0;

    SplatAxis() = default;
    SplatAxis(float repeats, float offsetInTerrains, int texels, int resolution)
        : step(ToFixed(repeats * float(texels) / float(resolution))),
          mask((uint32_t(texels) << kFractionBits) - 1) {
        start = ToFixed(repeats * offsetInTerrains * float(texels)) + step / 2;
    }

    static uint32_t ToFixed(float value) { return uint32_t(FloatToInt<int64_t>(std::floor(value * kOne))); }
    size_t GetTexel(int position) const { return ((start + uint32_t(position) * step) & mask) >> kFractionBits; }
};

/// The mip level of a splat's texture whose texels are about as large as the base map's.
struct SplatSampler {
    TerrainVector<ColorRGBA32> texels = {kWhite};
    size_t width = 1;
    SplatAxis u, v;
};

int ChooseMipLevel(const Texture2D& texture, Vector2f repeats, int resolution) {
    const auto perTile = [&](float count) { return int64_t(std::max(FloatToInt(float(resolution) / count), 1)); };
    const int64_t texelCount = int64_t(texture.GetDataWidth()) * texture.GetDataHeight();
    const uint64_t perBaseTexel = uint64_t(texelCount / (perTile(repeats.x) * perTile(repeats.y)));
    const int level = (int(std::bit_width(perBaseTexel)) - 1) / 2; // each level has a quarter of the texels
    return std::max(std::min(level, texture.CountDataMipmaps() - 1), 0);
}

SplatSampler MakeSampler(const SplatPrototype& splat, const Texture2D& texture, TerrainData& owner, int resolution) {
    const Vector3f size = owner.GetHeightmap().TerrainSize();
    const Vector2f repeats = {size.x / splat.tileSize.x, size.z / splat.tileSize.y};
    const int level = ChooseMipLevel(texture, repeats, resolution);
    const int width = std::max(texture.GetDataWidth() >> level, 1);
    const int height = std::max(texture.GetDataHeight() >> level, 1);
    SplatSampler sampler = {TerrainVector<ColorRGBA32>(size_t(width * height)), size_t(width),
                            SplatAxis(repeats.x, splat.tileOffset.x / size.x, width, resolution),
                            SplatAxis(repeats.y, splat.tileOffset.y / size.z, height, resolution)};
    if (!CanReadPixelsOnThisThread(texture) || !texture.GetPixels32(level, sampler.texels.data()))
        ReportErrorAbout(owner.GetInstanceID(), "Failed to get pixels of splat texture");
    return sampler;
}

/// Multiplies a colour by weight / 256, red and blue at once. Alpha is dropped.
uint32_t Weigh(ColorRGBA32 color, uint32_t weight) {
    constexpr uint32_t kRedAndBlue = 0x00FF00FF, kGreen = 0x0000FF00;
    const auto texel = std::bit_cast<uint32_t>(color);
    return ((texel & kRedAndBlue) * weight >> 8 & kRedAndBlue) | ((texel >> 8 & kRedAndBlue) * weight & kGreen);
}

void BlendSplats(std::span<const SplatSampler> samplers, const uint8_t* weights, int alphamapResolution, int resolution,
                 uint8_t* image) {
    const size_t count = samplers.size();
    const size_t alphaStep = (size_t(alphamapResolution) << kFractionBits) / size_t(resolution);
    TerrainVector<uint32_t> row;
    for (int y = 0; y < resolution; ++y) {
        const uint8_t* weightRow =
            weights + (size_t(y) * alphaStep >> kFractionBits) * size_t(alphamapResolution) * count;
        row.assign(size_t(resolution), count ? 0 : std::bit_cast<uint32_t>(kWhite));
        for (size_t splat = 0; splat < count; ++splat) {
            const SplatSampler& sampler = samplers[splat];
            const ColorRGBA32* texels = &sampler.texels[sampler.v.GetTexel(y) * sampler.width];
            for (int x = 0; x < resolution; ++x) {
                const uint8_t weight = weightRow[(size_t(x) * alphaStep >> kFractionBits) * count + splat];
                row[size_t(x)] += Weigh(texels[sampler.u.GetTexel(x)], weight);
            }
        }
        const size_t rowBytes = row.size() * sizeof(uint32_t);
        memcpy(image + size_t(y) * rowBytes, row.data(), rowBytes);
    }
}
} // namespace

void SplatDatabase::RecalculateBaseMap(bool upload) {
    m_IsBaseMapDirty = false;
    Texture2D& baseMap = m_BaseMap.GetOrCreate();
    constexpr uint32_t kFlags = Texture2D::kInitMipMaps | Texture2D::kInitKeepsDeviceCopy;
    if (!baseMap.InitTexture(baseMapResolution, baseMapResolution, RGBA32, kFlags)) return;

    TerrainVector<SplatSampler> samplers(splats.size());
    bool isSRGB = false;
    for (size_t i = 0; i < splats.size(); ++i) {
        const Texture2D* texture = splats[i].texture;
        if (!texture) {
            ReportErrorAbout(m_Owner.GetInstanceID(), "Terrain splat %d is null.", int(i));
            continue;
        }
        samplers[i] = MakeSampler(splats[i], *texture, m_Owner, baseMapResolution);
        isSRGB |= texture->GetStoredColorSpace() != 0;
    }
    baseMap.SetStoredColorSpace(isSRGB);

    TerrainVector<uint8_t> weights;
    GetAlphamapWeights(weights);
    BlendSplats(samplers, weights.data(), alphamapResolution, baseMapResolution, baseMap.GetImageData());
    baseMap.RebuildMipMap();
    if (upload) UploadBaseMap();
}
