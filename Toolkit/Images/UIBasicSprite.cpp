/*
 * Holds the settings of an image widget and works out how large it may be and where its image
 * lies. Setters compare old and new values and ask for a rebuild only on a difference. Derived
 * classes pass their edges through PaddedEdges, which takes off trimmed margins, and then
 * ApplyDrawRegion, which narrows the rest to the draw region. Borders and margins are in the order
 * left, bottom, right, top, and flipping swaps opposite sides.
 */
#include "Toolkit/Images/UIBasicSprite.h"
#include "ScriptApi/Object/Attributes.h"
#include "Toolkit/Utilities/BrixMath.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

void UIBasicSprite::Describe(Description<UIBasicSprite>& type) {
    type.Class<UIWidget>("UIBasicSprite");
    type.Field("mType", &UIBasicSprite::mType, SerializeField(), HideInInspector());
    type.Field("mFillDirection", &UIBasicSprite::mFillDirection, SerializeField(), HideInInspector());
    type.Field("mFillAmount", &UIBasicSprite::mFillAmount, SerializeField(), HideInInspector());
    type.Field("mInvert", &UIBasicSprite::mInvert, SerializeField(), HideInInspector());
    type.Field("mFlip", &UIBasicSprite::mFlip, SerializeField(), HideInInspector());
    type.Field("centerType", &UIBasicSprite::centerType);
    type.Field("leftType", &UIBasicSprite::leftType);
    type.Field("rightType", &UIBasicSprite::rightType);
    type.Field("bottomType", &UIBasicSprite::bottomType);
    type.Field("topType", &UIBasicSprite::topType);
    type.Property("type", &UIBasicSprite::type, &UIBasicSprite::SetType);
    type.Property("flip", &UIBasicSprite::flip, &UIBasicSprite::SetFlip);
    type.Property("fillDirection", &UIBasicSprite::fillDirection, &UIBasicSprite::SetFillDirection);
    type.Property("fillAmount", &UIBasicSprite::fillAmount, &UIBasicSprite::SetFillAmount);
    type.Property("invert", &UIBasicSprite::invert, &UIBasicSprite::SetInvert);
}

void UIBasicSprite::SetType(Type type) {
    // The exchange stores the new value and returns the old one, so this compares the two after
    // the assignment.
    if (std::exchange(mType, type) != type) MarkAsChanged();
}

void UIBasicSprite::SetFlip(Flip flip) {
    if (std::exchange(mFlip, flip) != flip) MarkAsChanged();
}

void UIBasicSprite::SetFillDirection(FillDirection direction) {
    // Only the geometry depends on the fill settings, so the flag is enough here and in the next
    // two setters.
    if (std::exchange(mFillDirection, direction) != direction) mChanged = true;
}

void UIBasicSprite::SetFillAmount(float amount) {
    // Clamped first, so going from 1.5 to 2 stores 1 both times and causes no rebuild.
    amount = Mathf::Clamp01(amount);
    if (std::exchange(mFillAmount, amount) != amount) mChanged = true;
}

void UIBasicSprite::SetInvert(bool invert) {
    if (std::exchange(mInvert, invert) != invert) mChanged = true;
}

Vector4 UIBasicSprite::Flipped(const Rect& uv) const {
    Vector4 edges{uv.xMin(), uv.yMin(), uv.xMax(), uv.yMax()};
    // Swapping the texture coordinates mirrors the image while the quad stays in place: 0.25 to
    // 0.5 becomes 0.5 to 0.25.
    if (FlipsHorizontally()) std::swap(edges.x, edges.z);
    if (FlipsVertically()) std::swap(edges.y, edges.w);
    return edges;
}

Vector4 UIBasicSprite::drawingUVs() const { return Flipped(mOuterUV); }

Color32 UIBasicSprite::drawingColor() { return GetVertexColor(premultipliedAlpha()); }

// Sizes

bool UIBasicSprite::hasBorder() { return !border().Equals(Vector4::zero()); }

int UIBasicSprite::minWidth() {
    if (!KeepsBorders()) return UIWidget::minWidth();
    const Vector4 b = border() * pixelSize();
    // Any narrower and the left and right borders would overlap. Borders of 5 and 6 at pixel size
    // 1 need 11, which is made 12.
    return std::max(UIWidget::minWidth(), BrixMath::EvenAbove(Mathf::RoundToInt(b.x + b.z)));
}

int UIBasicSprite::minHeight() {
    if (!KeepsBorders()) return UIWidget::minHeight();
    const Vector4 b = border() * pixelSize();
    return std::max(UIWidget::minHeight(), BrixMath::EvenAbove(Mathf::RoundToInt(b.y + b.w)));
}

bool UIBasicSprite::HasNativeSize() {
    // A tiled image fills any size, and a sliced or advanced one with borders is meant to be
    // stretched, so neither has a size of its own.
    return type() != Type::Tiled && mainTexture() && (IsStretched() || !hasBorder());
}

void UIBasicSprite::SetEvenSize(const Vector2& size) {
    SetWidth(BrixMath::EvenAbove(Mathf::RoundToInt(size.x)));
    SetHeight(BrixMath::EvenAbove(Mathf::RoundToInt(size.y)));
}

Vector4 UIBasicSprite::PaddedEdges(const Vector4& edges, Vector4 padding, const Vector2& size) {
    // Tiles cover the whole place, so margins don't apply.
    if (type() == Type::Tiled) return edges;
    if (IsStretched() && size.x > 0 && size.y > 0) {
        // A native size is made even, so an odd image leaves a pixel free, unless it has no other.
        if (size.x - padding.x - padding.z > 1) padding.z += Mathf::Repeat(size.x, 2);
        if (size.y - padding.y - padding.w > 1) padding.w += Mathf::Repeat(size.y, 2);
        // Stretched images scale their margins along. An image 40 wide with margins of 4 and 6,
        // shown from -40 to 40, has scale 2, so the margins become 8 and 12 and the edges -32 and
        // 28. Other types must pass margins in widget units.
        const float scaleX = (edges.z - edges.x) / size.x, scaleY = (edges.w - edges.y) / size.y;
        padding = {padding.x * scaleX, padding.y * scaleY, padding.z * scaleX, padding.w * scaleY};
    }
    // Done last, so that the spare pixel added above changes sides together with the margin.
    if (FlipsHorizontally()) std::swap(padding.x, padding.z);
    if (FlipsVertically()) std::swap(padding.y, padding.w);
    return {edges.x + padding.x, edges.y + padding.y, edges.z - padding.z, edges.w - padding.w};
}

// Each edge slides within a range that is shortened by the borders, so they fit even in an empty
// region. With edges 0 and 100, borders of 10 each and a region from 0 to 0, the result is 0 to
// 20. A region from 0 to 1 changes nothing.
Vector4 UIBasicSprite::ApplyDrawRegion(const Vector4& edges, const Vector4& border) const {
    const auto [left, bottom, right, top] = edges;
    const float borderWidth = border.x + border.z, borderHeight = border.y + border.w;
    return {
        Mathf::Lerp(left, right - borderWidth, mDrawRegion.x), Mathf::Lerp(bottom, top - borderHeight, mDrawRegion.y),
        Mathf::Lerp(left + borderWidth, right, mDrawRegion.z), Mathf::Lerp(bottom + borderHeight, top, mDrawRegion.w)};
}

void UIBasicSprite::FitDrawRegion(const Vector2& size) {
    const float width = float(mWidth), height = float(mHeight);
    // Without a positive size there is no aspect ratio, and the region stays as it was.
    if (size.x <= 0 || size.y <= 0 || width <= 0 || height <= 0) return;
    const float aspect = size.x / size.y;
    if (aspect < width / height) {
        // The image is narrower than the widget, so the bars go left and right. A square image in
        // a 200 by 100 widget gets bars of 0.25 and a region from 0.25 to 0.75, which is 100 wide.
        const float bar = (width - height * aspect) / width * 0.5f;
        SetDrawRegion({bar, 0, 1 - bar, 1});
    } else {
        // The bars go above and below. An equal aspect ratio also ends up here and gives bars of
        // 0.
        const float bar = (height - width / aspect) / height * 0.5f;
        SetDrawRegion({0, bar, 1, 1 - bar});
    }
}

} // namespace UlmarEngine::Brix
