#include "Runtime/GfxDevice/FramePresent.h"
#include "Runtime/Modules/IAudio.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Modules/PlayerLoopCallbacks.h"
#include "Runtime/Objects/Messages/DelayedCallManager.h"
#include "Runtime/Player/PlayerLoop.h"
#include "Runtime/Screen/ScreenManager.h"
#include "Runtime/Settings/TimeManager.h"
#include "Tests/Player/Game.h"
#include "Tests/Player/Witness.h"
#include "Tests/Support/Reports.h"
#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;

namespace {
struct FakeAudio final : IAudio {
    FakeAudio() { SetIAudio(this); }
    ~FakeAudio() override { SetIAudio(real); }
    IAudio* const real = GetIAudio();
    void SetPaused(bool paused) override { Witness::Note(paused ? "audioPaused" : "audioResumed"); }
    void FixedUpdate() override { Witness::Note("audioFixed"); }
    void Update() override { Witness::Note("audio"); }
    void StopVideoTextures() override { Witness::Note("videoStopped"); }
    void UpdateVideoTextures() override { Witness::Note("video"); }
    void PauseVideoTextures() override { Witness::Note("videoPaused"); }
    AudioClip* CreateAudioClipFromWWW(AudioDownload&, bool, bool, bool, SoundKit::SoundType) override { return {}; }
    AudioClip* CreateAudioClipFromMemory(std::string_view, std::span<const uint8_t>) override { return {}; }
    bool IsFormatStreamable(std::string_view) override { return false; }
    SoundKit::DSP* GetOrCreateCustomFilterDSP(AudioCustomFilter&) override { return {}; }
    AudioCustomFilter* CreateAudioCustomFilter(ScriptBehaviour&) override { return {}; }
    SoundKit::DSP* GetCustomFilterDSP(AudioCustomFilter&) override { return {}; }
    void SetCustomFilterBypass(SoundKit::DSP&, bool) override {}
    void ApplyAudioSettings(AwakeMode) override {}
};

/// Fills every slot with a function that notes the slot's name.
void RecordAllSlots() {
    PlayerLoopCallbacks& slots = gPlayerLoopCallbacks;
#define RECORD(slot) slots.slot = [] { Witness::Note(#slot); }
    RECORD(updateProceduralTextures);
    RECORD(updateChangedRenderers);
    RECORD(freeUnusedGUIObjects);
    RECORD(resetCanvases);
    RECORD(updatePhysicsAtStandstill);
    RECORD(prepareFirstFixedStep);
    RECORD(beginFixedAnimators);
    RECORD(sendAnimationEvents);
    RECORD(stepPhysics);
    RECORD(stepPhysics2D);
    RECORD(finishFixedAnimators);
    RECORD(interpolateBodies);
    RECORD(interpolateBodies2D);
    RECORD(updateNavigation);
    RECORD(beginAnimators);
    RECORD(finishAnimators);
    RECORD(updateCameraCanvases);
    RECORD(beginParticles);
    RECORD(updateParticleEmitters);
    RECORD(updateCloth);
    RECORD(finishParticles);
    RECORD(updateMovedRenderers);
    RECORD(updateSkinnedMeshes);
    RECORD(updateManagedObjects);
    RECORD(sendWillRenderCanvases);
    RECORD(prepareWorldCanvases);
    RECORD(prepareCameraCanvases);
    RECORD(renderOffscreenCameras);
    RECORD(renderOnscreenCameras);
    RECORD(renderOverlayCanvases);
    RECORD(repaintGUI);
    RECORD(releaseIntermediateRenderers);
    RECORD(dropConsumedGUIEvents);
    RECORD(releaseQueuedShaders);
    RECORD(deliverGameCenterCallback);
#undef RECORD
    slots.collectRenderTextures = [](int frames) { Witness::Note("collectRenderTextures" + std::to_string(frames)); };
    slots.processGUIEvents = [] {
        Witness::Note("processGUIEvents");
        return false;
    };
}

std::function<void()> MakeWitness = [] { Script::New<UlmarEngine::GameObject>("Witness")->AddComponent<Witness>(); };

struct FrameOrder : testing::Test {
    FrameOrder() {
        game.Frame();
        game.Frame(); // the first in which time passes
        Witness::Take();
    }
    ~FrameOrder() override { Witness::duringUpdate = nullptr; }
    PlayedGame game{{MakeWitness}};
};
} // namespace

TEST_F(FrameOrder, EverythingHasItsPlace) {
    FakeAudio audio;
    RecordAllSlots();
    game.Frame();
    EXPECT_EQ(
        Witness::Take(),
        // the frame begins
        "updateProceduralTextures updateChangedRenderers collectRenderTextures15 "
        "freeUnusedGUIObjects resetCanvases "
        // a fixed step
        "prepareFirstFixedStep audioFixed FixedUpdate beginFixedAnimators sendAnimationEvents "
        "stepPhysics stepPhysics2D finishFixedAnimators interpolateBodies interpolateBodies2D "
        // scripts, with animation in between
        "processGUIEvents updateNavigation Update beginAnimators sendAnimationEvents finishAnimators "
        "beginParticles LateUpdate audio updateParticleEmitters updateCloth finishParticles "
        "updateMovedRenderers updateSkinnedMeshes updateManagedObjects video "
        // the picture
        "updateCameraCanvases sendWillRenderCanvases prepareWorldCanvases prepareCameraCanvases "
        "renderOffscreenCameras renderOnscreenCameras renderOverlayCanvases repaintGUI releaseIntermediateRenderers "
        // the frame ends
        "dropConsumedGUIEvents releaseQueuedShaders deliverGameCenterCallback");
}

TEST_F(FrameOrder, DelayedCallsRunAtTheirPlaceInTheFrame) {
    struct Call {
        unsigned mode;
        const char *name, *order;
    };
    for (Call call : {Call{kRunAtFrameStart, "first", "first FixedUpdate Update LateUpdate"},
                      Call{kRunInFixedUpdate, "fixed", "FixedUpdate fixed Update LateUpdate"},
                      Call{kRunInUpdate, "late", "FixedUpdate Update late LateUpdate"},
                      Call{kRunAfterRendering, "last", "FixedUpdate Update LateUpdate last"}}) {
        GetDelayedCallManager().QueueDelayedCall(
            [](Object*, void* text) { Witness::Note(static_cast<const char*>(text)); }, GetDelayedCallManager(),
            const_cast<char*>(call.name), nullptr, call.mode, 0);
        game.Frame();
        EXPECT_EQ(Witness::Take(), call.order);
    }
}

TEST_F(FrameOrder, ALongFrameHasSeveralFixedSteps) {
    gPlayerLoopCallbacks.prepareFirstFixedStep = [] { Witness::Note("prepare"); };
    static uint32_t s_Steps;
    gPlayerLoopCallbacks.renderOnscreenCameras = [] { s_Steps = gPlayerFrameTimes.fixedSteps; };
    game.Frame(0.06);
    EXPECT_EQ(Witness::Take(), "prepare FixedUpdate FixedUpdate FixedUpdate Update LateUpdate");
    EXPECT_EQ(s_Steps, 3u);
    EXPECT_EQ(gPlayerFrameTimes.fixedSteps, 0u); // reset once the picture is presented

    gPlayerLoopCallbacks.updatePhysicsAtStandstill = [] { Witness::Note("standstill"); };
    GetTimeManager().SetTimeScale(0);
    game.Frame();
    EXPECT_EQ(Witness::Take(), "standstill Update LateUpdate");
}

TEST_F(FrameOrder, AFrameInsideAFrameIsRefused) {
    Witness::duringUpdate = [] { EXPECT_TRUE(PlayerLoop()); };
    game.Frame();
    EXPECT_EQ(Witness::Take(), "FixedUpdate Update LateUpdate");
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("PlayerLoop called recursively!")));
}

TEST_F(FrameOrder, ThePictureIsShownOnce) {
    game.device.TakeCalls();
    game.Frame();
    EXPECT_THAT(game.device.TakeCalls(), ElementsAre("BeginFrame", "EndFrame", "PresentFrame"));
    EXPECT_FALSE(GetPlayerFrameState().awaitsPresent);
    PlayerRenderFrame(PresentMode::Later);
    EXPECT_TRUE(GetPlayerFrameState().awaitsPresent);

    // A new resolution applies at the frame's end. Nothing was presented in it yet.
    static bool s_WasShown;
    GetScreenManager().RequestResolution(100, 50, 1, -1);
    gPlayerLoopCallbacks.releaseIntermediateRenderers = [] { s_WasShown = GetPlayerFrameState().hasPresented; };
    game.Frame();
    EXPECT_TRUE(s_WasShown);
    EXPECT_FALSE(GetPlayerFrameState().hasPresented);
}

namespace {
struct LostDevice : TestGfxDevice {
    bool IsValidState() override { return isValid; }
    bool HandleInvalidState() override { return isValid = canRecover; }
    bool isValid = false, canRecover = false;
};
} // namespace

TEST_F(FrameOrder, ALostDeviceSkipsFramesUntilItIsBack) {
    LostDevice lost;
    EXPECT_FALSE(PlayerLoop());
    EXPECT_FALSE(PlayerLoop());
    EXPECT_EQ(Witness::Take(), "");
    EXPECT_THAT(lost.TakeCalls(), testing::IsEmpty());
    // The device is lost in the middle of a frame: scripts have run, but there is no picture.
    lost.isValid = true;
    static LostDevice& s_Lost = lost;
    Witness::duringUpdate = [] { s_Lost.isValid = false; };
    EXPECT_TRUE(PlayerLoop());
    EXPECT_THAT(lost.TakeCalls(), ElementsAre("BeginFrame", "EndFrame"));
    Witness::duringUpdate = nullptr;
    lost.canRecover = true;
    EXPECT_TRUE(PlayerLoop());
    EXPECT_THAT(lost.TakeCalls(), ElementsAre("BeginFrame", "EndFrame", "PresentFrame"));
}
