#pragma once
#include "ScriptApi/Math/Rect.h"

namespace UlmarEngine {

/// What a scroll view keeps from its beginning to its end, and from there to the next event.
class ScrollViewState : public ScriptObject {
public:
    static void Describe(Description<ScrollViewState>& type) {
        type.Class<ScriptObject>("UlmarEngine.ScrollViewState");
    }
    Rect position;    ///< on the screen
    Rect visibleRect; ///< the part of the next that fits
    Rect viewRect;    ///< all that can be scrolled to
    Vector2 scrollPosition;
    bool apply = false; ///< the wheel has moved it, and the caller doesn't know yet
};

} // namespace UlmarEngine
