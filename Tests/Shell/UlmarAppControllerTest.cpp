/*
 * Runs the whole shell on a stepped machine against the fake engine and compares the engine calls
 * it causes. Tests launch and activate the application, step the machine by display refreshes, and
 * then take the notes gathered since the last look. Taking them empties the list, so each
 * expectation covers only what happened in between. Covered are start and end, frame rate, choice
 * of graphics library, turning and resizing, further screens, input, and the listeners of plugins.
 */
#include "Classes/UlmarAppController.h"
#include "Classes/UI/UlmarView.h"
#include "Platform/App/SteppedMachine.h"
#include "Tests/Shell/FakeEngine.h"
#include "Tests/Support/Reports.h"
#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;
using testing::IsSupersetOf;

namespace {
// Members are destroyed in reverse order, so the controller goes while the engine and the machine
// still exist. It is held by pointer so that a test can replace it.
struct ShellTest : testing::Test {
    App::SteppedMachine machine{{320, 480}, 2};
    FakeEngine engine;
    std::unique_ptr<UlmarAppController> controller = std::make_unique<UlmarAppController>();

    // Brings the application to its first frame and drops the notes of the start, so a test sees
    // only its own.
    void Start() {
        App::Launch(*controller);
        App::Activate();
        machine.Step();
        engine.TakeCalls();
    }
    int CountFrames(int refreshes) {
        // Notes from before the count are dropped. "LastFrame" is a different text and isn't
        // counted.
        engine.TakeCalls();
        machine.Step(refreshes);
        return int(std::ranges::count(engine.TakeCalls(), "Frame"));
    }
};
} // namespace

TEST_F(ShellTest, StartsTheEngineInTwoHalves) {
    App::LaunchOptions options;
    options.localNotification = {App::Property::Dictionary{{"text", {std::string("hungry")}}}};
    App::Launch(*controller, options);
    // Launching runs only the half that needs no graphics; the notification is delivered even
    // before that.
    EXPECT_THAT(engine.TakeCalls(), ElementsAre("LocalNotification hungry", "InitWithoutGraphics", "Touches 0"));
    // The fake engine sets no limit by default, so the highest library is chosen.
    EXPECT_EQ(UlmarSelectedRenderingAPI(), 3);

    App::Activate();
    App::Deactivate(); // nothing to pause yet
    App::Activate();
    EXPECT_THAT(engine.TakeCalls(), IsEmpty()) << "the splash screen shows first";
    machine.Step();
    // One refresh does the rest of the start. The surfaces are 320x480 points at scale 2, hence
    // 640x960. Two frames run, but only one is presented, and the focus comes last.
    EXPECT_THAT(engine.TakeCalls(),
                ElementsAre("InitGraphics", "InitRendering", "System 640x960", "Target 640x960", "Depth",
                            "UpdateDisplayList", "LoadFirstLevel", "Frame", "Frame", "Present", "Focus"));
    EXPECT_TRUE(controller->GetMainDisplaySurface()->allowScreenshot);
    App::Terminate();
    // Ending an active game first takes the same steps as deactivating it, with one last frame,
    // and then shuts the engine down.
    EXPECT_THAT(engine.TakeCalls(), ElementsAre("NoFocus", "Pause", "LastFrame", "Present", "Shutdown"));
}

TEST_F(ShellTest, DrawsAFrameAtEverySecondRefreshUnlessItIsInactive) {
    Start();
    // At 60 refreshes a second, 30 frames need every second refresh and 20 every third. A rate of
    // 45 doesn't divide 60, and every refresh is used.
    EXPECT_EQ(CountFrames(60), 30);
    controller->CallbackFramerateChange(45);
    EXPECT_EQ(CountFrames(60), 60);
    controller->CallbackFramerateChange(20);
    EXPECT_EQ(CountFrames(60), 20);
    // With 0 each refresh draws a frame, as the last count of 10 in 10 shows.
    controller->CallbackFramerateChange(0);

    App::Deactivate();
    // The last frame is drawn after the pause, so scripts can still show that the game is paused.
    EXPECT_THAT(engine.TakeCalls(), ElementsAre("NoFocus", "Pause", "LastFrame", "Present"));
    EXPECT_EQ(CountFrames(10), 0);
    App::Activate();
    EXPECT_THAT(engine.TakeCalls(), ElementsAre("Resume", "Focus"));
    EXPECT_EQ(CountFrames(10), 10);
}

TEST_F(ShellTest, ChoosesTheBestLibraryThatIsAllowed) {
    struct Case {
        const char* version;
        int setting, expected;
    };
    // The first number is the engine's setting: -1 leaves the choice to the system version, where
    // 7.0 gives 3 and 6.1 gives 2. A setting of 1 allows neither library, and the result is 0.
    for (Case c : {Case{"9.0", -1, 3}, {"9.0", 2, 2}, {"7.0", -1, 3}, {"6.1", -1, 2}, {"9.0", 1, 0}}) {
        // Without this line the new controller would be made while the old one still exists, since
        // the assignment frees the old one last.
        controller = nullptr;
        controller = std::make_unique<UlmarAppController>();
        // Version and setting must be in place before the launch, which makes the choice.
        machine.device.interfaceVersion = c.version;
        engine.highestAPI = c.setting;
        App::Launch(*controller);
        EXPECT_EQ(UlmarSelectedRenderingAPI(), c.expected) << c.version << " " << c.setting;
    }
}

TEST_F(ShellTest, TurnsTheScreenAsTheGameAsks) {
    Start();
    GetScreenManager().RequestOrientation(kLandscapeLeft);
    // Two refreshes hold one frame at 30 a second, and the turn is complete after it.
    machine.Step(2);
    EXPECT_EQ(App::GetMainScreen().GetBounds(), (App::Rect{0, 0, 480, 320}));
    EXPECT_EQ(UlmarCurrentOrientation(), kLandscapeLeft);
    // 480 points at scale 2 are 960 pixels.
    EXPECT_EQ(GetScreenManager().GetWidth(), 960);
    EXPECT_EQ(GetScreenManager().GetScreenOrientation(), kLandscapeLeft);
    EXPECT_THAT(engine.TakeCalls(), IsSupersetOf({"FinishRendering", "System 960x640", "Target 960x640"}));

    GetScreenManager().RequestOrientation(kLandscapeRight);
    machine.Step(2);
    // The surfaces stay 960x640, so the new orientation has to reach the screen manager without a
    // change of size.
    EXPECT_EQ(GetScreenManager().GetScreenOrientation(), kLandscapeRight) << "a half turn leaves the size as it is";

    // With auto-rotation the user chooses among the enabled orientations.
    GetScreenManager().RequestOrientation(kAutoRotation);
    GetScreenManager().SetIsOrientationEnabled(OrientationMask(kPortraitUpsideDown), false);
    machine.Step(2);
    // Read after the change has settled; ten more refreshes must leave the same controller in
    // place.
    App::ViewController* root = controller->GetRootController();
    machine.Step(10);
    EXPECT_EQ(controller->GetRootController(), root) << "a change needs a new controller, a frame doesn't";
    // Upside down was switched off above, so holding the device that way leaves the screen in
    // portrait.
    for (auto [held, expected] : {std::pair{App::Orientation::Portrait, kPortrait},
                                  {App::Orientation::PortraitUpsideDown, kPortrait},
                                  {App::Orientation::LandscapeRight, kLandscapeRight}}) {
        machine.Hold(held);
        machine.Step(2);
        EXPECT_EQ(GetScreenManager().GetScreenOrientation(), expected);
    }
}

TEST_F(ShellTest, FollowsTheWindowUnlessTheGameChoosesAResolution) {
    Start();
    // Read again after each resize below, so the shell has to update this surface in place and not
    // replace it.
    const UlmarDisplaySurfaceBase* surface = GetMainDisplaySurface();
    App::GetMainScreen().Resize({500, 400}, 1);
    machine.Step(3);
    EXPECT_EQ(surface->targetWidth, 500u);
    EXPECT_EQ(surface->systemHeight, 400u);
    EXPECT_EQ(GetScreenManager().GetWidth(), 500);
    EXPECT_EQ(GetScreenManager().GetScreenOrientation(), kLandscapeLeft);
    engine.TakeCalls();
    machine.Step(2);
    EXPECT_THAT(engine.TakeCalls(), ElementsAre("Frame", "Present")) << "surfaces aren't recreated without need";

    // Half of 500x400 in both directions. When the window becomes 800x400 the half is kept, giving
    // 400x200.
    GetScreenManager().RequestResolution(250, 200, 1, -1);
    machine.Step(3);
    App::GetMainScreen().Resize({800, 400}, 1);
    machine.Step(3);
    EXPECT_EQ(surface->targetWidth, 400u) << "half the resolution must not distort the picture";
    EXPECT_EQ(surface->targetHeight, 200u);
    // This equals the window's size at the moment, so the target grows with the window to 900x700.
    GetScreenManager().RequestResolution(800, 400, 1, -1);
    machine.Step(3);
    App::GetMainScreen().Resize({900, 700}, 1);
    machine.Step(3);
    EXPECT_EQ(surface->targetHeight, 700u) << "the screen's own resolution follows it";

    App::GetMainScreen().Resize({400, 500}, 1);
    // 200x300 is 1/2 of the width but 3/5 of the height, so it isn't a scaled copy of the window.
    // It stays as requested while the system surface grows to 800x1000.
    GetScreenManager().RequestResolution(300, 200, 1, -1); // 200x300 in portrait
    machine.Step(3);
    App::GetMainScreen().Resize({800, 1000}, 1);
    machine.Step(3);
    EXPECT_EQ(surface->targetWidth, 200u);
    EXPECT_EQ(surface->targetHeight, 300u);
    EXPECT_EQ(surface->systemWidth, 800u);
}

TEST_F(ShellTest, OtherScreensComeAndGo) {
    Start();
    App::Screen& screen = machine.ConnectScreen({800, 600});
    EXPECT_EQ(UlmarGetDisplayCount(), 2);
    EXPECT_THAT(engine.TakeCalls(), ElementsAre("UpdateDisplayList"));
    machine.Step(2);
    EXPECT_THAT(engine.TakeCalls(), ElementsAre("Frame", "Present")) << "nothing was drawn on the second screen";

    int width, height;
    UlmarGetDisplaySystemExtents(&screen, width, height);
    EXPECT_EQ(width, 800);
    EXPECT_EQ(height, 600);
    RenderSurfaceHandle color = nullptr;
    // Asking for the buffers is what makes the shell present to the second screen; from now on a
    // frame has two "Present" notes.
    UlmarGetDisplayRenderingBuffers(&screen, &color, nullptr);
    EXPECT_TRUE(color);
    engine.TakeCalls();
    UlmarSetDisplayRenderingResolution(&screen, 400, 300);
    EXPECT_THAT(engine.TakeCalls(), IsEmpty()) << "the frame in progress comes first";
    machine.Step(4);
    // Four refreshes are two frames. The first still uses the old size, the new target is made
    // after it, and there is no "System" note because the screen itself kept its size.
    EXPECT_THAT(engine.TakeCalls(),
                ElementsAre("Frame", "Present", "Present", "Target 400x300", "Depth", "Frame", "Present", "Present"));

    machine.DisconnectScreen(screen);
    EXPECT_THAT(engine.TakeCalls(), ElementsAre("DisplayDisconnected", "UpdateDisplayList"));
    EXPECT_FALSE(UlmarIsDisplayAvailable(&screen));
    // The address is now unknown, and the width is set to 0 instead of keeping the 800 from
    // before.
    UlmarGetDisplaySystemExtents(&screen, width, height);
    EXPECT_EQ(width, 0);
}

TEST_F(ShellTest, PassesTouchesAndKeysOn) {
    Start();
    int first = machine.PressFinger({10, 10}), second = machine.PressFinger({20, 20});
    machine.MoveFinger(first, {15, 15});
    machine.LiftFinger(first);
    // The second argument cancels the touch instead of ending it.
    machine.LiftFinger(second, true);
    controller->KeyChanged("space", true);
    controller->KeyChanged("no such key", true);
    // A finger that is lifted still counts among all touches of that event, so the first one ends
    // as "1 of 2" and the other is cancelled as "1 of 1". The unknown key has code 0 and isn't
    // passed on.
    EXPECT_THAT(engine.TakeCalls(), ElementsAre("Began 1 of 1", "Began 1 of 2", "Moved 1 of 2", "Ended 1 of 2",
                                                "Cancelled 1 of 1", "Key 32 down"));
}

namespace {
// Listens in two roles, as render delegate and as listener of the main view controller, and writes
// down what reaches it in order.
struct Plugin : RenderPluginDelegate, MainViewControllerListener {
    std::vector<std::string> heard;
    void MainDisplayInited(UlmarDisplaySurfaceBase* surface) override {
        // The override still runs the base version, and the test later finds mainDisplaySurface
        // set.
        RenderPluginDelegate::MainDisplayInited(surface);
        heard.push_back("inited");
    }
    void OnAfterMainDisplaySurfaceRecreate() override { heard.push_back("recreated"); }
    void OnOrientationChange(int orientation) override { heard.push_back("turned " + std::to_string(orientation)); }
    void WillResignActive(const App::Notification&) override { heard.push_back("inactive"); }
    void ViewWillAppear(const App::Notification&) override { heard.push_back("appears"); }
};
struct URLListener : AppDelegateListener {
    // Keeps a copy of the notification's content for the test to compare.
    App::Property info;
    void OnOpenURL(const App::Notification& notification) override { info = notification.info; }
};
} // namespace

TEST_F(ShellTest, PluginsFollowWhatTheyAskFor) {
    Plugin plugin;
    // Overrides nothing, so the array must also cope with a delegate that ignores the calls.
    RenderPluginDelegate silent;
    RenderPluginArrayDelegate array;
    array.delegateArray = {&plugin, &silent};
    // Has to be set before Start, as the main display is set up there.
    controller->renderDelegate = &array;
    Start();
    EXPECT_THAT(plugin.heard, testing::Contains("inited").Times(1));
    EXPECT_THAT(plugin.heard, testing::Contains("recreated"));
    EXPECT_EQ(plugin.mainDisplaySurface, GetMainDisplaySurface());
    plugin.heard.clear();
    App::Deactivate();
    // The plugin isn't registered as a listener yet, so this reaches it through its role as render
    // delegate.
    EXPECT_THAT(plugin.heard, ElementsAre("inactive"));

    plugin.heard.clear();
    RegisterMainViewControllerListener(plugin);
    App::ViewController cover;
    GetAppRootViewController()->Present(cover);
    GetAppRootViewController()->Dismiss();
    // Covering the root controller and uncovering it again makes it appear just once.
    EXPECT_THAT(plugin.heard, ElementsAre("appears"));

    URLListener listener;
    RegisterAppDelegateListener(listener);
    controller->OpenURL("game://gift", {std::string("mail")}, {});
    // The third argument was empty and adds no entry.
    EXPECT_EQ(listener.info, (App::Property{App::Property::Dictionary{{"url", {std::string("game://gift")}},
                                                                      {"sourceApplication", {std::string("mail")}}}}));
}
