// A widget's size and place.
#include "ScriptApi/Physics/BoxCollider.h"
#include "ScriptApi/Physics/BoxCollider2D.h"
#include "Toolkit/Core/UIWidget.h"
#include "Toolkit/Utilities/BrixMath.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

constexpr float kLeastSqrAnchorMove = 0.001f;

Vector2 UIWidget::pivotOffset() const { return BrixMath::GetPivotOffset(mPivot); }

Vector4 UIWidget::LocalEdges() const {
    const Vector2 size{float(mWidth), float(mHeight)};
    const Vector2 toPivot = Vector2::Scale(pivotOffset(), size);
    return {-toPivot.x, -toPivot.y, size.x - toPivot.x, size.y - toPivot.y};
}

Corners UIWidget::localCorners() { return CornersOf(LocalEdges()); }
Corners UIWidget::worldCorners() { return ToWorld(CornersOf(LocalEdges()), cachedTransform()); }

Sides UIWidget::GetSides(const Ref<Transform>& relativeTo) {
    return ToLocal(ToWorld(SidesOf(LocalEdges()), cachedTransform()), relativeTo);
}

Vector2 UIWidget::localSize() {
    const Corners corners = localCorners();
    return corners[2] - corners[0];
}

Vector3 UIWidget::localCenter() {
    const Corners corners = localCorners();
    return Vector3::Lerp(corners[0], corners[2], 0.5f);
}

Vector3 UIWidget::worldCenter() { return cachedTransform()->TransformPoint(localCenter()); }

Vector4 UIWidget::drawingDimensions() {
    const auto [left, bottom, right, top] = LocalEdges();
    return {Mathf::Lerp(left, right, mDrawRegion.x), Mathf::Lerp(bottom, top, mDrawRegion.y),
            Mathf::Lerp(left, right, mDrawRegion.z), Mathf::Lerp(bottom, top, mDrawRegion.w)};
}

Bounds UIWidget::CalculateBounds(const Ref<Transform>& relativeParent) {
    const Corners corners = relativeParent ? ToLocal(worldCorners(), relativeParent) : localCorners();
    Bounds bounds(corners[0], Vector3::zero());
    for (const Vector3& corner : corners) bounds.Encapsulate(corner);
    return bounds;
}

bool UIWidget::hasBoxCollider() const { return collider().As<BoxCollider>() || GetComponent<BoxCollider2D>(); }

void UIWidget::ResizeCollider() { BrixTools::UpdateWidgetCollider(cachedGameObject()); }

void UIWidget::MarkAsResized() {
    if (autoResizeBoxCollider) ResizeCollider();
    MarkAsChanged();
}

void UIWidget::SetDrawRegion(const Vector4& region) {
    if (mDrawRegion == region) return;
    mDrawRegion = region;
    MarkAsResized();
}

// Size

void UIWidget::ApplyAspectRatio(int& w, int& h) const {
    if (aspectRatio == 0) return;
    if (keepAspectRatio == AspectRatioSource::BasedOnHeight) w = Mathf::RoundToInt(float(h) * aspectRatio);
    if (keepAspectRatio == AspectRatioSource::BasedOnWidth) h = Mathf::RoundToInt(float(w) / aspectRatio);
}

void UIWidget::SetDimensions(int w, int h) {
    if (mWidth == w && mHeight == h) return;
    mWidth = w;
    mHeight = h;
    if (keepAspectRatio == AspectRatioSource::Free) aspectRatio = float(w) / float(h);
    ApplyAspectRatio(mWidth, mHeight);
    mMoved = true;
    MarkAsResized();
    AnnounceNewSize();
}

/// How far the low and the high edge of an anchored axis move for it to grow. With one anchor the free edge moves;
/// with two, the edge opposite the pivot, or both by the same whole amount.
static std::pair<float, float> ShareGrowth(float growth, bool lowIsAnchored, bool highIsAnchored, float pivot) {
    const bool areBothAnchored = lowIsAnchored && highIsAnchored;
    if (areBothAnchored ? pivot == 0 : lowIsAnchored) return {0.0f, growth};
    if (!areBothAnchored || pivot == 1) return {-growth, 0.0f};
    const float half = Mathf::Floor(growth / 2);
    return {-half, half};
}

void UIWidget::SetWidth(int width) {
    width = std::max(width, minWidth());
    if (width == mWidth || keepAspectRatio == AspectRatioSource::BasedOnHeight) return;
    if (!isAnchoredHorizontally()) return SetDimensions(width, mHeight);
    CatchUpWithTargets();
    const auto [left, right] =
        ShareGrowth(float(width) - float(mWidth), bool(leftAnchor.target), bool(rightAnchor.target), pivotOffset().x);
    if (left != right) BrixMath::AdjustWidget(this, left, 0, right, 0);
}

void UIWidget::SetHeight(int height) {
    height = std::max(height, minHeight());
    if (height == mHeight || keepAspectRatio == AspectRatioSource::BasedOnWidth) return;
    if (!isAnchoredVertically()) return SetDimensions(mWidth, height);
    CatchUpWithTargets();
    const auto [bottom, top] =
        ShareGrowth(float(height) - float(mHeight), bool(bottomAnchor.target), bool(topAnchor.target), pivotOffset().y);
    if (bottom != top) BrixMath::AdjustWidget(this, 0, bottom, 0, top);
}

void UIWidget::SetRect(float x, float y, float width, float height) {
    const Vector2 offset = pivotOffset();
    int w = BrixMath::RoundHalfUp(width), h = BrixMath::RoundHalfUp(height);
    if (offset.x == 0.5f) w = BrixMath::EvenBelow(w); // keeps the edges on whole units
    if (offset.y == 0.5f) h = BrixMath::EvenBelow(h);

    Vector3 position = cachedTransform()->localPosition();
    position.x = Mathf::Floor(Mathf::Lerp(x, x + width, offset.x) + 0.5f);
    position.y = Mathf::Floor(Mathf::Lerp(y, y + height, offset.y) + 0.5f);
    mTrans->SetLocalPosition(position);
    SetDimensions(std::max(w, minWidth()), std::max(h, minHeight()));
    MoveAnchorsTo(x, y, x + width, y + height);
}

// Pivot

void UIWidget::SetRawPivot(Pivot pivot) {
    if (mPivot == pivot) return;
    mPivot = pivot;
    MarkAsResized();
}

void UIWidget::SetPivot(Pivot pivot) {
    if (mPivot == pivot) return;
    const Vector3 before = localCorners()[0];
    mPivot = pivot;
    const Vector3 after = localCorners()[0];

    const Ref<Transform>& own = cachedTransform();
    const Vector3 position = own->localPosition();
    const Vector3 moved = position + own->localRotation() * Vector3::Scale(own->localScale(), before - after);
    own->SetLocalPosition({Mathf::Round(moved.x), Mathf::Round(moved.y), position.z});
    MarkAsResized(); // quads and collider are placed relative to the transform
}

// Anchors and pixels

void UIWidget::OnAnchor() {
    const Vector3 position = cachedTransform()->localPosition();
    const Vector4 own = LocalEdges();
    const auto [edges, isBehindCamera] =
        FindAnchoredEdges({position.x + own.x, position.y + own.y, position.x + own.z, position.y + own.w});
    mIsInFront = !(hideIfOffScreen && isBehindCamera);

    const auto [left, bottom, right, top] = edges;
    const Vector2 offset = pivotOffset();
    const Vector3 newPosition{Mathf::Round(Mathf::Lerp(left, right, offset.x)),
                              Mathf::Round(Mathf::Lerp(bottom, top, offset.y)), position.z};
    int w = BrixMath::RoundHalfUp(right - left), h = BrixMath::RoundHalfUp(top - bottom);
    ApplyAspectRatio(w, h);
    w = std::max(w, minWidth());
    h = std::max(h, minHeight());

    if ((newPosition - position).sqrMagnitude() > kLeastSqrAnchorMove) {
        mTrans->SetLocalPosition(newPosition);
        mChanged = true;
    }
    if (w != mWidth || h != mHeight) {
        mWidth = w;
        mHeight = h;
        mChanged = true;
        if (autoResizeBoxCollider) ResizeCollider();
    }
}

void UIWidget::MakePixelPerfect() {
    const Ref<Transform>& own = cachedTransform();
    own->SetLocalPosition(BrixTools::Round(own->localPosition()));
    const Vector3 scale = own->localScale();
    own->SetLocalScale({Mathf::Sign(scale.x), Mathf::Sign(scale.y), 1});
}

void UIWidget::UpgradeFrom265() {
    const Vector3 scale = cachedTransform()->localScale();
    mWidth = Mathf::RoundToInt(Mathf::Abs(scale.x));
    mHeight = Mathf::RoundToInt(Mathf::Abs(scale.y));
    BrixTools::UpdateWidgetCollider(cachedGameObject(), true);
}

} // namespace UlmarEngine::Brix
