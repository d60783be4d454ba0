#pragma once
#include "ScriptApi/Math/Rect.h"
#include "ScriptApi/Object/Transform.h"

namespace UlmarEngine {

/// The place of an element of the user interface: a rectangle that follows its parent's. The anchors are points of the
/// parent's rectangle, from (0, 0) to (1, 1); the rest is measured from them.
class RectTransform : public Transform {
public:
    static void Describe(Description<RectTransform>& type);
    enum class Edge { Left, Right, Top, Bottom };
    enum class Axis { Horizontal, Vertical }; ///< also an index of a Vector2

    Rect rect() const; ///< in local space
    Vector2 anchorMin() const;
    void SetAnchorMin(const Vector2& anchor);
    Vector2 anchorMax() const;
    void SetAnchorMax(const Vector2& anchor);
    Vector2 anchoredPosition() const; ///< the pivot's position, relative to the anchors
    void SetAnchoredPosition(const Vector2& position);
    Vector2 sizeDelta() const; ///< size in excess of the rectangle between the anchors
    void SetSizeDelta(const Vector2& size);
    Vector2 pivot() const; ///< the centre of rotation and scaling, from (0, 0) to (1, 1)
    void SetPivot(const Vector2& pivot);

    /// Writes the corners to the first four elements, clockwise from the lower left.
    void GetLocalCorners(Array<Vector3>& fourCorners) const;
    void GetWorldCorners(Array<Vector3>& fourCorners) const;
    /// Anchors the rectangle to an edge of its parent, and sets its distance from there and its size on that axis.
    void SetInsetAndSizeFromParentEdge(Edge edge, float inset, float size);
    void SetSizeWithCurrentAnchors(Axis axis, float size); ///< the whole size, whatever the anchors

    /// Called when values that a layout controls were overwritten and must be set again.
    using ReapplyDrivenProperties = Delegate<void(Ref<RectTransform> driven)>;
    static ReapplyDrivenProperties reapplyDrivenProperties;

private:
    static void SendReapplyDrivenProperties(Ref<RectTransform> driven); ///< the engine calls it by name
    Vector2 GetParentSize() const;
};

} // namespace UlmarEngine
