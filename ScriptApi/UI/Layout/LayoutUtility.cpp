/*
 * Reads one layout size of a rectangle from the layout elements attached to it. The getters choose
 * the width or height member for the axis and pass it to GetLayoutProperty, which compares the
 * answers by priority and then by value.
 */
#include "ScriptApi/UI/Layout/LayoutUtility.h"
#include "ScriptApi/UI/Utilities/PooledComponents.h"

namespace UlmarEngine::UI {

float LayoutUtility::GetMinSize(const Ref<RectTransform>& rect, int axis) {
    return GetLayoutProperty(rect, axis == 0 ? &ILayoutElement::minWidth : &ILayoutElement::minHeight, 0);
}
float LayoutUtility::GetPreferredSize(const Ref<RectTransform>& rect, int axis) {
    const LayoutProperty preferred = axis == 0 ? &ILayoutElement::preferredWidth : &ILayoutElement::preferredHeight;
    // With a minimum of 100 and a preferred size of 60, the result is 100.
    return Mathf::Max(GetMinSize(rect, axis), GetLayoutProperty(rect, preferred, 0));
}
float LayoutUtility::GetFlexibleSize(const Ref<RectTransform>& rect, int axis) {
    return GetLayoutProperty(rect, axis == 0 ? &ILayoutElement::flexibleWidth : &ILayoutElement::flexibleHeight, 0);
}

float LayoutUtility::GetLayoutProperty(const Ref<RectTransform>& rect, LayoutProperty property, float defaultValue) {
    Ref<ILayoutElement> source;
    return GetLayoutProperty(rect, property, defaultValue, source);
}

float LayoutUtility::GetLayoutProperty(const Ref<RectTransform>& rect, LayoutProperty property, float defaultValue,
                                       Ref<ILayoutElement>& source) {
    source = nullptr;
    // Without a rectangle the result is 0, whatever the default value is.
    if (!rect) return 0;
    const PooledComponents components(*rect, TypeOf<ILayoutElement>());
    StripDisabledBehavioursFromList(*components);

    float result = defaultValue;
    int32_t maxPriority = INT32_MIN;
    for (const Ref<Component>& component : components) {
        const Ref<ILayoutElement> element(component);
        const int32_t priority = element->layoutPriority();
        if (priority < maxPriority) continue;
        const float value = ((*element).*property)();
        // Written as a negation so that NaN is rejected along with negative values. A rejected
        // element doesn't raise maxPriority, so lower priorities still count. Values of 80 and 120
        // at priority 0 give 120; a further 50 at priority 1 gives 50, but -1 there leaves 120.
        if (!(value >= 0) || (priority == maxPriority && value <= result)) continue;
        result = value;
        maxPriority = priority;
        source = element;
    }
    return result;
}

} // namespace UlmarEngine::UI
