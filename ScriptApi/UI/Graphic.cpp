/*
 * Turns a graphic's rectangle, colour and material into what its canvas renderer draws, and tells
 * whether a screen point hits it. Changes set a dirty flag and register the graphic with
 * CanvasUpdateRegistry; Rebuild() later fills a pooled list with quads, lets the modifiers on the
 * game object alter them and hands the result over, then does the same for the material. Enabling,
 * reparenting and canvas changes keep the graphic registered under the canvas cached in m_Canvas,
 * which has to be updated before registering.
 */
#include "ScriptApi/UI/Graphic.h"
#include "ScriptApi/Graphics/CanvasGroup.h"
#include "ScriptApi/Object/RectTransformUtility.h"
#include "ScriptApi/UI/CanvasUpdateRegistry.h"
#include "ScriptApi/UI/GraphicInterfaces.h"
#include "ScriptApi/UI/GraphicRegistry.h"
#include "ScriptApi/UI/Layout/LayoutRebuilder.h"
#include "ScriptApi/UI/Utilities/PooledComponents.h"
#include "ScriptApi/UI/Utilities/SetPropertyUtility.h"

namespace UlmarEngine::UI {

using CoroutineTween::ColorTween;

void Graphic::Describe(Description<Graphic>& type) {
    type.Class<UIBehaviour>("UlmarEngine.UI.Graphic", DisallowMultipleComponent(), ExecuteInEditMode(),
                            RequireComponent{&TypeOf<CanvasRenderer>(), &TypeOf<RectTransform>()});
    type.Implements<ICanvasElement>();
    // The first two are filled again on demand: the material in defaultGraphicMaterial(), the
    // texture in the next OnEnable().
    type.ResetStatics([] {
        s_DefaultUI = nullptr;
        s_WhiteTexture = nullptr;
        GraphicRegistry::s_Graphics.Clear();
    });
    type.Field("m_Material", &Graphic::m_Material, SerializeField(), FormerlySerializedAsAttribute{"m_Mat"});
    type.Field("m_Color", &Graphic::m_Color, SerializeField());
    type.Property("color", &Graphic::color, &Graphic::SetColor);
    type.Property("material", &Graphic::material, &Graphic::SetMaterial);
    type.Method("CrossFadeColor", &Graphic::CrossFadeColor);
    type.Method("CrossFadeAlpha", &Graphic::CrossFadeAlpha);
    type.Method("SetAllDirty", &Graphic::SetAllDirty);
    type.Method("SetLayoutDirty", &Graphic::SetLayoutDirty);
    type.Method("SetVerticesDirty", &Graphic::SetVerticesDirty);
    type.Method("SetMaterialDirty", &Graphic::SetMaterialDirty);
    type.Method("SetNativeSize", &Graphic::SetNativeSize);
}

// ---- its surroundings

const Ref<RectTransform>& Graphic::rectTransform() const {
    if (!m_RectTransform.Record()) m_RectTransform = GetComponent<RectTransform>();
    return m_RectTransform;
}
const Ref<CanvasRenderer>& Graphic::canvasRenderer() const {
    if (!m_CanvasRender) m_CanvasRender = GetComponent<CanvasRenderer>();
    return m_CanvasRender;
}
Ref<Canvas> Graphic::canvas() const {
    if (!m_Canvas) CacheCanvas();
    return m_Canvas;
}
void Graphic::CacheCanvas() const {
    const PooledList<Ref<Canvas>> canvases;
    gameObject()->GetComponentsInParent(false, *canvases);
    if (!canvases->empty()) m_Canvas = canvases->front();
}

Ref<Transform> Graphic::GetDrawingRoot() const {
    const Ref<Canvas> on = canvas();
    return on ? on->sortingRoot()->transform() : nullptr;
}

void Graphic::OnEnable() {
    CacheCanvas();
    GraphicRegistry::RegisterGraphicForCanvas(m_Canvas, this);
    if (!s_WhiteTexture) s_WhiteTexture = Texture2D::whiteTexture();
    SetAllDirty();
    SendGraphicEnabledDisabled();
}

void Graphic::OnDisable() {
    GraphicRegistry::UnregisterGraphicForCanvas(canvas(), this);
    // A rebuild that is still pending is dropped and the renderer is emptied, or the last quads
    // would stay on screen.
    CanvasUpdateRegistry::UnRegisterCanvasElementForRebuild(Ref(this));
    if (canvasRenderer()) canvasRenderer()->Clear();
    // Called directly, as SetLayoutDirty() does nothing once the graphic is inactive.
    LayoutRebuilder::MarkLayoutForRebuild(rectTransform());
    SendGraphicEnabledDisabled();
}

// The call doesn't say which of the two happened; a receiver has to look at the graphic's state.
void Graphic::SendGraphicEnabledDisabled() {
    ForEachComponent<IGraphicEnabledDisabled>(*this, [](auto& sibling) { sibling.OnSiblingGraphicEnabledDisabled(); });
}

// Runs while the old parent and canvas still apply, so the old canvas loses the graphic and the
// old layout can close the gap. OnTransformParentChanged() does the other half.
void Graphic::OnBeforeTransformParentChanged() {
    GraphicRegistry::UnregisterGraphicForCanvas(canvas(), this);
    LayoutRebuilder::MarkLayoutForRebuild(rectTransform());
}

void Graphic::OnTransformParentChanged() {
    if (!IsActive()) return;
    CacheCanvas();
    GraphicRegistry::RegisterGraphicForCanvas(m_Canvas, this);
    SetAllDirty();
}

void Graphic::OnCanvasHierarchyChanged() {
    if (!IsActive()) return;
    // CacheCanvas() overwrites m_Canvas, but the graphic has to be unregistered from the old one.
    const Ref<Canvas> before = m_Canvas;
    CacheCanvas();
    if (m_Canvas == before) return;
    GraphicRegistry::UnregisterGraphicForCanvas(before, this);
    GraphicRegistry::RegisterGraphicForCanvas(m_Canvas, this);
}

void Graphic::OnRectTransformDimensionsChange() {
    if (!gameObject()->activeInHierarchy()) return;
    SetVerticesDirty();
    // The layout pass itself resizes graphics, and marking the layout from within it would ask for
    // yet another pass. The quads have to follow the new size either way.
    if (!CanvasUpdateRegistry::IsRebuildingLayout()) SetLayoutDirty();
}

// ---- marking

static void CallIfSet(const Graphic::DirtyCallback& callback) {
    if (callback != nullptr) callback();
}

void Graphic::SetAllDirty() {
    SetLayoutDirty();
    SetVerticesDirty();
    SetMaterialDirty();
}
void Graphic::SetLayoutDirty() {
    if (!IsActive()) return;
    LayoutRebuilder::MarkLayoutForRebuild(rectTransform());
    CallIfSet(m_OnDirtyLayoutCallback);
}
void Graphic::SetVerticesDirty() {
    if (!IsActive()) return;
    // The flag tells Rebuild() which part to redo, since geometry and material changes register
    // the graphic in the same way.
    m_VertsDirty = true;
    CanvasUpdateRegistry::RegisterCanvasElementForGraphicRebuild(Ref(this));
    CallIfSet(m_OnDirtyVertsCallback);
}
void Graphic::SetMaterialDirty() {
    if (!IsActive()) return;
    m_MaterialDirty = true;
    CanvasUpdateRegistry::RegisterCanvasElementForGraphicRebuild(Ref(this));
    CallIfSet(m_OnDirtyMaterialCallback);
}

void Graphic::Rebuild(CanvasUpdate update) {
    if (update != CanvasUpdate::PreRender) return;
    if (m_VertsDirty) UpdateGeometry();
    m_VertsDirty = false;
    if (m_MaterialDirty) UpdateMaterial();
    m_MaterialDirty = false;
}

// ---- geometry

void Graphic::UpdateGeometry() {
    constexpr size_t kUsualVertexCount = 300;
    const PooledList<UIVertex> vbo;
    vbo->reserve(kUsualVertexCount);
    if (rectTransform()) {
        const Rect rect = rectTransform()->rect();
        // A rectangle with a negative size gets no quads, while one of size zero still does. The
        // modifiers and SetVertices() run on the empty list too, which removes the quads drawn
        // before.
        if (rect.width >= 0 && rect.height >= 0) OnFillVBO(*vbo);
    }
    ForEachComponent<IVertexModifier>(*this, [&](auto& modifier) { modifier.ModifyVertices(*vbo); });
    if (!IsDestroyed()) canvasRenderer()->SetVertices(*vbo); // a modifier may have destroyed the graphic
}

void Graphic::OnFillVBO(List<UIVertex>& vbo) {
    const Rect rect = GetPixelAdjustedRect();
    AddQuad(vbo, MakeVertex(), rect.position(), rect.position() + rect.size(), Vector2::zero(), Vector2::one());
}

UIVertex Graphic::MakeVertex() const {
    UIVertex vertex = UIVertex::simpleVert;
    vertex.color = m_Color;
    return vertex;
}

void Graphic::AddQuad(List<UIVertex>& vbo, UIVertex vertex, const Vector2& posMin, const Vector2& posMax,
                      const Vector2& uvMin, const Vector2& uvMax) {
    // The vertex parameter is a copy that serves as the template, so its colour carries over to
    // all four corners. From (0, 0) to (10, 20) they are (0, 0), (0, 20), (10, 20) and (10, 0).
    auto addCorner = [&](float x, float y, float u, float v) {
        vertex.position = {x, y, 0};
        vertex.uv0 = {u, v};
        vbo.Add(vertex);
    };
    addCorner(posMin.x, posMin.y, uvMin.x, uvMin.y);
    addCorner(posMin.x, posMax.y, uvMin.x, uvMax.y);
    addCorner(posMax.x, posMax.y, uvMax.x, uvMax.y);
    addCorner(posMax.x, posMin.y, uvMax.x, uvMin.y);
}

Rect Graphic::GetPixelAdjustedRect() const {
    const Ref<Canvas> on = canvas();
    return on && on->pixelPerfect() ? RectTransformUtility::PixelAdjustRect(rectTransform(), on)
                                    : rectTransform()->rect();
}
Vector2 Graphic::PixelAdjustPoint(const Vector2& point) const {
    const Ref<Canvas> on = canvas();
    return on && on->pixelPerfect() ? RectTransformUtility::PixelAdjustPoint(point, transform(), on) : point;
}

// ---- material and colour

Ref<Material> Graphic::defaultGraphicMaterial() {
    if (!s_DefaultUI) s_DefaultUI = Canvas::GetDefaultCanvasMaterial();
    return s_DefaultUI;
}
Ref<Material> Graphic::material() { return m_Material ? m_Material : defaultMaterial(); }
void Graphic::SetMaterial(const Ref<Material>& material) {
    // Setting null goes back to the default material. An unchanged one causes no rebuild.
    if (SetPropertyUtility::SetClass(m_Material, material)) SetMaterialDirty();
}
Ref<Material> Graphic::materialForRendering() {
    Ref<Material> result = material();
    ForEachComponent<IMaterialModifier>(*this, [&](auto& modifier) { result = modifier.GetModifiedMaterial(result); });
    return result;
}
void Graphic::UpdateMaterial() {
    // Rebuild() clears the flag even so; OnEnable() marks the material again.
    if (!IsActive()) return;
    const Ref<Material> modified = materialForRendering();
    if (!IsDestroyed()) canvasRenderer()->SetMaterial(modified, mainTexture());
}

void Graphic::SetColor(const Color& color) {
    // MakeVertex() stores the colour in the vertices, so new ones are needed, but the material can
    // stay.
    if (SetPropertyUtility::SetColor(m_Color, color)) SetVerticesDirty();
}

void Graphic::CrossFadeColor(const Color& targetColor, float duration, bool ignoreTimeScale, bool useAlpha) {
    CrossFade(targetColor, duration, ignoreTimeScale,
              useAlpha ? ColorTween::ColorTweenMode::All : ColorTween::ColorTweenMode::RGB);
}
void Graphic::CrossFadeAlpha(float alpha, float duration, bool ignoreTimeScale) {
    CrossFade({0, 0, 0, alpha}, duration, ignoreTimeScale, ColorTween::ColorTweenMode::Alpha);
}
void Graphic::CrossFade(const Color& targetColor, float duration, bool ignoreTimeScale,
                        ColorTween::ColorTweenMode mode) {
    const Ref<CanvasRenderer>& renderer = canvasRenderer();
    if (!renderer) return;
    // The tint is already there, and a fade under way has to stop, or it would carry the tint off
    // again.
    if (renderer->GetColor().Equals(targetColor)) return m_ColorTweenRunner.StopTween();
    ColorTween tween;
    // Starting from the current tint lets a fade that interrupts another go on without a jump.
    tween.startColor = renderer->GetColor();
    tween.targetColor = targetColor;
    tween.tweenMode = mode;
    tween.duration = duration;
    tween.ignoreTimeScale = ignoreTimeScale;
    tween.AddOnChangedCallback({&*renderer, &CanvasRenderer::SetColor});
    m_ColorTweenRunner.StartTween(tween);
}

// ---- hits

bool Graphic::Raycast(const Vector2& sp, const Ref<Camera>& eventCamera) const {
    bool ignoreParentGroups = false, ignoreMasks = false;
    const Ref<Transform> drawingRoot = GetDrawingRoot();
    // Walks from this transform to the top of the hierarchy, beyond the canvas too. The first
    // filter that rejects the point ends the walk.
    for (Ref<Transform> t = transform(); t; t = t ? t->parent() : nullptr) { // a filter may destroy the transform
        for (const Ref<Component>& filter : PooledComponents(*t, TypeOf<ICanvasRaycastFilter>())) {
            if (!filter) continue;
            if (const auto group = filter.As<CanvasGroup>()) {
                // Once a group ignores its parents, the groups met after it no longer count. The
                // flag is set below this test, so that group itself is still asked.
                if (ignoreParentGroups) continue;
                ignoreParentGroups = group->ignoreParentGroups();
            }
            if (ignoreMasks && filter.As<IMask>()) continue;
            if (!filter.As<ICanvasRaycastFilter>()->IsRaycastLocationValid(sp, eventCamera)) return false;
        }
        // Set after the filters on the drawing root have run, so a mask on the root still counts
        // and those above it don't. Without a canvas the root is null, and no mask is left out.
        ignoreMasks |= t == drawingRoot;
    }
    return true;
}

} // namespace UlmarEngine::UI
