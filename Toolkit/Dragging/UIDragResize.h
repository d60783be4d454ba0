#pragma once
#include "ScriptApi/Math/Plane.h"
#include "Toolkit/Core/UIWidget.h"

namespace UlmarEngine::Brix {

/// A handle that resizes a widget while it is dragged.
class UIDragResize : public ScriptBehaviour {
public:
    static void Describe(Description<UIDragResize>& type);

    Ref<UIWidget> target;
    UIWidget::Pivot pivot = UIWidget::Pivot::BottomRight; ///< the edge or corner that this handle moves
    int minWidth = 100, minHeight = 100;
    int maxWidth = 100000, maxHeight = 100000;
    bool updateAnchors = false; ///< updates anchored rects below the widget at once

private:
    void OnDragStart();
    void OnDrag();
    void OnDragEnd() { mDragging = false; }

    // The state when the drag began. Each step starts from it, so that rounding errors don't add up.
    Plane mPlane;
    Vector3 mRayPos, mLocalPos;
    int mWidth = 0, mHeight = 0;
    bool mDragging = false;
};

} // namespace UlmarEngine::Brix
