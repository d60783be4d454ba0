#include "Runtime/GfxDevice/metal/Targets/QuadsMTL.h"
#include "Platform/Metal/Library.h"
#include "Platform/Metal/States.h"
#include "Platform/Metal/Texture.h"
#include "Runtime/GfxDevice/metal/PipelineCacheMTL.h"
#include "Runtime/GfxDevice/metal/Programs/GpuProgramMetal.h"

static constexpr const char* kQuadSource = R"(#include <metal_stdlib>
using namespace metal;
struct Values { float4 color; float2 firstCoord; float2 lastCoord; float depth; };
struct Corner { float2 place [[attribute(0)]]; }; // from the top left, 0 to 1
struct Point { float4 position [[position]]; float4 color; float2 coord; };
struct Colors { float4 c0 [[color(0)]]; float4 c1 [[color(1)]]; float4 c2 [[color(2)]]; float4 c3 [[color(3)]]; };
struct Color { float4 c0 [[color(0)]]; };

vertex Point quadVertex(Corner corner [[stage_in]], constant Values& values [[buffer(0)]]) {
    Point point;
    point.position = float4(corner.place.x * 2.0 - 1.0, 1.0 - corner.place.y * 2.0, values.depth, 1.0);
    point.color = values.color;
    point.coord = mix(values.firstCoord, values.lastCoord, corner.place);
    return point;
}
fragment Colors clearFragment(Point point [[stage_in]]) {
    Colors colors;
    colors.c0 = colors.c1 = colors.c2 = colors.c3 = point.color;
    return colors;
}
fragment Color copyFragment(Point point [[stage_in]], texture2d<float> image [[texture(0)]], sampler filtering [[sampler(0)]]) {
    Color color;
    color.c0 = image.sample(filtering, point.coord, level(0.0));
    return color;
}
)";

struct QuadsMTL::Values {
    ColorRGBAf color = {};
    float firstU = 0, firstV = 0, lastU = 0, lastV = 0;
    float depth = 0;
};

constexpr int kValuesBuffer = 0, kCornerBuffer = 1, kCornerCount = 4;
constexpr size_t kValueRingBytes = 4096;

QuadsMTL::QuadsMTL(std::shared_ptr<Mtl::Device> device, const FrameIndicesMTL& frames)
    : m_Device(std::move(device)),
      m_Values(frames, kValueRingBytes) {
    constexpr float kCorners[kCornerCount][2] = {{0, 0}, {1, 0}, {0, 1}, {1, 1}};
    m_Corners = Mtl::Buffer::Create(kCorners, sizeof kCorners);
    m_Sampler = std::make_shared<Mtl::SamplerState>(
        m_Device, Mtl::SamplerDescriptor{Mtl::MinMagFilter::Linear, Mtl::MinMagFilter::Linear});
    for (uint32_t flags = 0; flags <= kClearAll; ++flags) {
        Mtl::DepthStencilDescriptor descriptor = {.depthWriteEnabled = bool(flags & kClearDepth)};
        if (flags & kClearStencil)
            descriptor.frontFaceStencil.depthStencilPassOperation = Mtl::StencilOperation::Replace;
        descriptor.backFaceStencil = descriptor.frontFaceStencil;
        m_ClearStates[flags] = std::make_shared<Mtl::DepthStencilState>(descriptor);
    }
}

const std::shared_ptr<Mtl::RenderPipelineState>& QuadsMTL::GetPipeline(const PipelineKey& key) {
    const auto [entry, isNew] = m_Pipelines.try_emplace(key);
    if (isNew && !m_Library) m_Library = CompileMetalLibrary(m_Device, kQuadSource);
    if (!isNew || !m_Library) return entry->second;

    Mtl::RenderPipelineDescriptor descriptor;
    descriptor.vertexFunction = m_Library->NewFunctionWithName("quadVertex");
    descriptor.fragmentFunction = m_Library->NewFunctionWithName(key.copies ? "copyFragment" : "clearFragment");
    descriptor.vertexDescriptor.attributes[0] = {Mtl::VertexFormat::Float2, 0, kCornerBuffer};
    descriptor.vertexDescriptor.layouts[kCornerBuffer].stride = 2 * sizeof(float);
    key.formats.CopyTo(descriptor);
    for (auto& attachment : descriptor.colorAttachments) attachment.writeMask = key.writesColor ? Mtl::kAllMask : 0;
    entry->second = NewPipelineStateMTL(descriptor);
    return entry->second;
}

void QuadsMTL::Draw(Mtl::RenderCommandEncoder& encoder, const PipelineKey& key, const Values& values) {
    const std::shared_ptr<Mtl::RenderPipelineState>& pipeline = GetPipeline(key);
    if (!pipeline) return;
    const BufferSliceMTL slice = m_Values.Add(&values, sizeof values);
    encoder.SetRenderPipelineState(pipeline);
    encoder.SetBuffer(Mtl::Stage::Vertex, slice.buffer, slice.offset, kValuesBuffer);
    encoder.SetBuffer(Mtl::Stage::Vertex, m_Corners, 0, kCornerBuffer);
    encoder.DrawPrimitives(Mtl::PrimitiveType::TriangleStrip, kCornerCount);
}

void QuadsMTL::Clear(Mtl::RenderCommandEncoder& encoder, const AttachmentFormatsMTL& formats, const RectInt& target,
                     const ClearValuesMTL& clear) {
    encoder.SetViewport({0, 0, target.width, target.height});
    encoder.SetCullMode(Mtl::CullMode::None);
    encoder.SetTriangleFillMode(Mtl::TriangleFillMode::Fill);
    encoder.SetDepthBias(0, 0);
    encoder.SetDepthStencilState(m_ClearStates[clear.flags & kClearAll]);
    encoder.SetStencilReferenceValue(clear.stencil);
    Draw(encoder, {false, bool(clear.flags & kClearColor), formats},
         {.color = clear.color, .depth = std::clamp(clear.depth, 0.f, 1.f)});
}

void QuadsMTL::Copy(Mtl::CommandBuffer& commands, const Copying& copy) {
    Mtl::RenderPassDescriptor pass;
    pass.colorAttachments[0].texture = copy.destination;
    pass.colorAttachments[0].loadAction = Mtl::LoadAction::Load;
    pass.colorAttachments[0].storeAction = Mtl::StoreAction::Store;
    Mtl::RenderCommandEncoder* encoder = commands.NewRenderCommandEncoder(pass);
    if (!encoder) return;

    const auto width = float(copy.source->GetWidth()), height = float(copy.source->GetHeight());
    Values values = {.firstU = float(copy.from.x) / width,
                     .firstV = float(copy.from.y) / height,
                     .lastU = float(copy.from.x + copy.from.width) / width,
                     .lastV = float(copy.from.y + copy.from.height) / height};
    if (copy.flipsRows) std::swap(values.firstV, values.lastV);
    encoder->SetViewport(copy.to);
    encoder->SetTexture(Mtl::Stage::Fragment, copy.source, 0);
    encoder->SetSamplerState(Mtl::Stage::Fragment, m_Sampler, 0);
    Draw(*encoder, {true, true, {.colors = {copy.destination->GetPixelFormat()}}}, values);
    encoder->EndEncoding();
}
