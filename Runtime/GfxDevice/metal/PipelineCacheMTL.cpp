#include "Runtime/GfxDevice/metal/PipelineCacheMTL.h"
#include "Platform/Metal/States.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Core/Text/Format.h"
#include "Runtime/GfxDevice/metal/Geometry/VertexDescriptorsMTL.h"
#include "Runtime/GfxDevice/metal/Programs/GpuProgramMetal.h"

// Materials may feed any number into a state, so each conversion has an answer for unknown ones.

static Mtl::BlendFactor ToMetal(BlendMode mode) {
    using enum Mtl::BlendFactor;
    // clang-format off
    static constexpr Mtl::BlendFactor kFactors[] = {
        Zero, One, DestinationColor, SourceColor, OneMinusDestinationColor, SourceAlpha, OneMinusSourceColor,
        DestinationAlpha, OneMinusDestinationAlpha, SourceAlphaSaturated, OneMinusSourceAlpha};
    // clang-format on
    return size_t(mode) < std::size(kFactors) ? kFactors[size_t(mode)] : One;
}
static Mtl::BlendOperation ToMetal(BlendOp operation) { // Metal has no logical operations
    return size_t(operation) <= size_t(BlendOp::Max) ? Mtl::BlendOperation(operation) : Mtl::BlendOperation::Add;
}
static Mtl::CompareFunction ToMetal(CompareFunction function) {
    const bool isTest = function >= CompareFunction::Never && function < CompareFunction::Always;
    return isTest ? Mtl::CompareFunction(int(function) - int(CompareFunction::Never)) : Mtl::CompareFunction::Always;
}
static Mtl::StencilOperation ToMetal(StencilOp operation) {
    return size_t(operation) <= size_t(StencilOp::DecrementWrap) ? Mtl::StencilOperation(operation)
                                                                 : Mtl::StencilOperation::Keep;
}

static void DescribeBlending(Mtl::RenderPipelineDescriptor::ColorAttachment& attachment, const GfxBlendState& blend) {
    attachment.writeMask = uint8_t(blend.renderTargetWriteMask & kWriteAll); // same bits as Mtl::ColorWriteMask
    const bool isOpaque = !blend.IsBlending() && blend.blendOp == BlendOp::Add && blend.blendOpAlpha == BlendOp::Add &&
                          attachment.writeMask == kWriteAll;
    attachment.blendingEnabled = !isOpaque && !Mtl::IsInteger(attachment.pixelFormat);
    attachment.rgbBlendOperation = ToMetal(blend.blendOp);
    attachment.alphaBlendOperation = ToMetal(blend.blendOpAlpha);
    attachment.sourceRGBBlendFactor = ToMetal(blend.srcBlend);
    attachment.destinationRGBBlendFactor = ToMetal(blend.dstBlend);
    attachment.sourceAlphaBlendFactor = ToMetal(blend.srcBlendAlpha);
    attachment.destinationAlphaBlendFactor = ToMetal(blend.dstBlendAlpha);
}

std::shared_ptr<Mtl::RenderPipelineState> NewPipelineStateMTL(const Mtl::RenderPipelineDescriptor& descriptor) {
    Mtl::Error error;
    std::shared_ptr<Mtl::RenderPipelineState> state = Mtl::RenderPipelineState::Create(descriptor, error);
    if (!state)
        PrintToConsole("Metal: Error creating pipeline state: %s\n%s\n", error.description.c_str(),
                       error.failureReason.c_str());
    return state;
}

const std::shared_ptr<Mtl::RenderPipelineState>& PipelineCacheMTL::GetPipelineState(const MetalPipelineKey& key) {
    const auto [entry, isNew] = m_Pipelines.try_emplace(key);
    if (!isNew) return entry->second;

    Mtl::RenderPipelineDescriptor descriptor;
    key.formats.CopyTo(descriptor);
    for (auto& attachment : descriptor.colorAttachments)
        if (key.blend && attachment.pixelFormat != Mtl::PixelFormat::Invalid)
            DescribeBlending(attachment, key.blend->description);
    // A fogged fragment function reads what only a fogged vertex function writes.
    descriptor.vertexFunction = key.vertexProgram->GetFunctionForFog(key.fogMode);
    const bool isFogged = descriptor.vertexFunction != key.vertexProgram->GetFunctionForFog(kFogDisabled);
    descriptor.fragmentFunction = key.fragmentProgram->GetFunctionForFog(isFogged ? key.fogMode : kFogDisabled);
    descriptor.vertexDescriptor = key.vertexDescriptor->descriptor;
    entry->second = NewPipelineStateMTL(descriptor);
    return entry->second;
}

void PipelineCacheMTL::ForgetProgram(const GpuProgramMetal* program) {
    std::erase_if(m_Pipelines, [=](const auto& entry) {
        return entry.first.vertexProgram == program || entry.first.fragmentProgram == program;
    });
}

static Mtl::StencilDescriptor DescribeFace(const GfxStencilState& state, CompareFunction function, StencilOp fail,
                                           StencilOp depthFail, StencilOp pass) {
    if (function == CompareFunction::Disabled) return {};
    return {ToMetal(function), ToMetal(fail), ToMetal(depthFail), ToMetal(pass), state.readMask, state.writeMask};
}

const std::shared_ptr<Mtl::DepthStencilState>& PipelineCacheMTL::GetDepthStencilState(const MetalDepthStencilKey& key) {
    const auto [entry, isNew] = m_DepthStencilStates.try_emplace(key);
    if (!isNew) return entry->second;

    Mtl::DepthStencilDescriptor descriptor;
    if (key.depth) {
        descriptor.depthCompareFunction = ToMetal(key.depth->description.depthFunc);
        descriptor.depthWriteEnabled = key.depth->description.depthWrite;
    }
    if (key.stencil) {
        const GfxStencilState& state = key.stencil->description;
        descriptor.frontFaceStencil = DescribeFace(state, state.stencilFuncFront, state.stencilFailOpFront,
                                                   state.stencilZFailOpFront, state.stencilPassOpFront);
        descriptor.backFaceStencil = DescribeFace(state, state.stencilFuncBack, state.stencilFailOpBack,
                                                  state.stencilZFailOpBack, state.stencilPassOpBack);
    }
    if (key.invert && m_SwapsStencilFaces) std::swap(descriptor.frontFaceStencil, descriptor.backFaceStencil);
    descriptor.label = FormatString("DepthState_#%i", int(m_DepthStencilStates.size()) - 1);
    entry->second = std::make_shared<Mtl::DepthStencilState>(descriptor);
    return entry->second;
}
