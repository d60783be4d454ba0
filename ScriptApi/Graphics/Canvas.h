#pragma once
#include "ScriptApi/Graphics/Camera.h"
#include "ScriptApi/Graphics/Material.h"

namespace UlmarEngine {

/// How a canvas is shown: over all else on the screen, in front of its camera, or as a thing in the world.
enum class RenderMode { ScreenSpaceOverlay, ScreenSpaceCamera, WorldSpace };

/// The surface that user interfaces are drawn on. A nested canvas takes most of its settings from its root canvas.
class Canvas : public Behaviour {
public:
    static void Describe(Description<Canvas>& type);

    using WillRenderCanvases = Delegate<void()>;
    /// Called in each frame, as the last chance to change what canvases show.
    static WillRenderCanvases willRenderCanvases;
    static void ForceUpdateCanvases() { SendWillRenderCanvases(); }
    static void SendWillRenderCanvases(); ///< the engine calls it by name
    static Ref<Material> GetDefaultCanvasMaterial();
    static Ref<Material> GetDefaultCanvasTextMaterial();

    RenderMode renderMode() const;
    bool isRootCanvas() const;
    /// The canvas whose sorting fields apply: this one, or an outer one that it is nested in.
    Ref<Canvas> sortingRoot() const;
    Ref<Camera> worldCamera() const;
    /// The camera's sort key for canvases of equal sorting layer and order. Larger is nearer.
    float GetNearness(const Ref<Camera>& camera) const;
    float scaleFactor() const; ///< pixels per layout unit
    void SetScaleFactor(float factor);
    float referencePixelsPerUnit() const; ///< a sprite with this many pixels per unit takes one layout unit per pixel
    void SetReferencePixelsPerUnit(float pixels);
    bool pixelPerfect() const;
    int32_t renderOrder() const;
    int32_t sortingOrder() const;
    int32_t cachedSortingLayerValue() const;
};

} // namespace UlmarEngine
