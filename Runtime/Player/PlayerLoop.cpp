#include "Runtime/Player/PlayerLoop.h"
#include "Runtime/Core/Memory/MemoryManager.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Core/ThreadID.h"
#include "Runtime/Core/Time.h"
#include "Runtime/Device/MouseEmulation.h"
#include "Runtime/GfxDevice/FramePresent.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/Input/InputManager.h"
#include "Runtime/Modules/IAudio.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Modules/PlayerLoopCallbacks.h"
#include "Runtime/Objects/Managers/BehaviourManager.h"
#include "Runtime/Objects/Messages/DelayedCallManager.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Player/SendMessageQueue.h"
#include "Runtime/Player/ShellEvents.h"
#include "Runtime/Screen/ScreenManager.h"
#include "Runtime/Scripting/ScriptCalls.h"
#include "Runtime/Scripting/ScriptLog.h"
#include "Runtime/Serialize/Load/PreloadManager.h"
#include "Runtime/Settings/BuildSettings.h"
#include "Runtime/Settings/TimeManager.h"
#include "Runtime/WebContainer/WebContainerLoader.h"
#include <cassert>

namespace {
PlayerFrameState s_State;

/// Adds the duration of its scope to one of the frame's times.
class Timing {
public:
    explicit Timing(uint64_t& total) : m_Total(total) {}
    ~Timing() { m_Total += GetTicks() - m_Start; }
    Timing(const Timing&) = delete;

private:
    uint64_t& m_Total;
    const uint64_t m_Start = GetTicks();
};

PlayerLoopCallbacks& Areas() { return gPlayerLoopCallbacks; }

void RunDelayedCalls(DelayedCallMode mode) {
    Timing timing(gPlayerFrameTimes.delayedCalls);
    GetDelayedCallManager().Update(mode);
}

/// Reports and returns false if the device is lost and can't be restored.
bool IsDeviceReady(GfxDevice& device, const char* complaint) {
    if (device.IsValidState()) return true;
    s_State.awaitsPresent = false;
    if (device.HandleInvalidState()) return true;
    ReportFormatted(__FILE__, __LINE__, kReportLog, 0, "%s", complaint);
    return false;
}

bool IsMouseOnScreen() {
    const Vector2f mouse = GetInputManager().mousePosition;
    ScreenManager& screen = GetScreenManager();
    return mouse.x >= 0 && mouse.x <= float(screen.GetWidth()) && mouse.y >= 0 && mouse.y <= float(screen.GetHeight());
}

void BeginFrame() {
    constexpr int kFramesToKeepRenderTextures = 15;
    Areas().updateProceduralTextures();
    GetScreenManager().SetCursorInsideWindow(IsMouseOnScreen());
    GetTimeManager().Update();
    UpdateTimeOfDelayedCalls();
    UpdateAllLoaders();
    GetPreloadManager().UpdateEveryFrame();
    Areas().updateChangedRenderers();
    Areas().collectRenderTextures(kFramesToKeepRenderTextures);
    Areas().freeUnusedGUIObjects();
    Areas().resetCanvases();
    GetInputManager().ProcessInput();
    RunDelayedCalls(kRunAtFrameStart);
    if (GetTimeManager().StandsStill()) Areas().updatePhysicsAtStandstill();
    DispatchShellEvents();
}

bool StepFixedTime() {
    const bool isDue = GetTimeManager().StepFixedTime();
    UpdateTimeOfDelayedCalls();
    return isDue;
}

void RunFixedSteps() {
    uint32_t steps = 0;
    for (; StepFixedTime(); ++steps) {
        if (steps == 0) Areas().prepareFirstFixedStep();
        if (IAudio* audio = GetIAudio()) audio->FixedUpdate();
        {
            Timing timing(gPlayerFrameTimes.fixedBehaviours);
            GetFixedBehaviourManager().Update();
        }
        {
            Timing timing(gPlayerFrameTimes.animation);
            Areas().beginFixedAnimators();
            Areas().sendAnimationEvents();
        }
        {
            Timing timing(gPlayerFrameTimes.fixedPhysics);
            Areas().stepPhysics();
            Areas().stepPhysics2D();
        }
        Areas().finishFixedAnimators();
        RunDelayedCalls(kRunInFixedUpdate);
    }
    gPlayerFrameTimes.fixedSteps = steps;
    Areas().interpolateBodies();
    Areas().interpolateBodies2D();
}

/// Calls the scripts' OnMouseDown, OnMouseEnter and so on, for the colliders and GUI elements under the mouse.
void SendMouseEvents(bool skipsHits) {
    if (!GetBuildSettings().usesOnMouseEvents) return;
    static const Script::Method* s_Method = nullptr; // script types last as long as the process
    if (!s_Method)
        if (const Script::Type* type = Script::Type::Find("UlmarEngine.SendMouseEvents"))
            s_Method = type->FindMethod("DoSendMouseEvents");
    if (!s_Method) return;
    constexpr int32_t kSkipCamerasWithTarget = 1; // those that draw into a texture
    Script::Value arguments[] = {int32_t(skipsHits), kSkipCamerasWithTarget};
    CallScriptMethod(nullptr, *s_Method, arguments);
}

void UpdateNetworkManagers() {
    for (ManagerSlot slot : {ManagerSlot::NetworkManager, ManagerSlot::MasterServerInterface})
        if (GameManager* manager = GetManagerInSlot(slot)) manager->FrameUpdateHook();
}

void UpdateBehaviours(GfxDevice& device) {
    const bool guiUsedMouse = Areas().processGUIEvents();
    SendMouseEvents(guiUsedMouse || !IsPointerOnScreen());
    Areas().updateNavigation();
    {
        Timing timing(gPlayerFrameTimes.behaviours);
        GetBehaviourManager().Update();
    }
    RunDelayedCalls(kRunInUpdate);
    {
        Timing timing(gPlayerFrameTimes.animation);
        Areas().beginAnimators();
        Areas().sendAnimationEvents();
        Areas().finishAnimators();
    }
    UpdateNetworkManagers();
    Areas().beginParticles();
    {
        Timing timing(gPlayerFrameTimes.behaviours);
        GetLateBehaviourManager().Update();
    }
    RunDelayedCalls(kRunInUpdate);
    if (IAudio* audio = GetIAudio()) audio->Update();
    Areas().updateParticleEmitters();
    if (device.IsValidState()) Areas().updateCloth();
    Areas().finishParticles();
    Areas().updateMovedRenderers();
    if (device.IsValidState()) {
        Timing timing(gPlayerFrameTimes.skinnedMeshes);
        Areas().updateSkinnedMeshes();
    }
    SendQueuedMessages(GetSendMessageQueue());
    Areas().updateManagedObjects();
    if (IAudio* audio = GetIAudio(); audio && device.IsValidState()) audio->UpdateVideoTextures();
}

void Present(GfxDevice& device) {
    if (device.IsInsideFrame()) device.EndFrame();
    if (!s_State.awaitsPresent) return; // nothing was drawn: the old picture stays
    device.PresentFrame();
    s_State.awaitsPresent = false;
    s_State.hasPresented = true;
    gPlayerFrameTimes = {};
}

void Render(GfxDevice& device) {
    Areas().updateCameraCanvases();
    Areas().sendWillRenderCanvases();
    Areas().prepareWorldCanvases();
    Areas().prepareCameraCanvases();
    {
        Timing timing(gPlayerFrameTimes.rendering);
        PlayerRenderFrame(PresentMode::Later);
    }
    RunDelayedCalls(kRunAfterRendering);
    Present(device);
    Areas().releaseIntermediateRenderers();
}

void EndFrame(bool wasResetRequested) {
    if (GetScreenManager().ApplyRequestedResolution()) s_State.awaitsPresent = s_State.hasPresented = false;
    GetInputManager().ClearFrameState();
    Areas().dropConsumedGUIEvents();
    ++gPlayerFrameCounter;
    Areas().releaseQueuedShaders();
    if (!wasResetRequested && GetInputManager().resetRequested) GetInputManager().ResetInputState();
    FreeDestroyedObjects();
    GetMemoryManager().FrameMaintenance(false);
    Areas().deliverGameCenterCallback();
}
} // namespace

const PlayerFrameState& GetPlayerFrameState() { return s_State; }
void ResetPlayerFrameState() { s_State = {}; }

void UpdateTimeOfDelayedCalls() {
    GetDelayedCallManager().SetTime(GetTimeManager().GetTime(), GetTimeManager().GetFrameCount());
}

bool PlayerLoop() {
    assert(IsMainThread());
    if (s_State.isInLoop) {
        LogDiagnostic("PlayerLoop called recursively!", 0, "", 0, kReportError);
        return true;
    }
    struct InLoop {
        InLoop() { s_State.isInLoop = true; }
        ~InLoop() { s_State.isInLoop = false; }
    } inLoop;
    const ScriptLogDelay logDelay;

    GfxDevice& device = GetGfxDevice();
    if (!IsDeviceReady(device, "Skipped frame because GfxDevice is in invalid state (device lost)")) return false;
    const bool resetsStatsLast = device.IsFrameStatsResetDeferred();
    if (!resetsStatsLast) device.ResetFrameStats();
    BeginFrame();
    RunFixedSteps();
    const bool wasResetRequested = GetInputManager().resetRequested;
    UpdateBehaviours(device);
    Render(device);
    EndFrame(wasResetRequested);
    if (resetsStatsLast) device.ResetFrameStats();
    return true;
}

void PlayerRenderFrame(PresentMode present) {
    GfxDevice& device = GetGfxDevice();
    do {
        if (!device.IsInsideFrame()) device.BeginFrame();
        if (!IsDeviceReady(device, "Skipped rendering frame because GfxDevice is in invalid state (device lost)"))
            return;
    } while (!device.IsValidState());

    Areas().renderOffscreenCameras();
    Areas().renderOnscreenCameras();
    Areas().renderOverlayCanvases();
    if (GetScreenManager().IsStereoscopic()) {
        for (int eye : {0, 1}) {
            device.SetStereoTarget(eye);
            Areas().repaintGUI();
        }
        device.SetStereoTarget(0);
    } else
        Areas().repaintGUI();
    s_State.awaitsPresent = true;
    if (present == PresentMode::Now) Present(device);
}
