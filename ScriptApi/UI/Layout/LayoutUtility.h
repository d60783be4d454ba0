#pragma once
#include "ScriptApi/Object/RectTransform.h"
#include "ScriptApi/UI/Layout/LayoutInterfaces.h"

namespace UlmarEngine::UI {

/// Combines the sizes that the enabled layout elements of a rectangle ask for. The element with the highest priority
/// that specifies a value wins, and among equal priorities the largest value. If none does, the size is 0. Axis 0 is
/// the width, 1 the height.
struct LayoutUtility {
    static float GetMinSize(const Ref<RectTransform>& rect, int axis);
    static float GetPreferredSize(const Ref<RectTransform>& rect, int axis); ///< not below the minimum size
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
                                   Ref<ILayoutElement>& source); ///< set to the element whose value was used, or null
};

} // namespace UlmarEngine::UI
