#pragma once
#include "Runtime/Core/LabelAllocator.h"
#include "Runtime/UI/BatchProperties.h"

namespace UI {

class Canvas;
enum class RenderMode : int32_t;

/// Knows the canvases that are drawn by themselves: the roots, and those that override sorting. Main thread only.
class CanvasManager : public Labeled<MemLabel::Manager> {
public:
    void AddCanvas(Canvas& canvas); // an overlay after those of the same or a lower sorting order
    void RemoveCanvas(Canvas& canvas);
    void SortCanvases();                            // overlays by ascending order, camera canvases from far to near
    int GetCanvasIndex(const Canvas& canvas) const; // the length of the list for one that isn't in it

    // A frame, in this order. Scripts run in the first three.
    void UpdateCanvasRectTransforms();
    void UpdateCameraCanvasPlacements();
    void SendWillRenderCanvases();
    void SubmitWorldCanvases(); // these two as intermediate renderers, which cameras cull and sort with the scene
    void SubmitCameraCanvases();
    void RenderOverlays(); // after all cameras

private:
    template <class F> void ForEachSurvivingCanvas(F call);
    void SubmitCanvases(RenderMode mode);

    Vector<Canvas*, MemLabel::DynamicArray> m_Canvases;
    BatchProperties m_Properties;
};

CanvasManager& GetCanvasManager();
void InitializeCanvasManager(); // and fills the slots of the frame
void CleanupCanvasManager();

} // namespace UI
