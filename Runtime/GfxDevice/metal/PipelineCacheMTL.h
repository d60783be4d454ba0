#pragma once
#include "Runtime/GfxDevice/RenderStates.h"
#include "Runtime/GfxDevice/metal/Targets/RenderSurfaceMTL.h"

class GpuProgramMetal;
struct VertexDescriptorEntryMTL;
namespace Mtl {
struct DepthStencilState;
struct RenderPipelineState;
} // namespace Mtl

struct MetalPipelineKey {
    GpuProgramMetal *vertexProgram = nullptr, *fragmentProgram = nullptr;
    const VertexDescriptorEntryMTL* vertexDescriptor = nullptr;
    const DeviceBlendState* blend = nullptr; // null means opaque
    AttachmentFormatsMTL formats;
    FogMode fogMode = kFogDisabled;
    bool depthWrite = false;

    auto operator<=>(const MetalPipelineKey&) const = default;
};

struct MetalDepthStencilKey {
    const DeviceDepthState* depth = nullptr; // null means neither tested nor written
    const DeviceStencilState* stencil = nullptr;
    bool invert = false; // the projection is inverted

    auto operator<=>(const MetalDepthStencilKey&) const = default;
};

/// Caches Metal's state objects by combinations of the engine's. Each is created on first use, which can take
/// milliseconds.
class PipelineCacheMTL {
public:
    /// Systems before 8.1 want the stencil faces exchanged under an inverted projection.
    explicit PipelineCacheMTL(bool swapsStencilFaces) : m_SwapsStencilFaces(swapsStencilFaces) {}

    /// Null for a combination that Metal refuses; that is printed once.
    const std::shared_ptr<Mtl::RenderPipelineState>& GetPipelineState(const MetalPipelineKey& key);
    const std::shared_ptr<Mtl::DepthStencilState>& GetDepthStencilState(const MetalDepthStencilKey& key);
    void ForgetProgram(const GpuProgramMetal* program); // a later program may get its address
    size_t GetPipelineCount() const { return m_Pipelines.size(); }

private:
    const bool m_SwapsStencilFaces;
    std::map<MetalPipelineKey, std::shared_ptr<Mtl::RenderPipelineState>> m_Pipelines;
    std::map<MetalDepthStencilKey, std::shared_ptr<Mtl::DepthStencilState>> m_DepthStencilStates;
};

std::shared_ptr<Mtl::RenderPipelineState> NewPipelineStateMTL(const Mtl::RenderPipelineDescriptor& descriptor);
