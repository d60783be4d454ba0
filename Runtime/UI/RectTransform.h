#pragma once
#include "Runtime/Math/Vector2.h"
#include "Runtime/Objects/Transform.h"

namespace UI {

/// The transform of a UI element: it places a rectangle inside its parent's. The anchors are two points of the parent's
/// rectangle, as fractions of it; the size delta adds to the distance between them; the anchored position moves the
/// pivot, which is the point of the element's own rectangle that lies at its local position. A parent that is no
/// RectTransform counts as an empty rectangle.
///
/// Every change is applied to the children at once, as far as their rectangles change. Rectangles that have changed are
/// sent kOnRectTransformDimensionsChange, the deepest first.
class RectTransform : public Transform {
    ENGINE_CLASS(RectTransform, Transform, 224)
public:
    RectTransform() { SetSendsChanges(true); }

    const Rectf& GetRect();                                     // in local space, whose origin is the pivot
    const Rectf& GetCachedRect() const { return m_CachedRect; } // as last computed; never sends messages

    // Values that differ only by rounding change nothing, so a layout may set them every frame.
    const Vector2f& GetAnchorMin() const { return m_AnchorMin; }
    void SetAnchorMin(const Vector2f& anchor) { Change(m_AnchorMin, anchor); }
    const Vector2f& GetAnchorMax() const { return m_AnchorMax; }
    void SetAnchorMax(const Vector2f& anchor) { Change(m_AnchorMax, anchor); }
    const Vector2f& GetAnchoredPosition() const { return m_AnchoredPosition; }
    void SetAnchoredPosition(const Vector2f& position) { Change(m_AnchoredPosition, position); }
    const Vector2f& GetSizeDelta() const { return m_SizeDelta; }
    void SetSizeDelta(const Vector2f& size) { Change(m_SizeDelta, size); }
    const Vector2f& GetPivot() const { return m_Pivot; }
    void SetPivot(const Vector2f& pivot) { Change(m_Pivot, pivot); }

    /// A local position that was written from outside moves the anchored position with it.
    void OnTransformChanged(int changes);

    void ResetToDefaults() override;
    void ResetFromContext() override; // takes the size and the pivot of a sprite renderer's sprite
    void AwakeAfterLoad(AwakeMode mode) override;
    void Deactivate(DeactivateMode mode) override;
    void SetGameObjectMessagesMask(unsigned) override {} // can't be turned off: it depends on its own changes

protected:
    RectAndWorldPosition GetRectAndWorldPosition() override { return {GetRect(), GetPosition()}; }
    void RestoreAfterReparent(const RectAndWorldPosition& before) override;
    void TakePlaceOf(Transform& old) override;

private:
    void Change(Vector2f& field, const Vector2f& value);
    Rectf GetParentRect() const;
    Vector2f CalculateAnchorReferencePoint(const Rectf& parent) const;
    Vector2f CalculateSize(const Rectf& parent) const;
    bool UpdateRectTransform(); // returns true if the rectangle changed
    void UpdateAndNotify();
    void SendReapplyDrivenProperties();

    static constexpr Vector2f kCenter{0.5f, 0.5f}, kDefaultSize{100, 100};
    Rectf m_CachedRect;        // all zeros until first computed
    Vector2f m_PlacedPosition; // local position as the last update set it
    Vector2f m_AnchorMin = kCenter, m_AnchorMax = kCenter;
    Vector2f m_AnchoredPosition;
    Vector2f m_SizeDelta = kDefaultSize;
    Vector2f m_Pivot = kCenter;
};

} // namespace UI
