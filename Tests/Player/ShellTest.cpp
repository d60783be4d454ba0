#include "Classes/UlmarAppController.h"
#include "Platform/App/Folders.h"
#include "Runtime/Player/EngineInterface.h"
#include "Runtime/Screen/ScreenManager.h"
#include "ScriptApi/Services/Advertisements.h"
#include "Tests/Player/Game.h"
#include "Tests/Player/Witness.h"
#include <gmock/gmock.h>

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
    EXPECT_THAT(Witness::Take(), HasSubstr("Update LateUpdate FixedUpdate"));
    App::Deactivate();
    EXPECT_THAT(Witness::Take(), HasSubstr("NoFocus Pause"));
    machine.Step(4);
    EXPECT_EQ(Witness::Take(), "");
    App::Activate();
    EXPECT_EQ(Witness::Take(), "Resume Focus");
    App::Terminate();
    EXPECT_THAT(Witness::Take(), HasSubstr("Quit OnDestroy"));
}

TEST(ShellAndEngine, ScriptsHearOfAdvertisementsInTheNextFrame) {
    PlayedGame game;
    UlmarEngine::ADBannerView::onBannerWasLoaded = [] { Witness::Note("Banner"); };
    UlmarEngine::ADInterstitialAd::onInterstitialWasLoaded = [] { Witness::Note("Interstitial"); };
    Witness::Take();
    EngineADBannerLoaded();
    EngineADBannerActionFinished(); // nobody listens
    EngineADInterstitialLoaded();
    game.Frame();
    game.Frame();
    EXPECT_EQ(Witness::Take(), "Banner Interstitial");
}
