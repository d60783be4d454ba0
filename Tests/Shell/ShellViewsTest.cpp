/*
 * Tests the shell's views one at a time, without launching the application: the splash screen's
 * picture and orientations, the turning of a view inside its window, and the page that shows a web
 * address. Each test that needs a screen makes its own stepped machine first, since windows and
 * controllers take their screen from it. Only the web page needs a fake engine, because closing
 * the page resumes the game.
 */
#include "Classes/UI/OrientationSupport.h"
#include "Classes/UI/SplashScreen.h"
#include "Classes/UI/WebViewController.h"
#include "Platform/App/Application.h"
#include "Platform/App/SteppedMachine.h"
#include "Tests/Shell/FakeEngine.h"
#include <gmock/gmock.h>

TEST(SplashScreen, TakesThePictureThatTheSystemWouldShow) {
    struct Case {
        App::Size points;
        double scale;
        bool tablet, version7;
        const char *part, *name;
    };
    // The name is put together from the system version, the orientation, the height, the scale and
    // "~ipad" for tablets. The 667-high phone gets the "@2x" picture and no orientation even at
    // scale 3, while the 736-high one has a picture for each orientation.
    for (const Case& c : {Case{{1024, 768}, 2, true, true, "-Landscape", "LaunchImage-700-Landscape@2x~ipad"},
                          {{768, 1024}, 1, true, false, "-Portrait", "LaunchImage-Portrait~ipad"},
                          {{320, 568}, 2, false, true, "", "LaunchImage-700-568h@2x"},
                          {{375, 667}, 2, false, true, "", "LaunchImage-800-667h@2x"},
                          {{375, 667}, 3, false, true, "", "LaunchImage-800-667h@2x"},
                          {{414, 736}, 3, false, true, "-Portrait", "LaunchImage-800-Portrait-736h@3x"},
                          {{736, 414}, 3, false, true, "-Landscape", "LaunchImage-800-Landscape-736h@3x"},
                          {{320, 480}, 2, false, false, "", "LaunchImage@2x"}})
        EXPECT_EQ(GetLaunchImageName(c.points, c.scale, c.tablet, c.version7, c.part), c.name);
}

TEST(SplashScreen, KeepsToTheOrientationsOfTheBundle) {
    App::SteppedMachine machine({320, 480}, 2);
    // Sets the bundle's list and the kind of device before it makes the splash screen, which reads
    // them. Window and splash are new for each call, so no result depends on the one before.
    auto supported = [&](std::initializer_list<const char*> names, bool tablet) {
        App::Property::Array array;
        for (const char* name : names) array.push_back({std::string(name)});
        machine.bundleInfo = {App::Property::Dictionary{{"UISupportedInterfaceOrientations", {array}}}};
        machine.device.tablet = tablet;
        App::Window window(App::GetMainScreen().GetBounds());
        window.screen = &App::GetMainScreen();
        SplashScreenController splash(window, 0);
        EXPECT_EQ(window.GetSubviews().size(), 1u);
        return splash.SupportedOrientations();
    };
    // Each supported orientation is one bit, and the bundle's landscape left is bit 4. As the only
    // one allowed, it also turns the screen.
    EXPECT_EQ(supported({"UIInterfaceOrientationLandscapeLeft"}, false), 1u << 4);
    EXPECT_EQ(App::GetMainScreen().GetOrientation(), App::Orientation::LandscapeRight);
    // A phone keeps to portrait when the bundle lists it, and so only bit 1 is set; a tablet keeps
    // both, bits 1 and 3.
    EXPECT_EQ(supported({"UIInterfaceOrientationPortrait", "UIInterfaceOrientationLandscapeRight"}, false), 1u << 1);
    EXPECT_EQ(supported({"UIInterfaceOrientationPortrait", "UIInterfaceOrientationLandscapeRight"}, true), 0b1010u);
}

TEST(OrientView, TurnsAViewWithinItsWindow) {
    App::SteppedMachine machine({480, 320}, 1);
    App::ViewController controller; // landscape left
    App::View view({0, 0, 480, 320});
    OrientView(controller, view, kPortrait);
    // After a quarter turn the view lays out its content 320 wide, while its frame still fills the
    // 480 of the window. The cosine and sine of the angle aren't exact, hence the small tolerance.
    EXPECT_NEAR(view.GetBounds().width, 320, 1e-9);
    EXPECT_NEAR(view.GetFrame().width, 480, 1e-9);
    App::Point corner = view.ConvertToParent({0, 0}); // what was its top left is now at the lower left
    EXPECT_NEAR(corner.x, 0, 1e-9);
    EXPECT_NEAR(corner.y, 320, 1e-9);
    // The turn is measured from the controller's orientation and doesn't add to the last one, so
    // this undoes it.
    OrientView(controller, view, kLandscapeLeft);
    EXPECT_NEAR(view.GetBounds().width, 480, 1e-9);
}

TEST(WebViewController, ShowsWhatWentWrongAndResumesWhenClosed) {
    struct : App::SteppedMachine {
        using SteppedMachine::SteppedMachine;
        // Refuses any address, which makes Load show its error text.
        bool OpenURL(const std::string&) override { return false; }
    } machine;
    FakeEngine engine;
    App::Window window({0, 0, 320, 480});
    window.screen = &App::GetMainScreen();
    window.Show();
    WebViewController page;
    page.Load("nothing://here");
    // The web view is the front of the two subviews, and its text is read below.
    ASSERT_EQ(window.GetSubviews().size(), 2u);
    EXPECT_FALSE(App::GetStatusBar().hidden);
    EXPECT_THAT(static_cast<App::WebView*>(window.GetSubviews().front())->GetText(),
                testing::HasSubstr("An error occurred:\n"));
    // The tap, 20 points above the lower edge, closes the page.
    machine.LiftFinger(machine.PressFinger({160, 460}));
    EXPECT_TRUE(window.GetSubviews().empty());
    EXPECT_TRUE(App::GetStatusBar().hidden);
    EXPECT_THAT(engine.TakeCalls(), testing::ElementsAre("Resume"));
}
