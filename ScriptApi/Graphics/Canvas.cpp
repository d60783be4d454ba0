/*
 * Reads canvas settings from the engine through natives bound by name, and tells listeners when
 * canvases are about to be drawn. The scale factor and the reference pixels per unit can also be
 * set. The listeners sit in one static delegate that all canvases share; the engine and
 * ForceUpdateCanvases both reach it through SendWillRenderCanvases.
 */
#include "ScriptApi/Graphics/Canvas.h"

namespace UlmarEngine {
namespace {
template <class T> using CanvasGetter = Native<T(const Canvas*)>;
using FloatSetter = Native<void(Canvas*, float)>;

// The default materials belong to no single canvas, so these two natives take none.
Native<Ref<Material>()> getDefaultMaterial{"UlmarEngine.Canvas::GetDefaultCanvasMaterial"};
Native<Ref<Material>()> getDefaultTextMaterial{"UlmarEngine.Canvas::GetDefaultCanvasTextMaterial"};
CanvasGetter<int32_t> getRenderMode{"UlmarEngine.Canvas::get_renderMode"};
CanvasGetter<bool> getIsRootCanvas{"UlmarEngine.Canvas::get_isRootCanvas"};
CanvasGetter<Ref<Canvas>> getSortingRoot{"UlmarEngine.Canvas::get_sortingRoot"};
CanvasGetter<Ref<Camera>> getWorldCamera{"UlmarEngine.Canvas::get_worldCamera"};
// The key depends on the camera as well as the canvas, so a value for one camera says nothing
// about another.
Native<float(const Canvas*, const Ref<Camera>&)> getNearness{"UlmarEngine.Canvas::GetNearness"};
CanvasGetter<float> getScaleFactor{"UlmarEngine.Canvas::get_scaleFactor"};
FloatSetter setScaleFactor{"UlmarEngine.Canvas::set_scaleFactor"};
CanvasGetter<float> getReferencePixelsPerUnit{"UlmarEngine.Canvas::get_referencePixelsPerUnit"};
FloatSetter setReferencePixelsPerUnit{"UlmarEngine.Canvas::set_referencePixelsPerUnit"};
CanvasGetter<bool> getPixelPerfect{"UlmarEngine.Canvas::get_pixelPerfect"};
CanvasGetter<int32_t> getRenderOrder{"UlmarEngine.Canvas::get_renderOrder"};
CanvasGetter<int32_t> getCanvasSortingOrder{"UlmarEngine.Canvas::get_sortingOrder"};
CanvasGetter<int32_t> getCachedSortingLayerValue{"UlmarEngine.Canvas::get_cachedSortingLayerValue"};
} // namespace

// Starts out null, which means that nobody listens.
Canvas::WillRenderCanvases Canvas::willRenderCanvases;

void Canvas::Describe(Description<Canvas>& type) {
    type.Class<Behaviour>("UlmarEngine.Canvas");
    type.Property("scaleFactor", &Canvas::scaleFactor, &Canvas::SetScaleFactor);
    type.Property("referencePixelsPerUnit", &Canvas::referencePixelsPerUnit, &Canvas::SetReferencePixelsPerUnit);
    // The engine finds this method by the string, so the name must stay even if the C++ function
    // is renamed.
    type.Method("SendWillRenderCanvases", &Canvas::SendWillRenderCanvases);
    // Statics outlive single objects. Without this, listeners from before a reset would still be
    // called after it.
    type.ResetStatics([] { willRenderCanvases = nullptr; });
}

// Runs the listeners at once, in the caller's stack. A listener that calls ForceUpdateCanvases
// therefore starts a nested round, which reaches that listener again.
void Canvas::SendWillRenderCanvases() {
    if (willRenderCanvases != nullptr) willRenderCanvases();
}
Ref<Material> Canvas::GetDefaultCanvasMaterial() { return getDefaultMaterial(); }
Ref<Material> Canvas::GetDefaultCanvasTextMaterial() { return getDefaultTextMaterial(); }

// Relies on the order of the enumerators: 0 is ScreenSpaceOverlay, 1 ScreenSpaceCamera and 2
// WorldSpace.
RenderMode Canvas::renderMode() const { return RenderMode(getRenderMode(this)); }
bool Canvas::isRootCanvas() const { return getIsRootCanvas(this); }
Ref<Canvas> Canvas::sortingRoot() const { return getSortingRoot(this); }
Ref<Camera> Canvas::worldCamera() const { return getWorldCamera(this); }
float Canvas::GetNearness(const Ref<Camera>& camera) const { return getNearness(this, camera); }
float Canvas::scaleFactor() const { return getScaleFactor(this); }
// With a factor of 2, an element 100 layout units wide covers 200 pixels.
void Canvas::SetScaleFactor(float factor) { setScaleFactor(this, factor); }
float Canvas::referencePixelsPerUnit() const { return getReferencePixelsPerUnit(this); }
void Canvas::SetReferencePixelsPerUnit(float pixels) { setReferencePixelsPerUnit(this, pixels); }
bool Canvas::pixelPerfect() const { return getPixelPerfect(this); }
int32_t Canvas::renderOrder() const { return getRenderOrder(this); }
int32_t Canvas::sortingOrder() const { return getCanvasSortingOrder(this); }
int32_t Canvas::cachedSortingLayerValue() const { return getCachedSortingLayerValue(this); }

} // namespace UlmarEngine
