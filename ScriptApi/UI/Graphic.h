#pragma once
#include "ScriptApi/EventSystems/UIBehaviour.h"
#include "ScriptApi/Events/UlmarAction.h"
#include "ScriptApi/Graphics/Canvas.h"
#include "ScriptApi/Graphics/CanvasRenderer.h"
#include "ScriptApi/Graphics/Texture2D.h"
#include "ScriptApi/Object/RectTransform.h"
#include "ScriptApi/UI/ICanvasElement.h"
#include "ScriptApi/UI/Utilities/ColorTween.h"
#include "ScriptApi/UI/Utilities/TweenRunner.h"

namespace UlmarEngine::UI {

/// Base class of everything that a canvas shows. A derived class fills a list with quads in OnFillVBO, and marks itself
/// dirty when they change; the next canvas update passes them to the CanvasRenderer on the same game object. The
/// default is a rectangle of one colour.
class Graphic : public EventSystems::UIBehaviour, public ICanvasElement {
public:
    static void Describe(Description<Graphic>& type);

    Color color() const { return m_Color; } ///< colour of the vertices
    void SetColor(const Color& color);
    /// Both fade the canvas renderer's tint, which multiplies the vertex colours and needs no new vertices.
    void CrossFadeColor(const Color& targetColor, float duration, bool ignoreTimeScale, bool useAlpha);
    void CrossFadeAlpha(float alpha, float duration, bool ignoreTimeScale);

    static Ref<Material> defaultGraphicMaterial();
    virtual Ref<Material> defaultMaterial() const { return defaultGraphicMaterial(); }
    virtual Ref<Material> material(); ///< the material that was set, or else the default
    virtual void SetMaterial(const Ref<Material>& material);
    virtual Ref<Material> materialForRendering(); ///< as changed by the IMaterialModifiers on the game object
    virtual Ref<Texture> mainTexture() const { return s_WhiteTexture; }

    const Ref<RectTransform>& rectTransform() const;
    const Ref<CanvasRenderer>& canvasRenderer() const;
    Ref<Canvas> canvas() const; ///< the nearest one above; once outside of any canvas, the last one
    int32_t depth() const { return canvasRenderer()->absoluteDepth(); } ///< drawing order; -1 while it isn't drawn

    // Mark parts for the next canvas update. They do nothing while the graphic is inactive.
    virtual void SetAllDirty();
    virtual void SetLayoutDirty();
    virtual void SetVerticesDirty();
    virtual void SetMaterialDirty();
    using DirtyCallback = Events::UlmarAction<>;
    void RegisterDirtyLayoutCallback(const DirtyCallback& action) { m_OnDirtyLayoutCallback += action; }
    void UnregisterDirtyLayoutCallback(const DirtyCallback& action) { m_OnDirtyLayoutCallback -= action; }
    void RegisterDirtyVerticesCallback(const DirtyCallback& action) { m_OnDirtyVertsCallback += action; }
    void UnregisterDirtyVerticesCallback(const DirtyCallback& action) { m_OnDirtyVertsCallback -= action; }
    void RegisterDirtyMaterialCallback(const DirtyCallback& action) { m_OnDirtyMaterialCallback += action; }
    void UnregisterDirtyMaterialCallback(const DirtyCallback& action) { m_OnDirtyMaterialCallback -= action; }

    // On a pixel-perfect canvas, both snap to whole pixels.
    Rect GetPixelAdjustedRect() const;
    Vector2 PixelAdjustPoint(const Vector2& point) const;
    virtual void SetNativeSize() {}
    /// Returns false if a raycast filter on this game object or a parent rejects the screen point.
    virtual bool Raycast(const Vector2& sp, const Ref<Camera>& eventCamera) const;

    void Rebuild(CanvasUpdate update) override;
    Ref<Transform> transform() const override { return UIBehaviour::transform(); }
    bool IsDestroyed() const override { return UIBehaviour::IsDestroyed(); }

protected:
    Graphic() { m_ColorTweenRunner.Init(this); }

    virtual void UpdateGeometry();
    virtual void UpdateMaterial();
    /// Appends quads in local space. Their corners are bottom left, top left, top right, bottom right.
    virtual void OnFillVBO(List<UIVertex>& vbo);
    /// Returns the canvas that is drawn as a whole with this graphic in it, or null. Masks further up don't clip it.
    Ref<Transform> GetDrawingRoot() const;
    UIVertex MakeVertex() const; ///< UIVertex::simpleVert in the graphic's colour
    static void AddQuad(List<UIVertex>& vbo, UIVertex vertex, const Vector2& posMin, const Vector2& posMax,
                        const Vector2& uvMin, const Vector2& uvMax);

    void OnEnable() override;
    void OnDisable() override;
    void OnRectTransformDimensionsChange() override;
    void OnBeforeTransformParentChanged() override;
    void OnTransformParentChanged() override;
    void OnDidApplyAnimationProperties() override { SetAllDirty(); }
    void OnCanvasHierarchyChanged() override;

    static inline Ref<Material> s_DefaultUI;
    static inline Ref<Texture2D> s_WhiteTexture;
    Ref<Material> m_Material;
    DirtyCallback m_OnDirtyLayoutCallback, m_OnDirtyVertsCallback, m_OnDirtyMaterialCallback;

private:
    void CacheCanvas() const;
    void SendGraphicEnabledDisabled();
    void CrossFade(const Color& targetColor, float duration, bool ignoreTimeScale,
                   CoroutineTween::ColorTween::ColorTweenMode mode);

    Color m_Color = Color::white();
    mutable Ref<RectTransform> m_RectTransform;
    mutable Ref<CanvasRenderer> m_CanvasRender;
    mutable Ref<Canvas> m_Canvas;
    bool m_VertsDirty = false, m_MaterialDirty = false;
    CoroutineTween::TweenRunner<CoroutineTween::ColorTween> m_ColorTweenRunner;
};

} // namespace UlmarEngine::UI
