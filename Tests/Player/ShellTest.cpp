/*
 * Drives the application controller with a stepped machine, so that launch, activation, frames and
 * termination pass through the shell into the engine. What scripts and plugins hear is collected
 * as text and compared, and notifications are also read back from the engine's lists. The bundle
 * folder has to be set before the launch, and the application has to be activated before it plays.
 */
#include "Classes/UlmarAppController.h"
#include "Platform/App/System/Folders.h"
#include "Runtime/Device/ReceivedNotifications.h"
#include "Runtime/Device/Touches.h"
#include "Runtime/Player/EngineInterface.h"
#include "Runtime/Screen/ScreenManager.h"
#include "ScriptApi/Services/Advertisements.h"
#include "Tests/Player/Game.h"
#include "Tests/Player/Witness.h"
#include <gmock/gmock.h>

using testing::AllOf;
using testing::ElementsAre;
using testing::Field;
using testing::HasSubstr;

/// The application's shell and the engine together, as in the program.
TEST(ShellAndEngine, TheApplicationPlaysTheGame) {
    GameFolder folder({[] { Script::New<UlmarEngine::GameObject>("Witness")->AddComponent<Witness>(); }});
    Witness::Take();
    App::SteppedMachine machine;
    TestGfxDevice device;
    EngineParseCommandLine(0, nullptr);
    SetBundleFolder(folder.path);
    UlmarAppController controller;
    App::Launch(controller);
    App::Activate();
    machine.Step(4);
    EXPECT_THAT(Witness::Take(), HasSubstr("Awake"));
    machine.Step(4); // two frames, at thirty a second
    // This order spans the border between two frames, so it proves that a second one began.
    EXPECT_THAT(Witness::Take(), HasSubstr("Update LateUpdate FixedUpdate"));

    const int finger = machine.PressFinger({100, 100});
    machine.Step(4);
    machine.LiftFinger(finger);
    // The frame is run by hand so that the touch has ended for scripts before the application is
    // deactivated.
    EngineUpdateInputBeforeFrame();
    EngineRunFrame(); // scripts see the touch end
    Witness::Take();
    // Notes the touch count after each Update. A finger that was still reported in the frame run
    // during deactivation would show up as a number other than 0.
    Witness::duringUpdate = [] { Witness::Note(std::to_string(GetTouchCount()) + " touches"); };
    App::Deactivate();
    Witness::duringUpdate = nullptr;
    EXPECT_THAT(Witness::Take(), AllOf(HasSubstr("NoFocus Pause"), HasSubstr("0 touches")));
    machine.Step(4);
    // The machine goes on, but an inactive application runs no frames.
    EXPECT_EQ(Witness::Take(), "");
    App::Activate();
    // The reverse of leaving, where the focus goes first and the pause follows.
    EXPECT_EQ(Witness::Take(), "Resume Focus");
    App::Terminate();
    EXPECT_THAT(Witness::Take(), HasSubstr("Quit OnDestroy"));
}

TEST(ShellAndEngine, KeepsAllNotificationsWithTheOneThatLaunchedTheGame) {
    using App::Property;
    // Builds a payload in which the text is the "alert" entry of the dictionary "aps", from which
    // the engine takes the alert body.
    const auto makePayload = [](const char* text) -> Property {
        return {Property::Dictionary{{"aps", {Property::Dictionary{{"alert", {std::string(text)}}}}}}};
    };
    // Appends a word for each callback, so that one string shows both which came and in what
    // order.
    struct Plugin : AppDelegateListener {
        void DidReceiveLocalNotification(const App::Notification& n) override { heard += n.info.ToText() + ' '; }
        void DidReceiveRemoteNotification(const App::Notification&) override { heard += "remote "; }
        void DidRegisterForRemoteNotificationsWithDeviceToken(const App::Notification&) override { heard += "token "; }
        void DidFailToRegisterForRemoteNotificationsWithError(const App::Notification& n) override {
            heard += n.info.ToText();
        }
        std::string heard;
    } plugin;
    RegisterAppDelegateListener(plugin);
    // The lists are global and may hold entries of earlier tests, so only what is added from here
    // on is compared.
    const size_t localBefore = GetLocalNotifications().size(), remoteBefore = GetRemoteNotifications().size();

    GameFolder folder({[] {}});
    App::SteppedMachine machine;
    TestGfxDevice device;
    EngineParseCommandLine(0, nullptr);
    SetBundleFolder(folder.path);
    UlmarAppController controller;
    // Both notifications that came with the launch land in the engine's lists, ahead of the later
    // ones.
    App::Launch(controller, {.localNotification = {std::string("hungry")}, .remoteNotification = makePayload("gift")});
    App::Activate();
    machine.Step(4);
    controller.DidReceiveLocalNotification({std::string("tired")});
    controller.DidReceiveRemoteNotification(makePayload("raid"));
    controller.DidRegisterForRemoteNotifications({1, 2, 3});
    controller.DidFailToRegisterForRemoteNotifications("offline");
    App::Terminate();

    EXPECT_THAT(std::span(GetLocalNotifications()).subspan(localBefore),
                ElementsAre(Property{std::string("hungry")}, Property{std::string("tired")}));
    EXPECT_THAT(std::span(GetRemoteNotifications()).subspan(remoteBefore),
                ElementsAre(Field(&RemoteNotificationData::alertBody, "gift"),
                            Field(&RemoteNotificationData::alertBody, "raid")));
    EXPECT_THAT(GetDeviceToken(), ElementsAre(1, 2, 3));
    EXPECT_EQ(GetRegistrationError(), "offline");
    // The plugin hears just what came after the launch: "hungry" and "gift" are missing.
    EXPECT_EQ(plugin.heard, "tired remote token offline");
}

TEST(ShellAndEngine, ScriptsHearOfAdvertisementsInTheNextFrame) {
    PlayedGame game;
    UlmarEngine::ADBannerView::onBannerWasLoaded = [] { Witness::Note("Banner"); };
    UlmarEngine::ADInterstitialAd::onInterstitialWasLoaded = [] { Witness::Note("Interstitial"); };
    Witness::Take();
    // The events are only taken note of here; the callbacks run in the frame.
    EngineADBannerLoaded();
    EngineADBannerActionFinished(); // no script listens
    EngineADInterstitialLoaded();
    game.Frame();
    // A second frame would reveal a callback that ran twice.
    game.Frame();
    EXPECT_EQ(Witness::Take(), "Banner Interstitial");
}
