/*
 * Checks that the game pauses while an advertisement covers it and goes on afterwards, whatever
 * ends the cover. A stepped machine stands for the device and a fake engine records Pause and
 * Resume, so the tests fire the view's callbacks by hand and read the record or the paused flag.
 * They try the orders that matter: leaving the application and returning, a rotation that replaces
 * the root controller, a script that reacts during the pause, and shutdown.
 */
#include "Classes/Ads/UlmarADBanner.h"
#include "Classes/Ads/UlmarInterstitialAd.h"
#include "Classes/UI/UlmarView.h"
#include "Classes/Ulmar/MoviePlayerContext.h"
#include "Classes/UlmarAppController.h"
#include "Platform/App/SteppedMachine.h"
#include "Tests/Shell/FakeEngine.h"
#include <gmock/gmock.h>

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using Type = App::BannerView::Type;

namespace {
struct AdsTest : testing::Test {
    App::SteppedMachine machine{{320, 480}, 2};
    FakeEngine engine;
    UlmarAppController controller;
    AdsTest() {
        App::Launch(controller);
        App::Activate();
        machine.Step();
        // Throws away the calls of the launch, so each test sees only its own.
        engine.TakeCalls();
    }
    /// The calls that paused and resumed the game since the last time.
    std::vector<std::string> TakePauses() {
        // This empties the whole record, so a test that needs other calls too must take them
        // itself first.
        std::vector<std::string> calls = engine.TakeCalls();
        std::erase_if(calls, [](const std::string& call) { return call != "Pause" && call != "Resume"; });
        return calls;
    }
};
} // namespace

TEST_F(AdsTest, BannersHaveTheirPlace) {
    struct Case {
        Type type;
        int layout;
        App::Point center;
    };
    // The view is 320 by 480. A banner 50 high is centred at y 25 or 480 - 25 = 455; a rectangle
    // of 300 by 250 at the bottom right is centred at (320 - 150, 480 - 125) = (170, 355). Manual
    // placing moves a full-width banner only up and down, hence x 160.
    for (const Case& c : {Case{Type::Banner, 0, {160, 25}},
                          {Type::Banner, 1, {160, 455}},
                          {Type::Banner, 9, {160, 455}},
                          {Type::Banner, UlmarADBanner::kManual, {160, 70}},
                          {Type::MediumRectangle, 10, {160, 240}},
                          {Type::MediumRectangle, 5, {170, 355}},
                          {Type::MediumRectangle, 0, {150, 125}},
                          {Type::MediumRectangle, UlmarADBanner::kManual, {60, 70}}}) {
        UlmarADBanner banner(*controller.GetUlmarView(), c.layout, c.type);
        // A frame that starts at 480 or more lies below the view, which is how a banner hides.
        EXPECT_GE(banner.GetView().GetFrame().y, 480) << "not shown yet";
        banner.PositionForUserLayout({60, 70});
        banner.ShowBanner(true);
        EXPECT_EQ(banner.GetView().GetCenter(), c.center) << int(c.type) << " " << c.layout;
        banner.GetView().onFail("no network");
        EXPECT_FALSE(banner.IsAdVisible());
        EXPECT_GE(banner.GetView().GetFrame().y, 480);
    }
}

TEST_F(AdsTest, TheGameWaitsForABanner) {
    UlmarADBanner banner(*controller.GetUlmarView(), 0);
    banner.GetView().onLoad();
    EXPECT_THAT(engine.TakeCalls(), Contains("BannerLoaded"));
    EXPECT_TRUE(banner.GetView().onActionBegin(true));
    EXPECT_FALSE(engine.paused) << "leaving the application pauses the game anyway";
    EXPECT_TRUE(banner.GetView().onActionBegin(false));
    EXPECT_TRUE(engine.paused);
    banner.GetView().onActionEnd();
    EXPECT_FALSE(engine.paused);
    EXPECT_THAT(engine.TakeCalls(), Contains("BannerClicked"));
}

TEST_F(AdsTest, AnInterstitialCoversTheGame) {
    UlmarInterstitialAd ad(*controller.GetRootController(), true);
    ad.Show();
    EXPECT_THAT(TakePauses(), IsEmpty()) << "nothing to show yet";
    App::Interstitial* first = ad.GetView();
    first->isLoaded = true;
    first->onLoad();
    EXPECT_THAT(engine.TakeCalls(), ElementsAre("InterstitialLoaded"));
    ad.Show();
    EXPECT_THAT(TakePauses(), ElementsAre("Pause"));
    first->Dismiss();
    EXPECT_THAT(TakePauses(), ElementsAre("Resume"));
    // Made with true, the advertisement replaces its view once dismissed; one made with false gets
    // a new view through ReloadAD.
    EXPECT_NE(ad.GetView(), first);

    // Dismissing a controller that is not the advertisement must not resume the game.
    App::ViewController other; // no advertisement
    controller.GetRootController()->Present(other);
    controller.GetRootController()->Dismiss();
    EXPECT_THAT(TakePauses(), IsEmpty());

    ad.GetView()->onFail("no network");
    EXPECT_FALSE(ad.GetView()->isLoaded);
}

TEST_F(AdsTest, TheGameWaitsForAnAdvertisementThatStaysWhileTheUserIsAway) {
    UlmarInterstitialAd first(*controller.GetRootController(), false), second(*controller.GetRootController(), false);
    first.GetView()->isLoaded = second.GetView()->isLoaded = true;
    first.Show();
    second.Show();
    App::EnterBackground();
    App::Activate();
    EXPECT_TRUE(engine.paused);
    first.GetView()->Dismiss();
    EXPECT_FALSE(engine.paused);
    second.Show();
    EXPECT_TRUE(engine.paused) << "it was refused while the first one showed, and can be shown now";

    App::EnterBackground();
    second.GetView()->Dismiss();
    EXPECT_TRUE(engine.paused) << "the user is still away";
    first.ReloadAD();
    first.GetView()->isLoaded = true;
    // Shows the advertisement in the middle of coming back, before activation could resume the
    // game. The observer must go before the test ends, since it refers to a local.
    App::Observe(App::kWillEnterForeground, this, [&](auto&) { first.Show(); });
    App::Activate();
    App::StopObserving(this);
    EXPECT_TRUE(engine.paused) << "the user comes back to an advertisement";
    first.GetView()->Dismiss();
    EXPECT_FALSE(engine.paused);
}

TEST_F(AdsTest, AScriptMayEndAtOnceWhatCoversTheGame) {
    UlmarInterstitialAd ad(*controller.GetRootController(), false);
    ad.GetView()->isLoaded = true;
    // Runs inside the engine's pause, so the advertisement is gone before Show returns, and the
    // resume must still happen.
    engine.duringPause = [&] { ad.GetView()->Dismiss(); };
    ad.Show();
    EXPECT_FALSE(engine.paused);

    engine.duringPause = StopCurrentMovie;
    const MoviePlayerContext movie("", {}, MovieControlMode::None, Media::ScalingMode::AspectFit, false);
    EXPECT_FALSE(engine.paused);
}

TEST_F(AdsTest, AnInterstitialOutlivesTheRootController) {
    UlmarInterstitialAd ad(*controller.GetRootController(), true);
    const App::ViewController* before = controller.GetRootController();
    // The rotation replaces the root controller the advertisement was made with, so Show has to
    // work with the new one.
    GetScreenManager().RequestOrientation(kLandscapeLeft);
    machine.Step(4);
    ASSERT_NE(controller.GetRootController(), before);
    ad.GetView()->isLoaded = true;
    ad.Show();
    EXPECT_THAT(TakePauses(), ElementsAre("Pause"));
    GetScreenManager().RequestOrientation(kPortrait); // while the advertisement shows
    machine.Step(4);
    ad.GetView()->Dismiss();
    EXPECT_FALSE(engine.paused);
}

TEST_F(AdsTest, TheGameGoesOnWhenAShownInterstitialIsDestroyed) {
    {
        // Never dismissed: leaving the scope destroys it while it shows, and that must resume the
        // game.
        UlmarInterstitialAd ad(*controller.GetRootController(), true);
        ad.GetView()->isLoaded = true;
        ad.Show();
        EXPECT_TRUE(engine.paused);
    }
    EXPECT_FALSE(engine.paused);

    auto last = std::make_unique<UlmarInterstitialAd>(*controller.GetRootController(), true);
    last->GetView()->isLoaded = true;
    last->Show();
    // The destructor below runs after both the application and the screen manager have ended.
    // Nothing is expected but that it gets through.
    App::Terminate();
    DestroyScreenManager(); // as the engine does at its end
    last.reset();
}
