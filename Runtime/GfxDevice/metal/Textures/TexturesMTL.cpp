#include "Runtime/GfxDevice/metal/Textures/TexturesMTL.h"
#include "Platform/Metal/Encoders.h"
#include "Platform/Metal/States.h"
#include "Platform/Metal/Texture.h"
#include "Runtime/Core/Memory/TrackedAllocations.h"
#include "Runtime/Core/Text/Format.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/TextureIdMap.h"
#include <bit>
#include <utility>

NativeTexturePool::~NativeTexturePool() {
    for (NativeTextureRecord& record : m_Records)
        if (record.id != TextureID::None) Remove(record);
}

NativeTextureRecord& NativeTexturePool::Add(TextureID id) {
    if (m_Free.empty()) m_Free.push_back(&m_Records.emplace_back());
    NativeTextureRecord& record = *m_Free.back();
    m_Free.pop_back();
    record.id = id;
    SetNativeTexture(id, reinterpret_cast<NativeTexture>(&record));
    return record;
}

void NativeTexturePool::Remove(NativeTextureRecord& record) {
    UnregisterTrackedAllocation(size_t(record.id), __FILE__, __LINE__);
    EraseNativeTexture(record.id);
    record = {};
    m_Free.push_back(&record);
}

// Records

NativeTextureRecord* TexturesMTL::FindRecord(TextureID id) {
    return id == TextureID::None ? nullptr : reinterpret_cast<NativeTextureRecord*>(FindNativeTexture(id));
}

void TexturesMTL::RegisterNativeTextureMTL(TextureID id, TextureMTL texture) {
    if (id == TextureID::None) return;
    NativeTextureRecord* record = FindRecord(id);
    (record ? *record : m_Pool.Add(id)).texture = std::move(texture);
    Rebind(id);
}

void TexturesMTL::UnregisterNativeTextureMTL(TextureID id) {
    if (NativeTextureRecord* record = FindRecord(id)) m_Pool.Remove(*record);
    Rebind(id);
}

Mtl::Texture* TexturesMTL::GetNativeTextureMTL(TextureID id) const {
    const NativeTextureRecord* record = FindRecord(id);
    return record ? record->texture.get() : nullptr;
}

Mtl::Texture* TexturesMTL::Provide(TextureID id, const Mtl::TextureDescriptor& shape, int64_t topLevelBytes) {
    if (Mtl::Texture* texture = GetNativeTextureMTL(id); texture && texture->GetDescriptor() == shape) return texture;
    RegisterNativeTextureMTL(id, Mtl::Texture::Create(m_Device, shape));
    UnregisterTrackedAllocation(size_t(id), __FILE__, __LINE__);
    Mtl::Texture* texture = GetNativeTextureMTL(id);
    const double mipFactor = shape.mipmapLevelCount > 1 ? 1.33 : 1;
    if (texture)
        RegisterTrackedAllocation(size_t(id), int64_t(double(topLevelBytes) * mipFactor), nullptr, __FILE__, __LINE__);
    return texture;
}

void TexturesMTL::SetWebCamPlaceholderTextureMTL(TextureID id) {
    constexpr int kSide = 4;
    if (!m_WebCamPlaceholder) {
        const uint32_t black[kSide * kSide] = {};
        m_WebCamPlaceholder = Mtl::Texture::Create(
            m_Device, {.pixelFormat = Mtl::PixelFormat::BGRA8Unorm, .width = kSide, .height = kSide});
        if (m_WebCamPlaceholder)
            m_WebCamPlaceholder->ReplaceRegion({0, 0, kSide, kSide}, 0, 0, black, sizeof black / kSide);
    }
    RegisterNativeTextureMTL(id, m_WebCamPlaceholder);
    SetSampler(id, {kTexFilterBilinear, kTexWrapClamp, 1});
}

// Samplers

void TexturesMTL::SetSampler(TextureID id, const SamplerKeyMTL& sampler) {
    if (NativeTextureRecord* record = FindRecord(id)) record->sampler = sampler;
    Rebind(id);
}

const std::shared_ptr<Mtl::SamplerState>& TexturesMTL::GetSamplerStateMTL(const SamplerKeyMTL& key) {
    std::shared_ptr<Mtl::SamplerState>& sampler = m_Samplers[key];
    if (sampler) return sampler;
    Mtl::SamplerDescriptor descriptor;
    descriptor.minFilter = descriptor.magFilter =
        key.filter == kTexFilterPoint ? Mtl::MinMagFilter::Nearest : Mtl::MinMagFilter::Linear;
    descriptor.mipFilter = key.filter == kTexFilterTrilinear ? Mtl::MipFilter::Linear : Mtl::MipFilter::Nearest;
    descriptor.addressMode = key.wrap == kTexWrapRepeat ? Mtl::AddressMode::Repeat : Mtl::AddressMode::ClampToEdge;
    descriptor.maxAnisotropy = std::clamp(key.anisotropy, 1, gGraphicsCaps.maxAnisoLevel);
    descriptor.label = FormatString("Sampler_flt%i_wrap%i", key.filter, key.wrap);
    sampler = std::make_shared<Mtl::SamplerState>(m_Device, descriptor);
    return sampler;
}

// Bindings

void TexturesMTL::Bind(ShaderStage stage, int unit, int samplerUnit, TextureID id) {
    if (unit < 0 || unit >= Mtl::kMaxTextures || (stage != kShaderStageVertex && stage != kShaderStageFragment)) return;
    const int index = (stage == kShaderStageVertex ? 0 : Mtl::kMaxTextures) + unit;
    const Binding binding = {id, samplerUnit < 0 ? unit : samplerUnit};
    const uint32_t bit = 1u << index;
    if (m_BoundMask & bit && m_Bindings[index] == binding) return;
    m_Bindings[index] = binding;
    m_BoundMask |= bit;
    m_UnsentMask |= bit;
}

void TexturesMTL::Rebind(TextureID id) {
    for (int index = 0; index < kBindingCount; ++index)
        if (m_Bindings[index].id == id) m_UnsentMask |= m_BoundMask & 1u << index;
}

int TexturesMTL::TakeLastDrawnFrame(TextureID id) {
    NativeTextureRecord* record = FindRecord(id);
    return record ? std::exchange(record->lastDrawnFrame, 0) : 0;
}

void TexturesMTL::UnbindAll() { m_BoundMask = m_UnsentMask = 0; }
void TexturesMTL::ForgetEncoder() { m_UnsentMask = m_BoundMask; }

void TexturesMTL::SendBindings(Mtl::RenderCommandEncoder& encoder, int frame) {
    for (; m_UnsentMask; m_UnsentMask &= m_UnsentMask - 1) {
        const int index = std::countr_zero(m_UnsentMask), unit = index % Mtl::kMaxTextures;
        const Mtl::Stage stage = index < Mtl::kMaxTextures ? Mtl::Stage::Vertex : Mtl::Stage::Fragment;
        NativeTextureRecord* record = FindRecord(m_Bindings[index].id);
        if (record) record->lastDrawnFrame = frame;
        const bool isReadable = record && record->texture && record->texture->GetDescriptor().sampleCount == 1;
        encoder.SetTexture(stage, isReadable ? record->texture : nullptr, unit);
        if (isReadable)
            encoder.SetSamplerState(stage, GetSamplerStateMTL(record->sampler), m_Bindings[index].samplerUnit);
    }
}
