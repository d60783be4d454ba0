/*
 * Changes a graphic's quads after the graphic has filled its list and before the canvas renderer
 * gets it. Setters, enabling and disabling mark the graphic dirty, and its next rebuild calls
 * ModifyVertices() on the effects, which do nothing while inactive. Each works on the list as the
 * one before left it, so their order matters.
 */
#include "ScriptApi/UI/Effects/Outline.h"
#include "ScriptApi/UI/Effects/PositionAsUV1.h"

namespace UlmarEngine::UI {

void BaseVertexEffect::Describe(Description<BaseVertexEffect>& type) {
    type.Class<UIBehaviour>("UlmarEngine.UI.BaseVertexEffect", ExecuteInEditMode());
    type.Implements<IVertexModifier>();
}
// Looked up on first use, and again as long as none is found, so a graphic added later is picked
// up.
const Ref<Graphic>& BaseVertexEffect::graphic() const {
    if (!m_Graphic) m_Graphic = GetComponent<Graphic>();
    return m_Graphic;
}
void BaseVertexEffect::SetGraphicDirty() {
    if (graphic()) graphic()->SetVerticesDirty();
}

void Shadow::Describe(Description<Shadow>& type) {
    type.Class<BaseVertexEffect>("UlmarEngine.UI.Shadow", AddComponentMenu{"UI/Effects/Shadow"});
    type.Field("m_EffectColor", &Shadow::m_EffectColor, SerializeField());
    type.Field("m_EffectDistance", &Shadow::m_EffectDistance, SerializeField());
    type.Field("m_UseGraphicAlpha", &Shadow::m_UseGraphicAlpha, SerializeField());
    type.Property("effectColor", &Shadow::effectColor, &Shadow::SetEffectColor);
    type.Property("effectDistance", &Shadow::effectDistance, &Shadow::SetEffectDistance);
    type.Property("useGraphicAlpha", &Shadow::useGraphicAlpha, &Shadow::SetUseGraphicAlpha);
}
void Shadow::SetEffectColor(const Color& color) {
    m_EffectColor = color;
    SetGraphicDirty();
}
void Shadow::SetEffectDistance(const Vector2& distance) {
    constexpr float kFarthest = 600;
    const Vector2 clamped{Mathf::Clamp(distance.x, -kFarthest, kFarthest),
                          Mathf::Clamp(distance.y, -kFarthest, kFarthest)};
    // Compared after clamping: at 600, a request for 800 changes nothing and causes no rebuild.
    if (clamped == m_EffectDistance) return;
    m_EffectDistance = clamped;
    SetGraphicDirty();
}
void Shadow::SetUseGraphicAlpha(bool use) {
    m_UseGraphicAlpha = use;
    SetGraphicDirty();
}

void Shadow::ApplyShadow(List<UIVertex>& verts, Color32 color, int start, int end, float x, float y) const {
    for (int i = start; i < end; ++i) {
        // Later quads are drawn over earlier ones, so the original goes to the end and its old
        // place becomes the shadow. The reference is taken after Add(), which may move the
        // elements.
        verts.Add(verts[i]);
        UIVertex& shadow = verts[i];
        // Shadow alpha 128 on vertex alpha 128 gives 128 * 128 / 255 = 64.
        const uint8_t alpha = m_UseGraphicAlpha ? uint8_t(color.a * shadow.color.a / 255) : color.a;
        shadow.position += Vector3{x, y, 0};
        shadow.color = {color.r, color.g, color.b, alpha};
    }
}
void Shadow::ModifyVertices(List<UIVertex>& verts) {
    if (IsActive()) ApplyShadow(verts, m_EffectColor, 0, verts.Count(), m_EffectDistance.x, m_EffectDistance.y);
}

void Outline::Describe(Description<Outline>& type) {
    type.Class<Shadow>("UlmarEngine.UI.Outline", AddComponentMenu{"UI/Effects/Outline"});
}
void Outline::ModifyVertices(List<UIVertex>& verts) {
    if (!IsActive()) return;
    const int count = verts.Count();
    const Vector2 distance = effectDistance();
    // Each pass shadows the originals that the previous one put at the end. For one quad the
    // passes start at 0, 4, 8 and 12, which leaves 20 vertices: four shadows and the original on
    // top.
    for (float x : {distance.x, -distance.x})
        for (float y : {distance.y, -distance.y})
            ApplyShadow(verts, effectColor(), verts.Count() - count, verts.Count(), x, y);
}

void PositionAsUV1::Describe(Description<PositionAsUV1>& type) {
    type.Class<BaseVertexEffect>("UlmarEngine.UI.PositionAsUV1", AddComponentMenu{"UI/Effects/Position As UV1"});
}
void PositionAsUV1::ModifyVertices(List<UIVertex>& verts) {
    if (!IsActive()) return;
    for (UIVertex& vertex : verts) vertex.uv1 = vertex.position;
}

} // namespace UlmarEngine::UI
