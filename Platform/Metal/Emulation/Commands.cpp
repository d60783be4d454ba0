#include "Platform/Metal/Emulation/Commands.h"
#include "Platform/Metal/Device.h"
#include "Platform/Metal/Emulation/Formats.h"
#include "Platform/Metal/Emulation/Program.h"
#include "Platform/Metal/Layer.h"
#include "Platform/Metal/Library.h"
#include "Platform/Metal/States.h"
#include "Platform/Metal/Texture.h"
#include <GLES3/gl3.h>

namespace Mtl {
static void SetEnabled(GLenum capability, bool isOn) { (isOn ? glEnable : glDisable)(capability); }

// Passes

static void DetachAll() {
    for (GLenum i = 0; i < kMaxColorAttachments; ++i)
        glFramebufferRenderbuffer(GL_DRAW_FRAMEBUFFER, GL_COLOR_ATTACHMENT0 + i, GL_RENDERBUFFER, 0);
    glFramebufferRenderbuffer(GL_DRAW_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, 0);
    const GLenum first = GL_COLOR_ATTACHMENT0;
    glDrawBuffers(1, &first);
    glDisable(GL_SCISSOR_TEST);
}

static void ClearColor(int index, const RenderPassDescriptor& pass) {
    if (!IsInteger(pass.colorAttachments[index].texture->GetPixelFormat()))
        return glClearBufferfv(GL_COLOR, index, pass.clearColor);
    constexpr float kLimit = 1 << 30; // fits an integer and is exact as a float
    GLint integers[4];
    for (int i = 0; i < 4; ++i) integers[i] = GLint(std::max(-kLimit, std::min(kLimit, pass.clearColor[i])));
    glClearBufferiv(GL_COLOR, index, integers);
}

/// Attachments with DontCare actions keep their contents all the same.
static void Run(Device&, const BeginPassCommand& command) {
    const RenderPassDescriptor& pass = command.pass;
    DetachAll();
    GLenum drawBuffers[kMaxColorAttachments] = {};
    for (GLenum i = 0; i < kMaxColorAttachments; ++i) {
        const RenderPassDescriptor::Attachment& color = pass.colorAttachments[i];
        if (!color.texture) continue;
        drawBuffers[i] = GL_COLOR_ATTACHMENT0 + i;
        color.texture->Attach(GL_DRAW_FRAMEBUFFER, drawBuffers[i], color.level, color.slice);
    }
    glDrawBuffers(kMaxColorAttachments, drawBuffers);
    if (const RenderPassDescriptor::Attachment& depth = pass.depthAttachment; depth.texture)
        depth.texture->Attach(GL_DRAW_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, depth.level, depth.slice);

    glColorMask(true, true, true, true);
    glDepthMask(true);
    glStencilMask(~0u);
    auto isCleared = [](const auto& each) { return each.texture && each.loadAction == LoadAction::Clear; };
    for (int i = 0; i < kMaxColorAttachments; ++i)
        if (isCleared(pass.colorAttachments[i])) ClearColor(i, pass);
    if (isCleared(pass.depthAttachment)) glClearBufferfv(GL_DEPTH, 0, &pass.clearDepth);
    if (isCleared(pass.stencilAttachment)) glClearBufferiv(GL_STENCIL, 0, &pass.clearStencil);
    glEnable(GL_SCISSOR_TEST);
}

// Draws

static GLenum ToGL(CompareFunction function) { return GL_NEVER + GLenum(function); }
static GLenum ToGL(StencilOperation operation) {
    static constexpr GLenum kOperations[] = {GL_KEEP, GL_ZERO,   GL_REPLACE,   GL_INCR,
                                             GL_DECR, GL_INVERT, GL_INCR_WRAP, GL_DECR_WRAP};
    return kOperations[int(operation)];
}
static GLenum ToGL(BlendOperation operation) {
    static constexpr GLenum kOperations[] = {GL_FUNC_ADD, GL_FUNC_SUBTRACT, GL_FUNC_REVERSE_SUBTRACT, GL_MIN, GL_MAX};
    return kOperations[int(operation)];
}
static GLenum ToGL(BlendFactor factor) {
    // clang-format off
    static constexpr GLenum kFactors[] = {
        GL_ZERO, GL_ONE, GL_SRC_COLOR, GL_ONE_MINUS_SRC_COLOR, GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA,
        GL_DST_COLOR, GL_ONE_MINUS_DST_COLOR, GL_DST_ALPHA, GL_ONE_MINUS_DST_ALPHA, GL_SRC_ALPHA_SATURATE};
    // clang-format on
    return kFactors[int(factor)];
}
static GLenum ToGL(PrimitiveType type) {
    static constexpr GLenum kTypes[] = {GL_POINTS, GL_LINES, GL_LINE_STRIP, GL_TRIANGLES, GL_TRIANGLE_STRIP};
    return kTypes[int(type)];
}

static void ApplyBlending(const RenderPipelineDescriptor& pipeline) {
    for (const RenderPipelineDescriptor::ColorAttachment& color : pipeline.colorAttachments) {
        if (color.pixelFormat == PixelFormat::Invalid) continue;
        const uint8_t mask = color.writeMask;
        glColorMask(bool(mask & kRedMask), bool(mask & kGreenMask), bool(mask & kBlueMask), bool(mask & kAlphaMask));
        SetEnabled(GL_BLEND, color.blendingEnabled);
        glBlendEquationSeparate(ToGL(color.rgbBlendOperation), ToGL(color.alphaBlendOperation));
        glBlendFuncSeparate(ToGL(color.sourceRGBBlendFactor), ToGL(color.destinationRGBBlendFactor),
                            ToGL(color.sourceAlphaBlendFactor), ToGL(color.destinationAlphaBlendFactor));
        return;
    }
}

static void ApplyStencil(GLenum face, const StencilDescriptor& stencil, int reference) {
    glStencilFuncSeparate(face, ToGL(stencil.stencilCompareFunction), reference, stencil.readMask);
    glStencilOpSeparate(face, ToGL(stencil.stencilFailureOperation), ToGL(stencil.depthFailureOperation),
                        ToGL(stencil.depthStencilPassOperation));
    glStencilMaskSeparate(face, stencil.writeMask);
}

static void ApplyDepthStencil(const DrawCommand& draw) {
    const bool hasStencil = draw.pipeline->descriptor.stencilAttachmentPixelFormat != PixelFormat::Invalid;
    SetEnabled(GL_DEPTH_TEST, draw.depthStencil);
    SetEnabled(GL_STENCIL_TEST, draw.depthStencil && hasStencil);
    if (!draw.depthStencil) return;
    const DepthStencilDescriptor& state = draw.depthStencil->descriptor;
    glDepthFunc(ToGL(state.depthCompareFunction));
    glDepthMask(state.depthWriteEnabled);
    ApplyStencil(GL_FRONT, state.frontFaceStencil, draw.stencilReference);
    ApplyStencil(GL_BACK, state.backFaceStencil, draw.stencilReference);
}

static void ApplyRasterization(const DrawCommand& draw) {
    glViewport(draw.viewport.x, draw.viewport.y, draw.viewport.width, draw.viewport.height);
    glScissor(draw.scissor.x, draw.scissor.y, draw.scissor.width, draw.scissor.height);
    SetEnabled(GL_CULL_FACE, draw.cullMode != CullMode::None);
    glCullFace(draw.cullMode == CullMode::Front ? GL_FRONT : GL_BACK);
    glFrontFace(draw.frontFacingWinding == Winding::Clockwise ? GL_CCW : GL_CW); // pictures are drawn upside down
    SetEnabled(GL_POLYGON_OFFSET_FILL, draw.depthBias != 0 || draw.slopeScale != 0);
    glPolygonOffset(draw.slopeScale, draw.depthBias);
}

/// A missing texture reads as black.
static void BindTextures(const Device& device, const DrawCommand& draw, const TranslatedShader& shader) {
    for (const TranslatedShader::TextureInput& input : shader.textures) {
        const Texture* texture = draw.textures[int(shader.stage)][input.index];
        const SamplerState* sampler = draw.samplers[int(shader.stage)][input.index];
        const auto unit = GLuint(GetTextureUnit(shader.stage, input.index));
        glActiveTexture(GL_TEXTURE0 + unit);
        if (!texture) {
            for (GLenum target : {GL_TEXTURE_2D, GL_TEXTURE_3D, GL_TEXTURE_CUBE_MAP}) glBindTexture(target, 0);
            continue;
        }
        texture->Bind();
        const bool isUnfiltered = texture->GetFormatInfo().Is(PixelFormatInfo::kUnfiltered);
        glBindSampler(unit, input.isDepth ? device.shadowSampler : sampler->GetName(isUnfiltered));
    }
}

/// Has the attributes read straight from the buffers' memory. Returns false if the draw needs a vertex beyond the end
/// of a buffer.
static bool BindVertices(const DrawCommand& draw, uint32_t attributeMask) {
    const VertexDescriptor& descriptor = draw.pipeline->descriptor.vertexDescriptor;
    const auto lastVertex =
        size_t(draw.indices ? *std::max_element(draw.indices, draw.indices + draw.count) : draw.count - 1);
    for (GLuint index = 0; index < kMaxVertexAttributes; ++index) {
        if (!(attributeMask >> index & 1)) {
            glDisableVertexAttribArray(index);
            continue;
        }
        const auto [format, offset, buffer] = descriptor.attributes[index];
        const VertexDescriptor::Layout& layout = descriptor.layouts[buffer];
        const VertexFormatInfo info = GetVertexFormatInfo(format);
        const bool isConstant = layout.stepFunction == StepFunction::Constant;
        const size_t end = (isConstant ? 0 : lastVertex * size_t(layout.stride)) + size_t(offset + info.bytes);
        if (end > draw.bufferLengths[int(Stage::Vertex)][buffer]) return false;
        glEnableVertexAttribArray(index);
        glVertexAttribPointer(index, info.componentCount, info.type, GL_TRUE, layout.stride,
                              draw.buffers[int(Stage::Vertex)][buffer] + offset);
        glVertexAttribDivisor(index, isConstant);
    }
    return true;
}

static void DrawRange(const DrawCommand& draw, GLenum mode, int first, int count) {
    if (draw.indices)
        glDrawElements(mode, count, GL_UNSIGNED_SHORT, draw.indices + first);
    else
        glDrawArrays(mode, first, count);
}

static void Run(Device& device, const DrawCommand& draw) {
    const RenderPipelineDescriptor& pipeline = draw.pipeline->descriptor;
    if (!BindVertices(draw, pipeline.vertexFunction->GetShader().attributeMask)) {
        device.Refuse("a draw reads beyond a vertex buffer");
        return;
    }
    draw.pipeline->program->Use(draw.buffers);
    BindTextures(device, draw, pipeline.vertexFunction->GetShader());
    BindTextures(device, draw, pipeline.fragmentFunction->GetShader());
    ApplyBlending(pipeline);
    ApplyDepthStencil(draw);
    ApplyRasterization(draw);

    if (draw.fillMode == TriangleFillMode::Fill || draw.primitiveType < PrimitiveType::Triangle)
        return DrawRange(draw, ToGL(draw.primitiveType), 0, draw.count);
    // OpenGL ES has no fill mode, so each triangle is drawn as a loop of lines.
    const int step = draw.primitiveType == PrimitiveType::Triangle ? 3 : 1;
    for (int first = 0; first + 3 <= draw.count; first += step) DrawRange(draw, GL_LINE_LOOP, first, 3);
}

// Between passes

static void Run(Device&, const CopyCommand& copy) {
    const auto [x, y, width, height, z] = copy.region;
    DetachAll();
    copy.source->Attach(GL_READ_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, copy.level, copy.slice);
    copy.destination->Attach(GL_DRAW_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, 0, 0);
    glBlitFramebuffer(x, y, x + width, y + height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
}

static void Run(Device&, const GenerateMipmapsCommand& command) {
    command.texture->Bind();
    glGenerateMipmap(command.texture->GetTarget());
}

static void Run(Device&, const PresentCommand& command) {
    DetachAll();
    command.layer->Show(*command.texture);
}

void Execute(Device& device, const Command& command) {
    std::visit([&](const auto& each) { Run(device, each); }, command);
    if (glGetError() != GL_NO_ERROR) device.Refuse("the driver can't run a command");
}
} // namespace Mtl
