// What the Metal emulation refuses, and the shell's surfaces on it.
#include "Classes/Ulmar/MetalHelper.h"
#include "Platform/App/View.h"
#include "Platform/Metal/Library.h"
#include "Platform/Metal/States.h"
#include "Runtime/Player/EngineInterfaceMTL.h"
#include "Runtime/Screen/DisplaySurfaceMTL.h"
#include "Tests/Metal/MetalWorld.h"

using testing::ElementsAre;
using testing::HasSubstr;

static constexpr const char* kSource = R"(
struct In { float4 place [[attribute(0)]]; };
struct Out { float4 place [[position]]; };
struct Color { half4 value [[color(0)]]; };
struct Values { half4 color; };
vertex Out move(In i [[stage_in]]) { Out o; o.place = i.place; return o; }
fragment Color paint(constant Values& values [[buffer(0)]]) { Color c; c.value = values.color; return c; }
)";

TEST(MetalLayer, OffersNoDeviceUnlessAsked) { EXPECT_FALSE(Mtl::CreateSystemDefaultDevice()); }

TEST(MetalLayer, RefusesWhatMetalRefuses) {
    MetalWorld world;
    auto expectRefusal = [](const char* reason) { EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr(reason))); };
    Mtl::Error error;
    const auto library = Mtl::Library::Create(world.metal, kSource, error);
    ASSERT_TRUE(library) << error.failureReason;
    Mtl::RenderPipelineDescriptor descriptor;
    descriptor.vertexFunction = library->NewFunctionWithName("move");
    descriptor.fragmentFunction = library->NewFunctionWithName("paint");
    descriptor.colorAttachments[0].pixelFormat = Mtl::PixelFormat::BGRA8Unorm;
    EXPECT_FALSE(Mtl::RenderPipelineState::Create(descriptor, error));
    EXPECT_THAT(error.failureReason, HasSubstr("attribute 0 is missing"));
    descriptor.vertexDescriptor.attributes[0] = {Mtl::VertexFormat::Float2, 0, 1};
    descriptor.vertexDescriptor.layouts[1].stride = 8;

    const auto commands = world.queue->NewCommandBuffer();
    Mtl::RenderPassDescriptor pass;
    EXPECT_FALSE(commands->NewRenderCommandEncoder(pass));
    expectRefusal("no attachment");
    pass.colorAttachments[0].texture = world.color.texture;
    Mtl::RenderCommandEncoder* encoder = commands->NewRenderCommandEncoder(pass);
    EXPECT_FALSE(commands->NewBlitCommandEncoder());
    expectRefusal("still open");
    commands->Commit();
    expectRefusal("still open");
    encoder->SetRenderPipelineState(Mtl::RenderPipelineState::Create(descriptor, error));
    expectRefusal("don't match the render pass");
    encoder->DrawPrimitives(Mtl::PrimitiveType::Triangle, 3);
    expectRefusal("no pipeline");
    encoder->SetScissorRect({4, 4, 5, 1});
    expectRefusal("outside the target");

    descriptor.colorAttachments[0].pixelFormat = Mtl::PixelFormat::RGBA8Unorm;
    encoder->SetRenderPipelineState(Mtl::RenderPipelineState::Create(descriptor, error));
    encoder->DrawPrimitives(Mtl::PrimitiveType::Triangle, 3);
    expectRefusal("constant buffer is missing");
    const auto buffer = Mtl::Buffer::Create(nullptr, 16);
    encoder->SetBuffer(Mtl::Stage::Fragment, buffer, 0, 0);
    encoder->SetBuffer(Mtl::Stage::Vertex, buffer, 0, 1);
    encoder->DrawIndexedPrimitives(Mtl::PrimitiveType::Triangle, 9, buffer, 0);
    expectRefusal("beyond its index buffer");
    encoder->DrawPrimitives(Mtl::PrimitiveType::Triangle, 3);
    encoder->EndEncoding();
    encoder->DrawPrimitives(Mtl::PrimitiveType::Triangle, 3);
    expectRefusal("has ended");
    commands->Commit();
    expectRefusal("beyond a vertex buffer");
    commands->Commit();
    expectRefusal("committed already");

    EXPECT_FALSE(world.color.texture->ReplaceRegion({4, 0, 5, 1}, 0, 0, buffer->GetContents(), 20));
    expectRefusal("outside its texture");
}

TEST(MetalLayer, TellsWhySourceDoesNotCompile) {
    const auto device = NewMetalDevice();
    for (const char* source : {"struct A { float4 a", "vertex Missing f() { }",
                               "struct O { float4 p [[position]]; };"
                               "vertex O f() { return nothing; }"}) {
        Mtl::Error error;
        EXPECT_FALSE(Mtl::Library::Create(device, source, error)) << source;
        EXPECT_NE(error.failureReason, "");
    }
}

namespace {
struct LayerView : App::View {
    LayerView() : View(App::Rect{0, 0, 16, 16}) {}
    Gles::Layer* GetLayer() override { return &layer; }
    Gles::Layer layer;
};
} // namespace

TEST(MetalShell, ShowsEverySizeAndSampleCountUpright) {
    Mtl::OfferDevice(true);
    ASSERT_TRUE(CreateRenderingMTL());
    Mtl::OfferDevice(false);
    const DisplaySurfaceRoutines& routines = *GetDisplaySurfaceRoutines(kRenderingAPIMetal);
    LayerView view;
    auto& surface = static_cast<UlmarDisplaySurfaceMTL&>(*routines.create(view));
    ReleaseRenderingMTL();
    MetalWorld world(surface.device);

    static uint32_t s_Screenshot;
    for (auto [side, samples] : {std::pair(16u, 0), {8u, 0}, {8u, 4}, {16u, 4}}) {
        SCOPED_TRACE(testing::Message() << side << " pixels, " << samples << " samples");
        surface.systemWidth = surface.systemHeight = 16;
        surface.targetWidth = surface.targetHeight = side;
        surface.msaaSamples = samples;
        surface.allowScreenshot = true;
        for (auto create : {routines.createSystemSurface, routines.createTargetSurface,
                            routines.createSharedDepthbuffer, routines.createEngineSurfaces})
            create(surface);

        routines.prepareFrame(surface);
        world.DrawQuad(kBlue); // by a script, before there is a drawable
        routines.acquireDrawable(surface);
        EngineSetBackBufferMTL(surface.renderColorBuffer, surface.renderDepthBuffer);
        world.Clear(kRed);
        world.DrawQuad(kGreen, -1, -1, 1, 0);
        world.device.PresentFrame();
        s_Screenshot = 0;
        gPendingScreenshot = [] {
            GetGfxDevice().CaptureScreenshot(1, 1, 1, 1, reinterpret_cast<uint8_t*>(&s_Screenshot));
        };
        for (auto step : {routines.preparePresent, routines.present, routines.releaseDrawable, routines.teardownFrame})
            step(surface);
        gPendingScreenshot = nullptr;

        EXPECT_EQ(s_Screenshot, kGreen);
        uint32_t shown[16][16];
        memcpy(shown, surface.layer->Read().data(), sizeof shown);
        EXPECT_EQ(shown[1][14], kGreen);
        EXPECT_EQ(shown[14][14], kRed);
    }
    EXPECT_EQ(view.layer.presented, 4);

    {
        const std::shared_ptr<Mtl::Drawable> held[] = {surface.layer->NextDrawable(), surface.layer->NextDrawable(),
                                                       surface.layer->NextDrawable()};
        EXPECT_TRUE(held[2]) << "the layer reuses its drawables";
        EXPECT_FALSE(surface.layer->NextDrawable());
    }
    routines.destroy(&surface);
    SetDisplaySurfaceRoutines(kRenderingAPIMetal, nullptr);
}
