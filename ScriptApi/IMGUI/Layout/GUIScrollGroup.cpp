/*
 * Lays out a scroll view in two sizes: the outer rectangle that the parent hands out, and a client
 * size that may exceed it. The passes must run as CalcWidth, SetHorizontal, CalcHeight,
 * SetVertical, since later ones read the contents' sizes and needsHorizontalScrollbar from earlier
 * ones. On an axis that scrolls, the parent sees only a limited request, while the contents' own
 * size stays in the calc fields.
 */
#include "ScriptApi/IMGUI/Layout/GUIScrollGroup.h"

namespace UlmarEngine {

static constexpr float kSmallestView = 32; // pixels

/// Limits what a scrolling axis requests from the parent. Sizes that options give have precedence; 0 means no option.
static void LimitRequest(float& min, float& max, int32_t& stretch, float givenMin, float givenMax) {
    // Without an option, contents 500 wide request 32, and contents 20 wide request 20.
    min = givenMin != 0 ? givenMin : Mathf::Min(min, kSmallestView);
    if (givenMax == 0) return;
    max = givenMax;
    stretch = 0;
}

float GUIScrollGroup::GetVerticalBarWidth() const {
    return verticalScrollbar->fixedWidth() + float(verticalScrollbar->margin()->left());
}

float GUIScrollGroup::GetHorizontalBarHeight() const {
    return horizontalScrollbar->fixedHeight() + float(horizontalScrollbar->margin()->top());
}

void GUIScrollGroup::CalcWidth() {
    const float givenMin = minWidth, givenMax = maxWidth;
    // Clears the options' sizes so that they don't count as the contents' size; LimitRequest
    // brings them back.
    if (allowHorizontalScroll) minWidth = maxWidth = 0;
    GUILayoutGroup::CalcWidth();
    calcMinWidth = minWidth;
    calcMaxWidth = maxWidth;
    if (allowHorizontalScroll) LimitRequest(minWidth, maxWidth, stretchWidth, givenMin, givenMax);
}

void GUIScrollGroup::SetHorizontal(float x, float width) {
    const float available = needsVerticalScrollbar ? width - GetVerticalBarWidth() : width;
    // With a width of 200 and a vertical bar of 16, contents of 190 exceed the 184 left and are
    // laid out at 190.
    needsHorizontalScrollbar = allowHorizontalScroll && available < calcMinWidth;
    if (allowHorizontalScroll) {
        minWidth = calcMinWidth;
        maxWidth = calcMaxWidth;
    }
    clientWidth = needsHorizontalScrollbar ? calcMinWidth : available;
    GUILayoutGroup::SetHorizontal(x, clientWidth);
    rect.width = width;
}

void GUIScrollGroup::CalcHeight() {
    const float givenMin = minHeight, givenMax = maxHeight;
    if (allowVerticalScroll) minHeight = maxHeight = 0;
    GUILayoutGroup::CalcHeight();
    // Taken before the bar is added, because SetVertical compares it with a height from which the
    // bar is already subtracted.
    calcMinHeight = minHeight;
    calcMaxHeight = maxHeight;
    if (needsHorizontalScrollbar) {
        minHeight += GetHorizontalBarHeight();
        maxHeight += GetHorizontalBarHeight();
    }
    if (allowVerticalScroll) LimitRequest(minHeight, maxHeight, stretchHeight, givenMin, givenMax);
}

void GUIScrollGroup::SetVertical(float y, float height) {
    const float available = needsHorizontalScrollbar ? height - GetHorizontalBarHeight() : height;
    const bool isTooTall = allowVerticalScroll && available < calcMinHeight;

    // The bar that is needed now takes width from the contents, and wrapped text grows taller for it.
    if (isTooTall && !needsHorizontalScrollbar && !needsVerticalScrollbar) {
        const float outerWidth = rect.width;
        // Never goes below calcMinWidth, or this second pass would ask for a horizontal bar as
        // well.
        SetHorizontal(rect.x, Mathf::Max(outerWidth - GetVerticalBarWidth(), calcMinWidth));
        CalcHeight();
        rect.width = outerWidth;
    }
    if (allowVerticalScroll && !isTooTall) {
        minHeight = calcMinHeight;
        maxHeight = calcMaxHeight;
    }
    clientHeight = isTooTall ? calcMinHeight : available;
    GUILayoutGroup::SetVertical(y, clientHeight);
    rect.height = height;
}

} // namespace UlmarEngine
