/*
 * Runs the whole shell with a packed game on a stepped machine of 200 x 200 points, and checks
 * what movies, the camera and a recording plug-in do to the screen, the engine's pause and the
 * device's textures. The fixture packs, launches and activates the game; a test then starts a
 * movie or a camera, steps the machine, taps, and compares pixels of the views above the game. A
 * movie belongs to the context that Play returns, so leaving a scope is one more way to end it.
 * The last test needs no running shell: it gives the camera's choosing functions plain values.
 */
#include "Classes/Ulmar/CameraCapture.h"
#include "Classes/Ulmar/MoviePlayerContext.h"
#include "Classes/UlmarAppController.h"
#include "Packer/GamePacker.h"
#include "Platform/App/SteppedMachine.h"
#include "Platform/App/System/Folders.h"
#include "Runtime/GfxDevice/DeviceCreation.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Player/EngineInterface.h"
#include "Runtime/Textures/Video/WebCamTexture.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/TemporaryFolder.h"
#include "Tests/Support/TestMovie.h"
#include "Tests/Video/TexturePixel.h"
#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;

namespace {
/// Lets the main display's pictures be read, as a plug-in that records them would.
struct RecordingPlugin : RenderPluginDelegate {
    void OnBeforeMainDisplaySurfaceRecreate(RenderingSurfaceParams& params) override {
        params.useCVTextureCache = true;
    }
};

/// The real shell and player, with a game whose camera clears to green.
struct ShellVideoTest : testing::Test {
    ShellVideoTest() {
        // The game's data must be packed, and the bundle folder set to where they lie, before the
        // launch starts the player.
        EXPECT_TRUE(PackGame(folder / "Data",
                             {{"Green", [](auto& scene) {
                                   AddComponent(Place(scene, "Eye"), "Camera", {{"m_BackGroundColor", {0, 1, 0, 1}}});
                               }}}));
        EngineParseCommandLine(0, nullptr);
        SetBundleFolder(folder.path);
        // The plug-in is asked before a surface is made, so it has to be in place before the
        // launch leads to the first one.
        controller->renderDelegate = &plugin;
        App::Launch(*controller);
        App::Activate();
        machine.Step(4);
    }
    ~ShellVideoTest() override {
        // The replacement context is made from the main one, so the controller must still exist at
        // that point. It is current while the device is deleted, because OpenGL calls need a
        // current context and the controller's own are gone by then.
        App::Terminate();
        // The device would serve the next start, but it belongs to this controller's contexts.
        const auto context = Gles::Context::Create(kRenderingAPIOpenGLES3, controller->GetMainContext());
        controller.reset();
        Gles::Context::SetCurrent(context.get());
        delete &GetGfxDevice();
        // With the pointer cleared, the launch of the next test can't come upon the deleted
        // device.
        SetGfxDevice(nullptr);
        Gles::Context::SetCurrent(nullptr);
    }
    /// The pixel of the views above the game, as 0xAARRGGBB; 0 where the game shows.
    uint32_t GetWindowPixel(int x, int y) {
        App::Canvas canvas(kSide, kSide, 1);
        canvas.DrawViews(*controller->GetWindow());
        // Set the environment variable KEEP_PICTURE to a path to look at the canvas when a pixel
        // differs.
        if (const char* path = getenv("KEEP_PICTURE")) canvas.Save(path);
        // Rows of kSide pixels follow one another, so the pixel at (100, 10) is element 10 * 200 +
        // 100 = 2100. Coordinates outside the canvas aren't checked.
        return reinterpret_cast<const uint32_t*>(canvas.GetPixels().data())[y * kSide + x];
    }
    void Tap(App::Point point) { machine.LiftFinger(machine.PressFinger(point)); }
    // The background is blue, 0xFF0000FF in window pixels, and shows wherever AspectFit leaves
    // room beside the picture. The caller must keep the result, as the movie ends with it.
    std::unique_ptr<MoviePlayerContext> Play(const std::string& url, bool cancelOnTouch = false,
                                             MovieControlMode controls = MovieControlMode::None) {
        return std::make_unique<MoviePlayerContext>(url, ColorRGBAf{0, 0, 1, 1}, controls,
                                                    Media::ScalingMode::AspectFit, cancelOnTouch);
    }

    static constexpr int kSide = 200;
    const TemporaryFolder folder;
    // Members are built from top to bottom and destroyed from bottom to top: the machine exists
    // before the controller is made, and the plug-in outlives the controller that points to it.
    App::SteppedMachine machine{{kSide, kSide}, 1};
    RecordingPlugin plugin;
    std::unique_ptr<UlmarAppController> controller = std::make_unique<UlmarAppController>();
    TestMovie movie;
};
} // namespace

TEST_F(ShellVideoTest, AMovieCoversThePausedGameUntilItsEnd) {
    const auto context = Play(movie.path);
    EXPECT_TRUE(EngineIsPaused());
    machine.Step(34);
    // About 0.55 s into the movie, the frame that covers 0.5 to 0.6 s is shown, number 5. The
    // product is shifted before it is joined with the alpha, so it lands in the red byte.
    EXPECT_EQ(GetWindowPixel(100, 100), 0xFF000000 | 5 * TestMovie::kRedPerFrame << 16);
    EXPECT_EQ(GetWindowPixel(100, 10), 0xFF0000FF) << "the background above the picture";
    // The movie was started without cancelOnTouch, so a tap must leave it running.
    Tap({100, 100});
    EXPECT_TRUE(MoviePlayerContext::IsPlaying());
    // Another 100 steps are about 1.7 s, which takes the movie past its end.
    machine.Step(100);
    EXPECT_FALSE(MoviePlayerContext::IsPlaying());
    EXPECT_FALSE(EngineIsPaused());
    EXPECT_EQ(GetWindowPixel(100, 100), 0);
}

TEST_F(ShellVideoTest, AMovieIsShownUprightAndInItsShape) {
    // Stored with 32 x 16 pixels, each twice as wide as high, it is shown in 50 x 200 points.
    for (const int quarterTurns : {1, 3}) {
        // The movie file is declared before its player, so at the end of each pass the player goes
        // first.
        const TestMovie turned({.pixelAspect = 2, .quarterTurns = quarterTurns});
        const auto context = Play(turned.path);
        // 32 x 16 pixels of aspect 2 are 64 x 16, turned 16 x 64, and scaled to the height of 200
        // they are 50 wide. The picture thus covers x from 75 to 125: 80 and 120 lie inside it, 70
        // outside.
        machine.Step(34);
        const uint32_t red = 0xFF000000 | 5 * TestMovie::kRedPerFrame << 16;
        // A part of the picture has blue added to its red. One and three quarter turns differ by
        // half a turn, so that part moves from the top left to the bottom right.
        EXPECT_EQ(GetWindowPixel(80, 20), quarterTurns == 1 ? red | 0xFF : red);
        EXPECT_EQ(GetWindowPixel(120, 180), quarterTurns == 1 ? red : red | 0xFF);
        EXPECT_EQ(GetWindowPixel(70, 100), 0xFF0000FF) << "the background";
    }
}

TEST_F(ShellVideoTest, HoweverAMovieEndsTheGameResumes) {
    // The ways run one after another in the same player, so anything that one leaves behind would
    // disturb the next.
    const struct {
        const char* name;
        std::function<void()> run;
    } ways[] = {
        {"touch",
         [&] {
             auto context = Play(movie.path, true);
             machine.Step();
             Tap({100, 100});
             // This is checked while the context still exists, so it is the touch that resumes the
             // game and not the context's destructor.
             EXPECT_FALSE(EngineIsPaused());
         }},
        {"done",
         [&] {
             auto context = Play(movie.path, false, MovieControlMode::FullScreen);
             machine.Step();
             // Touches don't cancel this movie, so it is the full-screen controls that must answer
             // the tap.
             Tap({120, 20});
             EXPECT_FALSE(EngineIsPaused());
         }},
        {"stop before the start",
         [&] {
             auto context = Play(movie.path);
             // No step has run yet. The start that is still pending must not bring up the movie
             // afterwards.
             context->Stop();
             machine.Step();
             EXPECT_EQ(GetWindowPixel(100, 100), 0);
         }},
        {"gone before the start", [&] { Play(movie.path); }},
        {"no movie",
         [&] {
             auto context = Play(folder / "Data/mainData");
             machine.Step();
             EXPECT_FALSE(EngineIsPaused());
             EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("mainData can't be played")));
         }},
        {"resigning",
         [&] {
             auto context = Play(movie.path);
             machine.Step();
             App::Deactivate();
             EXPECT_FALSE(MoviePlayerContext::IsPlaying());
             // The movie is over, but the game stays paused as long as the application is
             // inactive. The checks after the loop's steps show that activating it resumes the
             // game.
             EXPECT_TRUE(EngineIsPaused());
             App::Activate();
         }},
    };
    for (const auto& [name, run] : ways) {
        SCOPED_TRACE(name);
        run();
        machine.Step(2);
        EXPECT_FALSE(MoviePlayerContext::IsPlaying() || EngineIsPaused());
        EXPECT_EQ(GetWindowPixel(100, 100), 0);
    }
}

TEST_F(ShellVideoTest, CameraFramesReachTheTextureAndItsMemory) {
    auto* texture = CreateObject<WebCamTexture>();
    // Camera numbers beyond the last and below zero both give null.
    EXPECT_EQ(GetICameraCapture()->Create(2, 0, 0, 0, *texture), nullptr);
    EXPECT_EQ(GetICameraCapture()->Create(-1, 0, 0, 0, *texture), nullptr);
    texture->requestedWidth = 400;
    // The second pass shows that a stopped texture can start afresh, with no picture left in its
    // memory from the first.
    for (int use = 0; use < 2; ++use) {
        texture->Play();
        EXPECT_EQ(texture->GetImageBuffer(), nullptr);
        machine.Step(4);
        // Red is the lowest byte here but the third in GetImageBuffer, so 0xFF0000FF and
        // 0xFFFF0000 are the same red.
        EXPECT_EQ(ReadTexturePixel(GetGfxDevice().GetNativeTextureID(texture->GetTextureID()), 0, 0), 0xFF0000FF);
        EXPECT_TRUE(texture->IsVideoVerticallyMirrored());
        // The wish for 400 gave rows of 352 pixels. Memory holds the bottom row first, so the
        // picture's top left is the start of row 287, whereas the mirrored texture has it at (0,
        // 0).
        EXPECT_EQ(texture->GetImageBuffer()[352 * 287], 0xFFFF0000) << "the red bar at the top left";
        texture->Stop();
        EXPECT_EQ(GetGfxDevice().GetNativeTextureID(texture->GetTextureID()), 0);
    }
    texture->Play(); // the camera still runs when the shell ends
    machine.Step(4);
}

TEST_F(ShellVideoTest, APluginReadsTheDisplayFromItsPixelBuffer) {
    // The buffer exists because RecordingPlugin asked for it when the surface was made.
    const Media::PixelBuffer* buffer = controller->GetMainDisplaySurface()->cvPixelBuffer.get();
    ASSERT_NE(buffer, nullptr);
    // Pure green reads the same whether red or blue is the first byte of a pixel.
    EXPECT_THAT(std::span(buffer->GetRow(5), 3), ElementsAre(0, 255, 0));
}

TEST(CameraCaptureController, ChoosesTheClosestOfWhatTheCameraCanDo) {
    const Media::CaptureDevice camera = {"", false, {1280, 720}, {{2, 30}, {15, 60}}};
    // 1000 is 280 away from 1280 and 360 from 640, so the larger wins. 960 is equally far from
    // both and gets the smaller.
    for (auto [wish, width] : {std::pair(1000, 1280), {960, 640}, {4000, 1280}, {0, 352}})
        EXPECT_EQ(CameraCaptureController::PickPresetFromWidth(camera, wish).width, width) << wish;
    // Each result is the range whose maximum is nearest to the wish: 15 lies within both ranges,
    // but 30 is nearer to it than 60.
    for (auto [wish, fastest] : {std::pair(60.f, 60.f), {15, 30}, {0, 30}, {100, 60}})
        EXPECT_EQ(CameraCaptureController::PickFrameRateRange(camera, wish)->maximum, fastest) << wish;
}
