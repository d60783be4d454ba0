#pragma once
#include "Platform/Metal/Descriptors.h"

// State objects: made once from a descriptor, and never changed.

namespace Mtl {
class Device;
class Program;

class SamplerState {
public:
    SamplerState(std::shared_ptr<Device> device, const SamplerDescriptor& descriptor);
    ~SamplerState();
    SamplerState(const SamplerState&) = delete;

    /// For the layer's own objects. OpenGL ES reads depths and integers only without filtering.
    unsigned GetName(bool unfiltered) const { return m_Names[unfiltered]; }

private:
    const std::shared_ptr<Device> m_Device;
    unsigned m_Names[2] = {};
};

struct DepthStencilState {
    const DepthStencilDescriptor descriptor;
};

struct RenderPipelineState {
    /// Null, with the error filled in, when the functions, the vertex layout and the attachments don't fit together.
    static std::shared_ptr<RenderPipelineState> Create(const RenderPipelineDescriptor& descriptor, Error& error);

    const RenderPipelineDescriptor descriptor;
    const std::shared_ptr<Program> program;
};
} // namespace Mtl
