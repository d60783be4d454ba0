#include "Runtime/UI/CanvasManager.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/CameraUtilities.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/Core/ThreadID.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/Modules/FilledSlots.h"
#include "Runtime/Modules/PlayerLoopCallbacks.h"
#include "Runtime/Scripting/ScriptCalls.h"
#include "Runtime/Settings/PlayerSettings.h"
#include "Runtime/UI/Canvas.h"
#include "Runtime/UI/CanvasDrawing.h"
#include <algorithm>
#include <cassert>

namespace UI {

static CanvasManager* s_Manager;
static FilledSlots s_Slots;

CanvasManager& GetCanvasManager() { return *s_Manager; }

void InitializeCanvasManager() {
    s_Manager = new CanvasManager;
    PlayerLoopCallbacks& frame = gPlayerLoopCallbacks;
    s_Slots.Fill(frame.resetCanvases, [] { s_Manager->UpdateCanvasRectTransforms(); });
    s_Slots.Fill(frame.updateCameraCanvases, [] { s_Manager->UpdateCameraCanvasPlacements(); });
    s_Slots.Fill(frame.sendWillRenderCanvases, [] { s_Manager->SendWillRenderCanvases(); });
    s_Slots.Fill(frame.prepareWorldCanvases, [] { s_Manager->SubmitWorldCanvases(); });
    s_Slots.Fill(frame.prepareCameraCanvases, [] { s_Manager->SubmitCameraCanvases(); });
    s_Slots.Fill(frame.renderOverlayCanvases, [] { s_Manager->RenderOverlays(); });
}

void CleanupCanvasManager() {
    s_Slots.Clear();
    delete std::exchange(s_Manager, nullptr);
}

// ---- the list

static bool IsOverlay(const Canvas* canvas) { return canvas->GetRenderMode() == RenderMode::ScreenSpaceOverlay; }

void CanvasManager::AddCanvas(Canvas& canvas) {
    assert(IsMainThread() && std::ranges::count(m_Canvases, &canvas) == 0);
    auto isAbove = [&](const Canvas* other) {
        return IsOverlay(other) && other->GetSortingOrder() > canvas.GetSortingOrder();
    };
    m_Canvases.insert(IsOverlay(&canvas) ? std::ranges::find_if(m_Canvases, isAbove) : m_Canvases.end(), &canvas);
}

void CanvasManager::RemoveCanvas(Canvas& canvas) { std::erase(m_Canvases, &canvas); }

void CanvasManager::SortCanvases() {
    // Canvases of different modes have no order among each other. Grouping by mode gives the sort one that is total.
    std::ranges::stable_sort(m_Canvases, std::less(), [](const Canvas* canvas) {
        const RenderMode mode = canvas->GetRenderMode();
        if (mode == RenderMode::ScreenSpaceCamera) return std::pair(mode, -canvas->GetPlaneDistance());
        return std::pair(mode, mode == RenderMode::ScreenSpaceOverlay ? float(canvas->GetSortingOrder()) : 0);
    });
}

int CanvasManager::GetCanvasIndex(const Canvas& canvas) const {
    return int(std::ranges::find(m_Canvases, &canvas) - m_Canvases.begin());
}

// ---- a frame

template <class F> void CanvasManager::ForEachSurvivingCanvas(F call) {
    const TempVector<Canvas*> canvases(m_Canvases.begin(), m_Canvases.end()); // scripts may add and destroy canvases
    for (Canvas* canvas : canvases)
        if (!canvas->IsDestroyed() && canvas->IsActiveAndEnabled()) call(*canvas);
}

void CanvasManager::UpdateCanvasRectTransforms() {
    m_Properties.BeginFrame();
    ForEachSurvivingCanvas([](Canvas& canvas) { canvas.UpdateCanvasRectTransform(false); });
}

void CanvasManager::UpdateCameraCanvasPlacements() {
    ForEachSurvivingCanvas([](Canvas& canvas) { canvas.UpdateCameraCanvasPlacement(); });
}

void CanvasManager::SendWillRenderCanvases() {
    ScriptingInvocation("UlmarEngine.Canvas", "SendWillRenderCanvases").InvokeDiscardingException();
}

void CanvasManager::SubmitWorldCanvases() { SubmitCanvases(RenderMode::WorldSpace); }
void CanvasManager::SubmitCameraCanvases() { SubmitCanvases(RenderMode::ScreenSpaceCamera); }

void CanvasManager::SubmitCanvases(RenderMode mode) {
    if (!m_Canvases.empty()) SetGUIZTestMode(CompareFunction::LessEqual);
    uint16_t counter = 0;
    for (Canvas* canvas : m_Canvases) {
        if (canvas->GetRenderMode() != mode) continue;
        Camera* camera = mode == RenderMode::ScreenSpaceCamera ? canvas->GetCamera() : nullptr;
        if (camera && !camera->IsActiveAndEnabled()) continue;
        canvas->PrepareForRender();
        SubmitToCamera(*canvas, camera, counter, m_Properties);
    }
}

void CanvasManager::RenderOverlays() {
    if (std::ranges::none_of(m_Canvases, IsOverlay)) return;
    GfxDevice& device = GetGfxDevice();
    const DeviceMVPMatricesState matrices;
    SetGLViewport(GetRenderManager().GetWindowRect());
    SetGUIZTestMode(CompareFunction::Always);
    device.SetSRGBWrite(GetActiveColorSpace() == kLinearColorSpace);
    for (Canvas* canvas : m_Canvases) {
        if (!IsOverlay(canvas)) continue;
        canvas->PrepareForRender();
        RenderOverlay(*canvas, m_Properties);
    }
    device.SetSRGBWrite(false);
    // Cameras may render again in this frame, for the next tile of a large screenshot.
    SetGUIZTestMode(CompareFunction::LessEqual);
}

} // namespace UI
