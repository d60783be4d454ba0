#pragma once
#include "ScriptApi/Math/Rect.h"

namespace UlmarEngine {

/// What a scroll view keeps from its beginning to its end, and from there to the next event.
class ScrollViewState : public ScriptObject {
public:
    static void Describe(Description<ScrollViewState>& type) {
        type.Class<ScriptObject>("UlmarEngine.ScrollViewState");
    }
    Rect position;    ///< where the view is drawn
    Rect visibleRect; ///< the part of viewRect that fits
    Rect viewRect;    ///< the whole scrollable area
    Vector2 scrollPosition;
    bool apply = false; ///< the wheel has changed scrollPosition, which the next BeginScrollView returns
};

} // namespace UlmarEngine
