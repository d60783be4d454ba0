#include "ScriptApi/UI/Image.h"
#include "ScriptApi/Graphics/DataUtility.h"
#include "ScriptApi/Object/RectTransformUtility.h"
#include "ScriptApi/Object/UlmarException.h"
#include "ScriptApi/UI/Utilities/SetPropertyUtility.h"

namespace UlmarEngine::UI {

void Image::Describe(Description<Image>& type) {
    type.Class<MaskableGraphic>("UlmarEngine.UI.Image", AddComponentMenu{"UI/Image"});
    EventSystems::Implements<ISerializationCallbackReceiver, ILayoutElement, ICanvasRaycastFilter>(type);
    type.Field("m_Sprite", &Image::m_Sprite, SerializeField(), FormerlySerializedAsAttribute{"m_Frame"});
    type.Field("m_Type", &Image::m_Type, SerializeField());
    type.Field("m_PreserveAspect", &Image::m_PreserveAspect, SerializeField());
    type.Field("m_FillCenter", &Image::m_FillCenter, SerializeField());
    type.Field("m_FillMethod", &Image::m_FillMethod, SerializeField());
    type.Field("m_FillAmount", &Image::m_FillAmount, SerializeField(), RangeAttribute{{}, 0, 1});
    type.Field("m_FillClockwise", &Image::m_FillClockwise, SerializeField());
    type.Field("m_FillOrigin", &Image::m_FillOrigin, SerializeField());
    type.Property("sprite", &Image::sprite, &Image::SetSprite);
    type.Property("overrideSprite", &Image::overrideSprite, &Image::SetOverrideSprite);
    type.Property("type", &Image::type, &Image::SetType);
    type.Property("preserveAspect", &Image::preserveAspect, &Image::SetPreserveAspect);
    type.Property("fillCenter", &Image::fillCenter, &Image::SetFillCenter);
    type.Property("fillMethod", &Image::fillMethod, &Image::SetFillMethod);
    type.Property("fillAmount", &Image::fillAmount, &Image::SetFillAmount);
    type.Property("fillClockwise", &Image::fillClockwise, &Image::SetFillClockwise);
    type.Property("fillOrigin", &Image::fillOrigin, &Image::SetFillOrigin);
    type.Property("eventAlphaThreshold", &Image::eventAlphaThreshold, &Image::SetEventAlphaThreshold);
}

void Image::OnAfterDeserialize() {
    const bool isLinear = m_FillMethod == FillMethod::Horizontal || m_FillMethod == FillMethod::Vertical;
    if (m_FillOrigin < 0 || m_FillOrigin > (isLinear ? 1 : 3)) m_FillOrigin = 0;
    m_FillAmount = Mathf::Clamp01(m_FillAmount);
}

void Image::SetSprite(const Ref<Sprite>& sprite) {
    if (SetPropertyUtility::SetClass(m_Sprite, sprite)) SetAllDirty();
}
void Image::SetOverrideSprite(const Ref<Sprite>& sprite) {
    if (SetPropertyUtility::SetClass(m_OverrideSprite, sprite)) SetAllDirty();
}
void Image::SetType(Type type) {
    if (SetPropertyUtility::SetStruct(m_Type, type)) SetVerticesDirty();
}
void Image::SetPreserveAspect(bool preserve) {
    if (SetPropertyUtility::SetStruct(m_PreserveAspect, preserve)) SetVerticesDirty();
}
void Image::SetFillCenter(bool fill) {
    if (SetPropertyUtility::SetStruct(m_FillCenter, fill)) SetVerticesDirty();
}
void Image::SetFillMethod(FillMethod method) {
    if (!SetPropertyUtility::SetStruct(m_FillMethod, method)) return;
    SetVerticesDirty();
    m_FillOrigin = 0;
}
void Image::SetFillAmount(float amount) {
    if (SetPropertyUtility::SetStruct(m_FillAmount, Mathf::Clamp01(amount))) SetVerticesDirty();
}
void Image::SetFillClockwise(bool clockwise) {
    if (SetPropertyUtility::SetStruct(m_FillClockwise, clockwise)) SetVerticesDirty();
}
void Image::SetFillOrigin(int32_t origin) {
    if (SetPropertyUtility::SetStruct(m_FillOrigin, origin)) SetVerticesDirty();
}

Ref<Texture> Image::mainTexture() const {
    const Ref<Sprite> shown = overrideSprite();
    return shown ? shown->texture() : s_WhiteTexture;
}

bool Image::hasBorder() const {
    const Ref<Sprite> shown = overrideSprite();
    return shown && shown->border().sqrMagnitude() > 0;
}

float Image::pixelsPerUnit() const {
    constexpr float kDefaultPixelsPerUnit = 100;
    const Ref<Canvas> on = canvas();
    const float ofSprite =
        m_Sprite && m_Sprite->pixelsPerUnit() > 0 ? m_Sprite->pixelsPerUnit() : kDefaultPixelsPerUnit;
    return ofSprite / (on ? on->referencePixelsPerUnit() : kDefaultPixelsPerUnit);
}

void Image::SetNativeSize() {
    const Ref<Sprite> shown = overrideSprite();
    if (!shown) return;
    rectTransform()->SetAnchorMax(rectTransform()->anchorMin());
    rectTransform()->SetSizeDelta(shown->rect().size() / pixelsPerUnit());
    SetAllDirty();
}

Vector2 Image::GetPreferredSize() const {
    const Ref<Sprite> shown = overrideSprite();
    if (!shown) return Vector2::zero();
    const bool stretchesCenter = m_Type == Type::Sliced || m_Type == Type::Tiled;
    return (stretchesCenter ? Sprites::DataUtility::GetMinSize(shown) : shown->rect().size()) / pixelsPerUnit();
}

void Image::OnFillVBO(List<UIVertex>& vbo) {
    if (!overrideSprite()) return MaskableGraphic::OnFillVBO(vbo);
    switch (m_Type) {
    case Type::Simple: return GenerateSimpleSprite(vbo, m_PreserveAspect);
    case Type::Sliced: return GenerateSlicedSprite(vbo);
    case Type::Tiled: return GenerateTiledSprite(vbo);
    case Type::Filled: return GenerateFilledSprite(vbo, m_PreserveAspect);
    }
}

// ---- hits

static float FractionOf(float part, float whole) { return whole != 0 ? part / whole : 0; }

/// Maps a point, measured from the rectangle's lower left corner, to pixels of the sprite.
Vector2 Image::MapCoordinate(Vector2 local, const Rect& rect) const {
    const Ref<Sprite> shown = overrideSprite();
    const Vector2 spriteSize = shown->rect().size(), size = rect.size();
    if (IsStretched()) return {FractionOf(local.x * spriteSize.x, size.x), FractionOf(local.y * spriteSize.y, size.y)};

    const Vector4 border = shown->border();
    const Vector4 adjusted = GetAdjustedBorders(border / pixelsPerUnit(), rect);
    for (int axis : {0, 1}) {
        float& value = local[axis];
        const float centerStart = adjusted[axis], centerEnd = size[axis] - adjusted[axis + 2];
        const float centerPixels = spriteSize[axis] - border[axis] - border[axis + 2];
        if (value <= centerStart)
            value = FractionOf(value * border[axis], centerStart);
        else if (value >= centerEnd)
            value = spriteSize[axis] - FractionOf((size[axis] - value) * border[axis + 2], adjusted[axis + 2]);
        else if (m_Type == Type::Sliced)
            value = border[axis] + centerPixels * Mathf::InverseLerp(centerStart, centerEnd, value);
        else
            value = border[axis] +
                    (centerPixels > 0 ? Mathf::Repeat((value - centerStart) * pixelsPerUnit(), centerPixels) : 0);
    }
    return local;
}

bool Image::IsRaycastLocationValid(const Vector2& screenPoint, const Ref<Camera>& eventCamera) const {
    if (m_EventAlphaThreshold >= 1) return true;
    const Ref<Sprite> shown = overrideSprite();
    if (!shown || !shown->texture()) return true;

    Vector2 local;
    RectTransformUtility::ScreenPointToLocalPointInRectangle(rectTransform(), screenPoint, eventCamera, local);
    const Rect rect = GetSpriteRect(m_PreserveAspect && IsStretched());
    try {
        const Rect area = shown->textureRect();
        const Vector4 padding = Sprites::DataUtility::GetPadding(shown);
        local = MapCoordinate(local - rect.position(), rect) - Vector2{padding.x, padding.y};
        if (local.x < 0 || local.y < 0 || local.x > area.width || local.y > area.height)
            return m_EventAlphaThreshold <= 0; // margins that are clear all over
        const Ref<Texture2D> texture = shown->texture();
        const Color pixel = texture->GetPixelBilinear(FractionOf(area.x + local.x, float(texture->width())),
                                                      FractionOf(area.y + local.y, float(texture->height())));
        return pixel.a >= m_EventAlphaThreshold;
    } catch (const UlmarException& exception) {
        Debug::LogError("An image can't test its pixels against eventAlphaThreshold: " + exception.message +
                            " It accepts every hit.",
                        const_cast<Image*>(this));
        return true;
    }
}

} // namespace UlmarEngine::UI
