#pragma once
#include "ScriptApi/UI/MaskableGraphic.h"

namespace UlmarEngine::UI {

/// Shows a texture, or a part of one, as a quad. If the part has an odd number of pixels n on an axis, the quad covers
/// only n / (n + 1) of the rectangle.
class RawImage : public MaskableGraphic {
public:
    static void Describe(Description<RawImage>& type);

    Ref<Texture> texture() const { return m_Texture; }
    void SetTexture(const Ref<Texture>& texture);
    Rect uvRect() const { return m_UVRect; }
    void SetUVRect(const Rect& uvRect);
    Ref<Texture> mainTexture() const override { return m_Texture ? m_Texture : Graphic::mainTexture(); }
    void SetNativeSize() override;

protected:
    void OnFillVBO(List<UIVertex>& vbo) override;

private:
    Vector2 GetPixelSize(const Texture& texture) const;

    Ref<Texture> m_Texture;
    Rect m_UVRect{0, 0, 1, 1};
};

} // namespace UlmarEngine::UI
