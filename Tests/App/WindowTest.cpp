#include "Platform/App/Application.h"
#include "Platform/App/Desktop/WindowPainter.h"
#include "Platform/App/Desktop/WindowedMachine.h"
#include "Platform/App/Input/Controls.h"
#include "Platform/App/MainLoop.h"
#include "Platform/App/SteppedMachine.h"
#include "Platform/Gles/Context.h"
#include "Platform/Gles/Layer.h"
#include "Tests/Support/HiddenDisplay.h"
#include <GLES3/gl3.h>
#include <array>
#include <gtest/gtest.h>

using namespace App;

namespace {
/// A view that OpenGL ES fills with one colour.
struct ColorView : View {
    using View::View;
    Gles::Layer layer;
    GLuint renderbuffer = 0;
    Gles::Layer* GetLayer() override { return &layer; }

    void Show(Gles::Context& context, float red, float green, float blue) {
        Gles::Context::SetCurrent(&context);
        GLuint framebuffer;
        if (!renderbuffer) glGenRenderbuffers(1, &renderbuffer);
        glBindRenderbuffer(GL_RENDERBUFFER, renderbuffer);
        layer.width = int(GetBounds().width);
        layer.height = int(GetBounds().height);
        ASSERT_TRUE(context.TakeStorage(layer));
        glGenFramebuffers(1, &framebuffer);
        glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, renderbuffer);
        glClearColor(red, green, blue, 1);
        glClear(GL_COLOR_BUFFER_BIT);
        glDeleteFramebuffers(1, &framebuffer);
        context.Present(layer);
    }
};

std::array<uint8_t, 3> ReadPixel(int x, int y) {
    std::array<uint8_t, 4> pixel{};
    glReadPixels(x, y, 1, 1, GL_RGBA, GL_UNSIGNED_BYTE, pixel.data());
    return {pixel[0], pixel[1], pixel[2]};
}
using RGB = std::array<uint8_t, 3>;
} // namespace

TEST(WindowPainter, PutsViewsOverWhatOpenGLDrew) {
    SteppedMachine machine({40, 20}, 2);
    auto context = Gles::Context::Create(3), painting = Gles::Context::Create(3, context.get());
    Window window(GetMainScreen().GetBounds());
    window.hidden = false;
    ColorView game({0, 0, 40, 20});
    View bar({0, 0, 40, 5});
    bar.backgroundColor = {1, 0, 0, 0.5};
    window.AddSubview(game);
    game.Show(*context, 0, 1, 0);

    Gles::Context::SetCurrent(painting.get());
    GLuint screen, framebuffer;
    glGenRenderbuffers(1, &screen);
    glBindRenderbuffer(GL_RENDERBUFFER, screen);
    glRenderbufferStorage(GL_RENDERBUFFER, GL_RGBA8, 80, 40);
    glGenFramebuffers(1, &framebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, screen);

    WindowPainter painter;
    EXPECT_TRUE(painter.IsDue(window));
    painter.Paint(window, 80, 40, 2);
    EXPECT_FALSE(painter.IsDue(window));
    glBindFramebuffer(GL_READ_FRAMEBUFFER, framebuffer);
    EXPECT_EQ(ReadPixel(79, 39), (RGB{0, 255, 0}));

    window.AddSubview(bar);
    EXPECT_TRUE(painter.IsDue(window));
    painter.Paint(window, 80, 40, 2);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, framebuffer);
    EXPECT_EQ(ReadPixel(79, 29), (RGB{0, 255, 0}));
    RGB mixed = ReadPixel(79, 30); // ten pixels from the upper edge
    EXPECT_NEAR(mixed[0], 128, 1);
    EXPECT_NEAR(mixed[1], 128, 1);
    EXPECT_EQ(glGetError(), GLenum(GL_NO_ERROR));

    // A canvas shows the same without a window.
    Canvas canvas(80, 40, 2);
    canvas.DrawViews(window, [&](const Gles::Layer& layer) {
        return Picture::FromPixels(layer.width, layer.height, painting->Read(layer));
    });
    std::span<const uint8_t> pixels = canvas.GetPixels(); // blue, green, red
    EXPECT_NEAR(pixels[1], 127, 1);
    EXPECT_NEAR(pixels[2], 128, 1);
    EXPECT_EQ(pixels[10 * 80 * 4 + 1], 255);
}

namespace {
struct Game : ApplicationDelegate, ViewController {
    std::unique_ptr<Gles::Context> context;
    std::unique_ptr<Window> window;
    ColorView game{{0, 0, 10, 10}};
    DisplayLink link{[this] { Draw(); }};
    int frames = 0;

    uint32_t SupportedOrientations() const override { return OrientationBit(Orientation::Portrait); }
    void DidFinishLaunching(const LaunchOptions&) override {
        context = Gles::Context::Create(3);
        ASSERT_TRUE(context);
        window = std::make_unique<Window>(GetMainScreen().GetBounds());
        window->screen = &GetMainScreen();
        view = &game;
        game.flexible = true;
        window->Show();
        window->SetRootController(this);
    }
    void Draw() {
        game.Show(*context, 1, 0, 1);
        if (++frames == 5) Machine::Current().End();
    }
};
} // namespace

/// Leaks aren't searched for here: the search may crash over a driver's thread that ends meanwhile, and SDL never
/// closes its connection to D-Bus.
extern "C" int __lsan_is_turned_off() { return 1; }

TEST(WindowedMachine, ShowsTheApplicationUntilItEnds) {
    HiddenDisplay display;
    auto machine = OpenWindowedMachine("Test", {300, 200});
    ASSERT_TRUE(machine) << "needs Xvfb";
    Game game;
    machine->Run(game);
    EXPECT_EQ(game.frames, 5);
    EXPECT_EQ(GetMainScreen().GetBounds(), (Rect{0, 0, 200, 300})) << "a portrait game resizes the window";
    EXPECT_EQ(game.game.GetBounds().GetSize(), (Size{200, 300}));
}

TEST(WindowedMachine, IsNotThereWithoutADisplay) {
    unsetenv("DISPLAY");
    unsetenv("WAYLAND_DISPLAY");
    for (const char* driver : {"x11", "offscreen", "dummy"}) { // not KMSDRM, which would take over the console
        setenv("SDL_VIDEODRIVER", driver, 1);
        EXPECT_FALSE(OpenWindowedMachine("Test", {300, 200})) << driver;
    }
    unsetenv("SDL_VIDEODRIVER");
}
