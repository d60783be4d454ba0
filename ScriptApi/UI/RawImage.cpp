#include "ScriptApi/UI/RawImage.h"
#include "ScriptApi/UI/Utilities/SetPropertyUtility.h"

namespace UlmarEngine::UI {

void RawImage::Describe(Description<RawImage>& type) {
    type.Class<MaskableGraphic>("UlmarEngine.UI.RawImage", AddComponentMenu{"UI/Raw Image"});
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

void RawImage::SetNativeSize() {
    const Ref<Texture> shown = mainTexture();
    if (!shown) return;
    rectTransform()->SetAnchorMax(rectTransform()->anchorMin());
    rectTransform()->SetSizeDelta(
        {Mathf::Round(float(shown->width()) * m_UVRect.width), Mathf::Round(float(shown->height()) * m_UVRect.height)});
}

void RawImage::OnFillVBO(List<UIVertex>& vbo) {
    if (!mainTexture()) return;
    const Rect rect = GetPixelAdjustedRect();
    AddQuad(vbo, MakeVertex(), rect.position(), rect.position() + rect.size(), m_UVRect.position(),
            m_UVRect.position() + m_UVRect.size());
}

} // namespace UlmarEngine::UI
