#pragma once
#include "ScriptApi/Graphics/Camera.h"
#include "ScriptApi/Graphics/Material.h"

namespace UlmarEngine {

enum class RenderMode { ScreenSpaceOverlay, ScreenSpaceCamera, WorldSpace };

/// What user interfaces are drawn on. One below another takes most of its settings from the topmost.
class Canvas : public Behaviour {
public:
    static void Describe(Description<Canvas>& type);

    using WillRenderCanvases = Delegate<void()>;
    static WillRenderCanvases willRenderCanvases; ///< each frame: the last chance to change what canvases show
    static void ForceUpdateCanvases() { SendWillRenderCanvases(); }
    static void SendWillRenderCanvases(); ///< the engine calls it by name
    static Ref<Material> GetDefaultCanvasMaterial();
    static Ref<Material> GetDefaultCanvasTextMaterial();

    RenderMode renderMode() const;
    bool isRootCanvas() const;
    Ref<Canvas> sortingRoot() const; ///< whose sorting fields count: itself, or the topmost one that it is nested in
    Ref<Camera> worldCamera() const;
    /// By which the camera ordered it among others of its sorting layer and order. Larger is nearer.
    float GetNearness(const Ref<Camera>& camera) const;
    float scaleFactor() const; ///< pixels per unit of the layout
    void SetScaleFactor(float factor);
    float referencePixelsPerUnit() const; ///< for sprites
    void SetReferencePixelsPerUnit(float pixels);
    bool pixelPerfect() const;
    int32_t renderOrder() const;
    int32_t sortingOrder() const;
    int32_t cachedSortingLayerValue() const;
};

} // namespace UlmarEngine
