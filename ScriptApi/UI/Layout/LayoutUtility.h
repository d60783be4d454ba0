#pragma once
#include "ScriptApi/Object/RectTransform.h"
#include "ScriptApi/UI/Layout/LayoutInterfaces.h"

namespace UlmarEngine::UI {

/// The sizes that the enabled layout elements of a rectangle ask for together: the highest priority that gives a value
/// wins, and among equals the largest value. Where none gives one it is 0. Axis 0 is the width, 1 the height.
struct LayoutUtility {
    static float GetMinSize(const Ref<RectTransform>& rect, int axis);
    static float GetPreferredSize(const Ref<RectTransform>& rect, int axis); ///< at least the minimum
    static float GetFlexibleSize(const Ref<RectTransform>& rect, int axis);

    static float GetMinWidth(const Ref<RectTransform>& rect) { return GetMinSize(rect, 0); }
    static float GetPreferredWidth(const Ref<RectTransform>& rect) { return GetPreferredSize(rect, 0); }
    static float GetFlexibleWidth(const Ref<RectTransform>& rect) { return GetFlexibleSize(rect, 0); }
    static float GetMinHeight(const Ref<RectTransform>& rect) { return GetMinSize(rect, 1); }
    static float GetPreferredHeight(const Ref<RectTransform>& rect) { return GetPreferredSize(rect, 1); }
    static float GetFlexibleHeight(const Ref<RectTransform>& rect) { return GetFlexibleSize(rect, 1); }

    using LayoutProperty = float (ILayoutElement::*)() const;
    static float GetLayoutProperty(const Ref<RectTransform>& rect, LayoutProperty property, float defaultValue);
    static float GetLayoutProperty(const Ref<RectTransform>& rect, LayoutProperty property, float defaultValue,
                                   Ref<ILayoutElement>& source); ///< the element that gave it, or null
};

} // namespace UlmarEngine::UI
