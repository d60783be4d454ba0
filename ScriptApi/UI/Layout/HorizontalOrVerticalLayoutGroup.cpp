/*
 * Measures children and shares out the space among them, with one algorithm for rows and columns.
 * The pair of axis and isVertical decides whether children follow one another on that axis or lie
 * side by side across it. CalcAlongAxis stores the totals that StackChildren later reads back, so
 * it must run first for the same axis. Both take child sizes from GetChildSizes, which keeps
 * measuring and placing consistent.
 */
#include "ScriptApi/UI/Layout/HorizontalLayoutGroup.h"
#include "ScriptApi/UI/Layout/LayoutUtility.h"
#include "ScriptApi/UI/Layout/VerticalLayoutGroup.h"

namespace UlmarEngine::UI {

void HorizontalOrVerticalLayoutGroup::Describe(Description<HorizontalOrVerticalLayoutGroup>& type) {
    using Self = HorizontalOrVerticalLayoutGroup;
    type.Class<LayoutGroup>("UlmarEngine.UI.HorizontalOrVerticalLayoutGroup");
    type.Field("m_Spacing", &Self::m_Spacing, SerializeField());
    type.Field("m_ChildForceExpandWidth", &Self::m_ChildForceExpandWidth, SerializeField());
    type.Field("m_ChildForceExpandHeight", &Self::m_ChildForceExpandHeight, SerializeField());
    type.Property("spacing", &Self::spacing, &Self::SetSpacing);
    type.Property("childForceExpandWidth", &Self::childForceExpandWidth, &Self::SetChildForceExpandWidth);
    type.Property("childForceExpandHeight", &Self::childForceExpandHeight, &Self::SetChildForceExpandHeight);
}

// A row stacks on axis 0 and a column on axis 1; the other two combinations lie across the stack.
static bool IsStackingAxis(int axis, bool isVertical) { return isVertical == (axis == 1); }

auto HorizontalOrVerticalLayoutGroup::GetChildSizes(const Ref<RectTransform>& child, int axis) const -> Sizes {
    const bool forceExpand = axis == 0 ? m_ChildForceExpandWidth : m_ChildForceExpandHeight;
    const float flexible = LayoutUtility::GetFlexibleSize(child, axis);
    return {LayoutUtility::GetMinSize(child, axis), LayoutUtility::GetPreferredSize(child, axis),
            forceExpand ? Mathf::Max(flexible, 1.0f) : flexible};
}

void HorizontalOrVerticalLayoutGroup::CalcAlongAxis(int axis, bool isVertical) {
    const bool stacks = IsStackingAxis(axis, isVertical);
    auto combine = [&](float total, float size) { return stacks ? total + size : Mathf::Max(total, size); };
    Sizes total{};
    for (const Ref<RectTransform>& child : rectChildren()) {
        const Sizes sizes = GetChildSizes(child, axis);
        total = {combine(total.min, sizes.min), combine(total.preferred, sizes.preferred),
                 combine(total.flexible, sizes.flexible)};
    }
    // Three children have 2 gaps. The maximum keeps an empty group from getting -1.
    const int gaps = stacks ? Mathf::Max(rectChildren().Count() - 1, 0) : 0;
    const float room = GetCombinedPadding(axis) + float(gaps) * m_Spacing;
    // Padding and gaps are lengths and go into the first two totals, but flexible is a weight.
    // Minimums of 50 and 80 with padding 20 and spacing 10 give 160 when stacked and 20 + 80 = 100
    // across.
    SetLayoutInputForAxis(room + total.min, room + total.preferred, total.flexible, axis);
}

void HorizontalOrVerticalLayoutGroup::SetChildrenAlongAxis(int axis, bool isVertical) {
    if (IsStackingAxis(axis, isVertical))
        StackChildren(axis);
    else
        AlignChildren(axis);
}

/// Sizes each child by itself on the axis across the stack: flexible ones stretch, others take at most their preferred
/// size.
void HorizontalOrVerticalLayoutGroup::AlignChildren(int axis) {
    const float size = rectTransform()->rect().size()[axis];
    const float innerSize = size - GetCombinedPadding(axis);
    for (const Ref<RectTransform>& child : rectChildren()) {
        const Sizes sizes = GetChildSizes(child, axis);
        // For size 200 and padding 20, the inner size is 180. A child with minimum 50 and
        // preferred 120 gets 120, or 180 if it is flexible.
        const float requiredSpace = Mathf::Clamp(innerSize, sizes.min, sizes.flexible > 0 ? size : sizes.preferred);
        SetChildAlongAxis(child, axis, GetStartOffset(axis, requiredSpace), requiredSpace);
    }
}

void HorizontalOrVerticalLayoutGroup::StackChildren(int axis) {
    const float size = rectTransform()->rect().size()[axis];
    // These totals already contain padding and spacing, so they are compared with the full size,
    // not the inner one.
    const Sizes total{GetTotalMinSize(axis), GetTotalPreferredSize(axis), GetTotalFlexibleSize(axis)};
    const float surplus = Mathf::Max(size - total.preferred, 0.0f);
    // Shows how far the size lies between the totals: 150 between 100 and 200 gives 0.5, and a
    // child of 50 to 100 becomes 75. Equal totals would divide by zero.
    const float minMaxLerp = total.min == total.preferred ? 0 : (size - total.min) / (total.preferred - total.min);
    // A surplus of 100 over weights 1 and 3 gives 25 per weight, thus 25 and 75 extra.
    const float itemFlexibleMultiplier = total.flexible > 0 ? surplus / total.flexible : 0;

    float pos = GetLeadingPadding(axis);
    // Alignment matters just when no child absorbs the surplus. GetStartOffset expects a length
    // without padding, hence the subtraction.
    if (total.flexible == 0 && surplus > 0) pos = GetStartOffset(axis, total.preferred - GetCombinedPadding(axis));
    for (const Ref<RectTransform>& child : rectChildren()) {
        const Sizes sizes = GetChildSizes(child, axis);
        // The interpolation factor exceeds 1 when there is surplus, so this depends on Lerp
        // limiting it; the surplus is added separately.
        const float childSize =
            Mathf::Lerp(sizes.min, sizes.preferred, minMaxLerp) + sizes.flexible * itemFlexibleMultiplier;
        SetChildAlongAxis(child, axis, pos, childSize);
        pos += childSize + m_Spacing;
    }
}

void HorizontalLayoutGroup::Describe(Description<HorizontalLayoutGroup>& type) {
    type.Class<HorizontalOrVerticalLayoutGroup>("UlmarEngine.UI.HorizontalLayoutGroup");
}
void HorizontalLayoutGroup::CalculateLayoutInputHorizontal() {
    LayoutGroup::CalculateLayoutInputHorizontal();
    CalcAlongAxis(0, false);
}

void VerticalLayoutGroup::Describe(Description<VerticalLayoutGroup>& type) {
    type.Class<HorizontalOrVerticalLayoutGroup>("UlmarEngine.UI.VerticalLayoutGroup");
}
void VerticalLayoutGroup::CalculateLayoutInputHorizontal() {
    LayoutGroup::CalculateLayoutInputHorizontal();
    // Passing true makes the width that of the widest child plus padding, not the sum.
    CalcAlongAxis(0, true);
}

} // namespace UlmarEngine::UI
