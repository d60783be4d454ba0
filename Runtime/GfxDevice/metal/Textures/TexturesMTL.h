#pragma once
#include "Platform/Metal/Descriptors.h"
#include "Runtime/Core/Memory.h"
#include "Runtime/GfxDevice/GfxTypes.h"
#include <compare>
#include <deque>
#include <map>

namespace Mtl {
class Device;
class RenderCommandEncoder;
class SamplerState;
} // namespace Mtl

using TextureMTL = std::shared_ptr<Mtl::Texture>;

struct SamplerKeyMTL {
    TextureFilterMode filter = kTexFilterPoint;
    TextureWrapMode wrap = kTexWrapRepeat;
    int anisotropy = 0;

    auto operator<=>(const SamplerKeyMTL&) const = default;
};

/// A texture and how it is sampled. On the Metal device, TextureIdMap.h maps texture IDs to these records.
struct NativeTextureRecord {
    TextureID id = TextureID::None; // none while the record is free
    TextureMTL texture;
    SamplerKeyMTL sampler;
    int lastDrawnFrame = 0;
};

/// Recycles records, so that registering the frames of a video allocates nothing.
class NativeTexturePool {
public:
    ~NativeTexturePool();
    NativeTextureRecord& Add(TextureID id); // also registers it for the ID
    void Remove(NativeTextureRecord& record);

private:
    std::deque<NativeTextureRecord, LabelAllocator<NativeTextureRecord, MemLabel::GfxDevice>> m_Records;
    Vector<NativeTextureRecord*, MemLabel::GfxDevice> m_Free;
};

/// The Metal textures behind texture IDs, how they are sampled, and which of them the next draw reads. IDs without a
/// record are ignored.
class TexturesMTL {
public:
    explicit TexturesMTL(std::shared_ptr<Mtl::Device> device) : m_Device(std::move(device)) {}

    void RegisterNativeTextureMTL(TextureID id, TextureMTL texture); // an ID keeps its sampler settings
    void UnregisterNativeTextureMTL(TextureID id);
    Mtl::Texture* GetNativeTextureMTL(TextureID id) const;
    void SetSampler(TextureID id, const SamplerKeyMTL& sampler);
    const std::shared_ptr<Mtl::SamplerState>& GetSamplerStateMTL(const SamplerKeyMTL& key);
    /// The ID's texture if it has this shape, or else a new one. Null when Metal has no such texture.
    Mtl::Texture* Provide(TextureID id, const Mtl::TextureDescriptor& shape, int64_t topLevelBytes);
    void SetWebCamPlaceholderTextureMTL(TextureID id);

    // Bindings reach the encoder with the next draw, so a texture that is replaced or deleted is never read.
    void Bind(ShaderStage stage, int unit, int samplerUnit, TextureID id);
    void UnbindAll();
    void ForgetEncoder();
    void SendBindings(Mtl::RenderCommandEncoder& encoder, int frame);
    int TakeLastDrawnFrame(TextureID id); // 0 if no draw has read it since the last call

private:
    static NativeTextureRecord* FindRecord(TextureID id);
    void Rebind(TextureID id);

    struct Binding {
        TextureID id = TextureID::None;
        int samplerUnit = 0;
        bool operator==(const Binding&) const = default;
    };
    static constexpr int kBindingCount = 2 * Mtl::kMaxTextures; // the vertex stage's, then the fragment stage's

    const std::shared_ptr<Mtl::Device> m_Device;
    NativeTexturePool m_Pool;
    std::map<SamplerKeyMTL, std::shared_ptr<Mtl::SamplerState>> m_Samplers;
    TextureMTL m_WebCamPlaceholder;
    Binding m_Bindings[kBindingCount];
    uint32_t m_BoundMask = 0, m_UnsentMask = 0;
};
