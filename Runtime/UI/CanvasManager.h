#pragma once
#include "Runtime/Core/LabelAllocator.h"
#include "Runtime/UI/BatchProperties.h"

namespace UI {

class Canvas;
enum class RenderMode : int32_t;

/// Knows the canvases that are drawn by themselves: the roots, and those that override sorting. Main thread only.
class CanvasManager : public Labeled<MemLabel::Manager> {
public:
    void AddCanvas(Canvas& canvas); // puts an overlay after those of the same or a lower sorting order
    void RemoveCanvas(Canvas& canvas);
    void SortCanvases();                            // overlays by ascending order, camera canvases from far to near
    int GetCanvasIndex(const Canvas& canvas) const; // the list's length for a canvas that isn't listed

    // The steps of a frame, in calling order. Scripts run in the first three.
    void UpdateCanvasRectTransforms();
    void UpdateCameraCanvasPlacements();
    void SendWillRenderCanvases();
    void SubmitWorldCanvases();  // as intermediate renderers, which cameras cull and sort with the scene
    void SubmitCameraCanvases(); // likewise, each to its own camera
    void RenderOverlays();       // after all cameras have drawn

private:
    template <class F> void ForEachSurvivingCanvas(F call);
    void SubmitCanvases(RenderMode mode);

    Vector<Canvas*, MemLabel::DynamicArray> m_Canvases;
    BatchProperties m_Properties;
};

CanvasManager& GetCanvasManager();
void InitializeCanvasManager(); // also installs its callbacks in the player loop
void CleanupCanvasManager();

} // namespace UI
