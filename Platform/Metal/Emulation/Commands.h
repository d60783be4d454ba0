#pragma once
#include "Platform/Metal/Descriptors.h"
#include <variant>

// The commands in a command buffer. They were checked when they were encoded, and the buffer keeps alive all that they
// point to.

namespace Mtl {
class Device;
class Layer;
class SamplerState;
struct DepthStencilState;
struct RenderPipelineState;

struct BeginPassCommand {
    RenderPassDescriptor pass;
};

/// A draw with the complete state of its encoder. Arrays of two are indexed by Stage.
struct DrawCommand {
    const RenderPipelineState* pipeline = nullptr;
    const DepthStencilState* depthStencil = nullptr;
    int stencilReference = 0;
    CullMode cullMode = CullMode::None;
    Winding frontFacingWinding = Winding::Clockwise;
    TriangleFillMode fillMode = TriangleFillMode::Fill;
    float depthBias = 0, slopeScale = 0;
    Region viewport, scissor;

    const uint8_t* buffers[2][kMaxBuffers] = {}; // where the bound part of each buffer starts
    size_t bufferLengths[2][kMaxBuffers] = {};   // bytes from there to the buffer's end
    const Texture* textures[2][kMaxTextures] = {};
    const SamplerState* samplers[2][kMaxTextures] = {};

    PrimitiveType primitiveType = PrimitiveType::Triangle;
    int count = 0;
    const uint16_t* indices = nullptr; // null draws the vertices in order
};

/// Copies a region, and resolves it if the source is multisampled.
struct CopyCommand {
    const Texture *source, *destination;
    Region region;            // goes to the destination's origin
    int level = 0, slice = 0; // level and face of the source
};

struct GenerateMipmapsCommand {
    const Texture* texture;
};

struct PresentCommand {
    Layer* layer;
    const Texture* texture;
};

using Command = std::variant<BeginPassCommand, DrawCommand, CopyCommand, GenerateMipmapsCommand, PresentCommand>;

/// Needs a Device::Scope.
void Execute(Device& device, const Command& command);
} // namespace Mtl
