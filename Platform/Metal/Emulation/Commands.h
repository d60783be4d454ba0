#pragma once
#include "Platform/Metal/Descriptors.h"
#include <variant>

// What a command buffer holds. Commands were checked when they were encoded, and their buffer keeps alive all that
// they point to.

namespace Mtl {
class Device;
class Layer;
class SamplerState;
struct DepthStencilState;
struct RenderPipelineState;

struct BeginPassCommand {
    RenderPassDescriptor pass;
};

/// With all that its encoder had set. Arrays of two are by Stage.
struct DrawCommand {
    const RenderPipelineState* pipeline = nullptr;
    const DepthStencilState* depthStencil = nullptr;
    int stencilReference = 0;
    CullMode cullMode = CullMode::None;
    Winding frontFacingWinding = Winding::Clockwise;
    TriangleFillMode fillMode = TriangleFillMode::Fill;
    float depthBias = 0, slopeScale = 0;
    Region viewport, scissor;

    const uint8_t* buffers[2][kMaxBuffers] = {}; // at their offsets
    size_t bufferLengths[2][kMaxBuffers] = {};   // from there on
    const Texture* textures[2][kMaxTextures] = {};
    const SamplerState* samplers[2][kMaxTextures] = {};

    PrimitiveType primitiveType = PrimitiveType::Triangle;
    int count = 0;
    const uint16_t* indices = nullptr; // null: the vertices in order
};

/// Also resolves a multisampled source.
struct CopyCommand {
    const Texture *source, *destination;
    Region region;            // goes to the destination's origin
    int level = 0, slice = 0; // of the source
};

struct GenerateMipmapsCommand {
    const Texture* texture;
};

struct PresentCommand {
    Layer* layer;
    const Texture* texture;
};

using Command = std::variant<BeginPassCommand, DrawCommand, CopyCommand, GenerateMipmapsCommand, PresentCommand>;

/// Within a scope of the device.
void Execute(Device& device, const Command& command);
} // namespace Mtl
