/*
 * Draws frames through the GLES display surface routines and compares the pixels that reach the
 * layer. OneDisplay plays the shell: it owns the context, view and surface that the routines ask
 * for, and its constructor and destructor start and stop the graphics device. A test calls
 * SetSurface to choose size and samples, then DrawFrame to draw, present and read back. Both GLES
 * versions run the same cases.
 */
#include "Runtime/GfxDevice/gles/GlesHelper.h"
#include "Platform/App/View.h"
#include "Runtime/GfxDevice/DeviceCreation.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include "Runtime/GfxDevice/gles/RegisterGLES.h"
#include "Runtime/Screen/Shell.h"
#include "Tests/Support/Reports.h"
#include <gmock/gmock.h>

using testing::Each;
using testing::HasSubstr;
using testing::Not;

namespace {
struct LayerView : App::View {
    Gles::Layer layer;
    Gles::Layer* GetLayer() override { return &layer; }
};

/// A shell that has one display and nothing else.
struct OneDisplay : IShell {
    explicit OneDisplay(int api) : api(api) {
        installed = this;
        RegisterGLES();
        InitializeGfxDevice(api);
        GetRoutines().initRendering();
    }
    // The order matters: the surface goes while the device still exists, and the device goes while
    // its context is current. The context is then released before the member that owns it is
    // destroyed. Resetting the caps keeps changes made by one test out of the next.
    ~OneDisplay() override {
        if (surface) GetRoutines().destroy(surface);
        surface = nullptr;
        Gles::Context::SetCurrent(context.get());
        delete &GetGfxDevice();
        SetGfxDevice(nullptr);
        Gles::Context::SetCurrent(nullptr);
        gGraphicsCaps = {};
    }
    const DisplaySurfaceRoutines& GetRoutines() { return *GetDisplaySurfaceRoutines(api); }

    // The width and height are those of the image drawn into, while the screen stays 32 by 32. Any
    // other size therefore has to be scaled when it is presented.
    void SetSurface(int width, int height, int samples, bool isDeep = true) {
        surface->targetWidth = uint32_t(width);
        surface->targetHeight = uint32_t(height);
        surface->systemWidth = surface->systemHeight = 32;
        surface->msaaSamples = samples;
        surface->use32BitColor = surface->use24BitDepth = isDeep;
        GetRoutines().createSystemSurface(*surface);
        GetRoutines().createTargetSurface(*surface);
        GetRoutines().createSharedDepthbuffer(*surface);
        GetRoutines().createEngineSurfaces(*surface);
    }
    /// Draws the lower half red and the upper half green, presents, and returns what the screen shows.
    std::vector<uint8_t> DrawFrame() {
        GfxDevice& device = GetGfxDevice();
        GetRoutines().prepareFrame(*surface);
        device.BeginFrame();
        // The scissor set below survives from the frame before. Left on, it would keep the red
        // clear out of the lower half.
        device.DisableScissor();
        device.Clear(kClearAll, {1, 0, 0, 1}, 1, 0);
        int width = int(surface->targetWidth), height = int(surface->targetHeight);
        device.SetScissorRect({0, height / 2, width, height - height / 2}); // stays set while the frame is presented
        device.Clear(kClearAll, {0, 1, 0, 1}, 1, 0);
        device.EndFrame();
        GetRoutines().preparePresent(*surface);
        GetRoutines().present(*surface);
        return ToGLES().context->Read(view.layer);
    }
    UlmarDisplaySurfaceGLES& ToGLES() { return *static_cast<UlmarDisplaySurfaceGLES*>(surface); }

    int GetRenderingAPI() override { return api; }
    Gles::Context* GetMainContext() override { return context.get(); }
    void GfxInited() override {}
    void InitMainScreenRendering(int& width, int& height) override {
        width = height = view.layer.width = view.layer.height = 32;
        surface = GetRoutines().create(view);
    }
    void FrameResolved() override { ++resolved; }
    App::View* GetView() override { return &view; }
    App::ViewController* GetRootViewController() override { return nullptr; }
    int GetContentOrientation() override { return 0; }
    void UpdateOrientationFromController(App::ViewController&) override {}
    UlmarDisplaySurfaceBase* GetMainDisplaySurface() override { return surface; }
    App::Size GetMainDisplaySize() override { return {32, 32}; }
    int GetDisplayCount() override { return 1; }
    bool IsDisplayAvailable(App::Screen*) override { return true; }
    UlmarDisplaySurfaceBase* EnsureDisplaySurface(App::Screen*) override { return surface; }
    void SetDisplayResolution(App::Screen*, int, int) override {}
    void StartFrameRendering() override {}

    int api, resolved = 0;
    LayerView view;
    // Members are initialized in the order they are declared, so api is already set here, and the
    // context exists before the constructor's body starts the device.
    std::unique_ptr<Gles::Context> context = Gles::Context::Create(api);
    UlmarDisplaySurfaceBase* surface = nullptr;
};

uint32_t GetPixel(const std::vector<uint8_t>& pixels, int x, int y) {
    uint32_t pixel = 0;
    // Rows are 32 pixels of four bytes, so pixel (31, 31) starts at byte 4092. Read as a
    // little-endian number, alpha is the highest byte: opaque red is 0xFF0000FF and opaque green
    // 0xFF00FF00.
    memcpy(&pixel, &pixels[size_t(y * 32 + x) * 4], 4);
    return pixel;
}
} // namespace

class GlesHelper : public testing::TestWithParam<int> {};
INSTANTIATE_TEST_SUITE_P(Versions, GlesHelper, testing::Values(2, 3));

TEST_P(GlesHelper, TheScreenShowsWhatWasDrawn) {
    OneDisplay display(GetParam());
    ASSERT_TRUE(HasGfxDevice());
    // The cases run on one surface, so each must replace the framebuffers of the one before. The
    // last repeats the first, to show that nothing remains of the larger or multisampled ones.
    const struct {
        int width, height, samples;
        bool isDeep;
    } kCases[] = {{32, 32, 0, true}, {16, 8, 0, true},   {32, 32, 4, true},  {64, 48, 4, true},
                  {32, 32, 1, true}, {32, 32, 0, false}, {20, 20, 2, false}, {32, 32, 0, true}};
    for (auto [width, height, samples, isDeep] : kCases) {
        SCOPED_TRACE(testing::Message() << width << 'x' << height << ", samples: " << samples << ", deep: " << isDeep);
        display.SetSurface(width, height, samples, isDeep);
        // A sample count of 1 is treated like 0. Drawing goes straight to the system framebuffer
        // only if there is neither multisampling nor a size of its own; otherwise a separate
        // system colour buffer is expected.
        bool hasSamples = samples > 1 && display.GetRoutines().supportsMSAA(), hasTarget = width != 32 || height != 32;
        EXPECT_EQ(display.ToGLES().msaaFramebuffer != 0, hasSamples);
        EXPECT_EQ(display.ToGLES().targetFramebuffer != 0, hasTarget);
        EXPECT_EQ(display.surface->systemColorBuffer != nullptr, hasSamples || hasTarget);
        for (int frame = 0; frame < 2; ++frame) {
            std::vector<uint8_t> pixels = display.DrawFrame();
            for (int x : {0, 31}) {
                EXPECT_EQ(GetPixel(pixels, x, 0), 0xFF0000FF);
                EXPECT_EQ(GetPixel(pixels, x, 31), 0xFF00FF00);
            }
        }
    }
    // Eight cases of two frames each make 16.
    EXPECT_EQ(display.resolved, 16);
    EXPECT_EQ(display.view.layer.presented, 16);
    EXPECT_THAT(TakePrintedText(), Not(HasSubstr("OpenGLES error")));
}

TEST(GlesHelperOnES2, NoMultisamplingWithoutAWayToResolveIt) {
    OneDisplay display(2);
    // Everything else about multisampling is reported as present, so the missing resolve function
    // alone must turn it off. Asking for four samples then gives an ordinary framebuffer, and the
    // frame still reaches the screen.
    gGraphicsCaps.hasMultiSample = gGraphicsCaps.hasMultisampledRenderToTexture = true;
    gGraphicsCaps.maxSamples = 4;
    gl.ResolveMultisampleFramebufferAPPLE = nullptr;
    EXPECT_FALSE(display.GetRoutines().supportsMSAA());
    display.SetSurface(32, 32, 4);
    EXPECT_EQ(display.ToGLES().msaaFramebuffer, 0u);
    EXPECT_EQ(GetPixel(display.DrawFrame(), 0, 0), 0xFF0000FF);
}
