/*
 * Draws a texture as one quad by supplying vertices and a main texture to the graphic base
 * classes. The setters store a value and mark as dirty only what depends on it, and OnFillVBO
 * later builds the quad from the stored state. GetPixelSize gives both SetNativeSize and OnFillVBO
 * the size of the shown part in pixels.
 */
#include "ScriptApi/UI/RawImage.h"
#include "ScriptApi/UI/Utilities/SetPropertyUtility.h"

namespace UlmarEngine::UI {

void RawImage::Describe(Description<RawImage>& type) {
    type.Class<MaskableGraphic>("UlmarEngine.UI.RawImage", AddComponentMenu{"UI/Raw Image"});
    // Data stored under the former name m_Tex still loads into this field.
    type.Field("m_Texture", &RawImage::m_Texture, SerializeField(), FormerlySerializedAsAttribute{"m_Tex"});
    type.Field("m_UVRect", &RawImage::m_UVRect, SerializeField());
    type.Property("texture", &RawImage::texture, &RawImage::SetTexture);
    type.Property("uvRect", &RawImage::uvRect, &RawImage::SetUVRect);
}

void RawImage::SetTexture(const Ref<Texture>& texture) {
    if (!SetPropertyUtility::SetClass(m_Texture, texture)) return;
    SetVerticesDirty();
    SetMaterialDirty();
}
void RawImage::SetUVRect(const Rect& uvRect) {
    if (SetPropertyUtility::SetStruct(m_UVRect, uvRect)) SetVerticesDirty();
}

// A 256 pixel wide texture with a UV width of 0.25 gives 64.
Vector2 RawImage::GetPixelSize(const Texture& texture) const {
    return {Mathf::Round(float(texture.width()) * m_UVRect.width),
            Mathf::Round(float(texture.height()) * m_UVRect.height)};
}

void RawImage::SetNativeSize() {
    const Ref<Texture> shown = mainTexture();
    if (!shown) return;
    // With both anchors at one point, the size delta is the size itself and no longer an offset
    // from the parent's size.
    rectTransform()->SetAnchorMax(rectTransform()->anchorMin());
    rectTransform()->SetSizeDelta(GetPixelSize(*shown));
}

/// Returns the part of the rectangle that this number of pixels covers: odd numbers are padded to even ones.
static float GetCoveredFraction(float pixels) {
    // 5 pixels are padded to 6, which gives 5/6. 0 stays 0, and the test below then returns 1
    // instead of dividing by zero.
    const float padded = pixels + float(Mathf::RoundToInt(pixels) % 2);
    return padded != 0 && std::isfinite(padded) ? pixels / padded : 1;
}

void RawImage::OnFillVBO(List<UIVertex>& vbo) {
    const Ref<Texture> shown = mainTexture();
    if (!shown) return;
    const Vector2 pixels = GetPixelSize(*shown);
    const Vector2 covered{GetCoveredFraction(pixels.x), GetCoveredFraction(pixels.y)};
    const Vector2 pivot = rectTransform()->pivot(), size = rectTransform()->rect().size();
    vbo.Clear();
    // Corners are relative to the pivot: with pivot 0.5, size 100 and 5 pixels, the quad runs from
    // -50 to about 33.3.
    AddQuad(vbo, MakeVertex(), Vector2::Scale(-pivot, size), Vector2::Scale(covered - pivot, size), m_UVRect.position(),
            m_UVRect.position() + m_UVRect.size());
}

} // namespace UlmarEngine::UI
