#pragma once
#include "Runtime/GfxDevice/metal/Geometry/ScratchRingMTL.h"
#include "Runtime/GfxDevice/metal/Targets/RenderPassesMTL.h"
#include <map>

namespace Mtl {
class Library;
}

/// Operations that Metal lacks, drawn as quads: clears in the middle of a pass, and copies that stretch, flip or
/// convert. They use programs of their own, so that the device never calls the engine's materials.
class QuadsMTL {
public:
    QuadsMTL(std::shared_ptr<Mtl::Device> device, const FrameIndicesMTL& frames);
    void StartFrame() { m_Values.SetFrame(); }

    /// Clears within the scissor rectangle. Replaces the encoder's other state.
    void Clear(Mtl::RenderCommandEncoder& encoder, const AttachmentFormatsMTL& formats, const RectInt& target,
               const ClearValuesMTL& clear);

    struct Copying {
        std::shared_ptr<Mtl::Texture> source, destination; // plain 2D textures
        Mtl::Region from, to;
        bool flipsRows = false;
    };
    void Copy(Mtl::CommandBuffer& commands, const Copying& copy); // in a pass of its own

private:
    struct PipelineKey {
        bool copies = false, writesColor = true;
        AttachmentFormatsMTL formats;
        auto operator<=>(const PipelineKey&) const = default;
    };
    struct Values;
    const std::shared_ptr<Mtl::RenderPipelineState>& GetPipeline(const PipelineKey& key);
    void Draw(Mtl::RenderCommandEncoder& encoder, const PipelineKey& key, const Values& values);

    const std::shared_ptr<Mtl::Device> m_Device;
    std::shared_ptr<Mtl::Library> m_Library; // compiled on first use
    std::map<PipelineKey, std::shared_ptr<Mtl::RenderPipelineState>> m_Pipelines;
    std::shared_ptr<Mtl::DepthStencilState> m_ClearStates[kClearAll + 1]; // indexed by ClearFlags
    std::shared_ptr<Mtl::SamplerState> m_Sampler;
    std::shared_ptr<Mtl::Buffer> m_Corners;
    ScratchRingMTL m_Values;
};
