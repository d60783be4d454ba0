#include "Runtime/Camera/Lighting/LightmapSettings.h"
#include "Runtime/Camera/Lighting/LevelManagerOrDefault.h"
#include "Runtime/Camera/Lighting/Probes/LightProbes.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/Properties/ShaderKeywords.h"
#include "Runtime/Textures/BuiltinTextures.h"
#include "Runtime/Textures/Texture2D.h"
#include "Runtime/Transfer/Transfer.h"

template <class Kind> void LightmapData::Transfer(Kind& transfer) {
    transfer.Transfer(lightmap, "m_Lightmap");
    transfer.Transfer(indirectLightmap, "m_IndirectLightmap");
}

template <class Kind> void LightmapSettings::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_LightProbes, "m_LightProbes");
    transfer.Transfer(m_Lightmaps, "m_Lightmaps");
    transfer.Transfer(m_LightmapsMode, "m_LightmapsMode");
    transfer.Transfer(m_BakedColorSpace, "m_BakedColorSpace");
    transfer.Transfer(m_UseDualLightmapsInForward, "m_UseDualLightmapsInForward");
    transfer.Align();
}
IMPLEMENT_TRANSFER(LightmapSettings)

static TextureID GetTextureID(const Texture2D* texture) { return texture ? texture->GetTextureID() : TextureID::None; }

void LightmapSettings::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    RebuildTextureTable();
}

LightProbes* LightmapSettings::GetLightProbes() const { return m_LightProbes; }

void LightmapSettings::AppendLightmaps(std::span<const LightmapData> lightmaps) {
    const int room = std::max(kMaxLightmaps - int(m_Lightmaps.size()), 0);
    if (int(lightmaps.size()) > room) {
        ReportError("Can't append %i lightmaps, since that would exceed the %i lightmaps limit. Appending only %i "
                    "lightmaps. Objects that use lightmaps past that limit won't get proper lightmaps.",
                    int(lightmaps.size()), kMaxLightmaps, room);
        lightmaps = lightmaps.first(size_t(room));
    }
    if (lightmaps.empty()) return;
    m_Lightmaps.insert(m_Lightmaps.end(), lightmaps.begin(), lightmaps.end());
    RebuildTextureTable();
}

void LightmapSettings::RebuildTextureTable() {
    m_Textures.clear();
    for (const LightmapData& data : GetLightmaps().first(std::min<size_t>(m_Lightmaps.size(), kMaxLightmaps)))
        m_Textures.push_back({GetTextureID(data.lightmap), GetTextureID(data.indirectLightmap)});
}

LightmapSettings& GetLightmapSettings() {
    return GetLevelManagerOrDefault<LightmapSettings>(ManagerSlot::LightmapSettings);
}

static void SetBuiltinTexture(ShadeWork::TexEnv& slot, TextureID texture) {
    slot.SetTextureID(texture, kTexDim2D, {1, 1});
}

bool SetupLightmapKeywordsAndTextures(const LightmapSettings& settings, int lightmapIndex, const Vector4f& tilingOffset,
                                      bool alsoMatrix) {
    const LightmapSettings::LightmapTextures* textures = settings.FindLightmapTextures(size_t(lightmapIndex));
    const bool isDirectional = textures && settings.GetLightmapsMode() == kDirectionalLightmaps;
    gShaderKeywords.Set(ShaderKeyword::kLightmapOn, textures);
    gShaderKeywords.Set(ShaderKeyword::kLightmapOff, !textures);
    gShaderKeywords.Set(ShaderKeyword::kDirLightmapOn, isDirectional);
    gShaderKeywords.Set(ShaderKeyword::kDirLightmapOff, !isDirectional);
    if (!textures) return false;

    BuiltinShaderParamValues& values = GetGfxDevice().GetBuiltinParamValues();
    const TextureID black = GetTextureID(GetBlackTexture());
    const TextureID indirect = textures->indirect != TextureID::None ? textures->indirect : black;
    SetBuiltinTexture(values.texEnvs[BuiltinTexture("ulmar_Lightmap")], textures->lightmap);
    SetBuiltinTexture(values.texEnvs[BuiltinTexture("ulmar_LightmapInd")], indirect);
    SetBuiltinTexture(values.texEnvs[BuiltinTexture("ulmar_LightmapThird")], black); // files hold no third lightmap
    values.vectors[BuiltinVector("ulmar_LightmapST")] = tilingOffset;
    if (alsoMatrix) {
        Matrix4x4f& matrix = values.matrices[BuiltinMatrix("ulmar_LightmapMatrix")];
        matrix.SetTranslate({tilingOffset.z, tilingOffset.w, 0});
        matrix.Scale({tilingOffset.x, tilingOffset.y, 1});
    }
    return true;
}
