/*
 * Supplies what concrete layout groups share: collecting children, storing the group's own size
 * request, computing offsets and placing a child on one axis. The horizontal calculation must come
 * first in a rebuild, since it fills the child list that both axes use. Subclasses then store
 * their totals for each axis and position the children. Changes to the group queue a new rebuild
 * through LayoutRebuilder.
 */
#include "ScriptApi/UI/Layout/LayoutGroup.h"
#include "ScriptApi/Object/DueDestruction.h"
#include "ScriptApi/UI/Layout/LayoutRebuilder.h"

namespace UlmarEngine::UI {

void LayoutGroup::Describe(Description<LayoutGroup>& type) {
    type.Class<UIBehaviour>("UlmarEngine.UI.LayoutGroup", RequireComponent{&TypeOf<RectTransform>()});
    EventSystems::Implements<ILayoutElement, ILayoutGroup>(type);
    type.Field("m_Padding", &LayoutGroup::m_Padding, SerializeField());
    type.Field("m_ChildAlignment", &LayoutGroup::m_ChildAlignment, SerializeField());
    type.Property("padding", &LayoutGroup::padding, &LayoutGroup::SetPadding);
    type.Property("childAlignment", &LayoutGroup::childAlignment, &LayoutGroup::SetChildAlignment);
    type.Method("OnTransformChildrenChanged", &LayoutGroup::OnTransformChildrenChanged);
}

const Ref<RectOffset>& LayoutGroup::padding() const {
    // SetPadding accepts null, so a missing object is replaced here and callers can use the result
    // without a check.
    if (!m_Padding) m_Padding = New<RectOffset>();
    return m_Padding;
}
float LayoutGroup::GetLeadingPadding(int axis) const { return float(axis == 0 ? padding()->left() : padding()->top()); }
float LayoutGroup::GetCombinedPadding(int axis) const {
    return float(axis == 0 ? padding()->horizontal() : padding()->vertical());
}

const Ref<RectTransform>& LayoutGroup::rectTransform() const {
    if (!m_Rect) m_Rect = GetComponent<RectTransform>();
    return m_Rect;
}

void LayoutGroup::CalculateLayoutInputHorizontal() {
    // Starts from an empty list, so children that were removed, deactivated or set to ignore the
    // layout drop out.
    m_RectChildren.Clear();
    for (const Ref<Transform>& child : *rectTransform()) {
        const auto rect = child.As<RectTransform>();
        // An object due to be destroyed can still be among the children, but must not take up room
        // any more.
        if (!rect || !rect->gameObject()->activeInHierarchy() || IsDueToBeDestroyed(*rect->gameObject())) continue;
        const auto ignorer = rect->GetComponent<ILayoutIgnorer>();
        if (!ignorer || !ignorer->ignoreLayout()) m_RectChildren.Add(rect);
    }
    // Gives up control of all children. SetChildAlongAxis takes it again for those that are still
    // laid out.
    m_Tracker.Clear();
}

void LayoutGroup::SetLayoutInputForAxis(float totalMin, float totalPreferred, float totalFlexible, int axis) {
    m_TotalMinSize[axis] = totalMin;
    m_TotalPreferredSize[axis] = totalPreferred;
    m_TotalFlexibleSize[axis] = totalFlexible;
}

// With a width of 200, padding of 10 on both sides and a required 100, the surplus is 80. Centred
// children start at 10 + 80 * 0.5 = 50. If the children need more than there is, the surplus is
// negative and centred or right-aligned blocks start before the padding.
float LayoutGroup::GetStartOffset(int axis, float requiredSpaceWithoutPadding) const {
    const float surplus =
        rectTransform()->rect().size()[axis] - (requiredSpaceWithoutPadding + GetCombinedPadding(axis));
    const int anchor = int(m_ChildAlignment); // TextAnchor counts row by row, three in each
    // Gives 0, 0.5 or 1. Anchor 5, for example, is column 2 and row 1, so 1 horizontally and 0.5
    // vertically.
    const float alignment = float(axis == 0 ? anchor % 3 : anchor / 3) * 0.5f;
    return GetLeadingPadding(axis) + surplus * alignment;
}

void LayoutGroup::SetChildAlongAxis(const Ref<RectTransform>& rect, int axis, float pos, float size) {
    if (!rect) return;
    m_Tracker.Add(this, rect, kDrivenOfChildren);
    // The position is a distance from the left or top edge, so it grows to the right or downwards.
    rect->SetInsetAndSizeFromParentEdge(axis == 0 ? RectTransform::Edge::Left : RectTransform::Edge::Top, pos, size);
}

void LayoutGroup::SetDirty() {
    if (IsActive()) LayoutRebuilder::MarkLayoutForRebuild(rectTransform());
}
void LayoutGroup::OnDisable() {
    // A disabled group must not keep driving its children. The rebuild is queued directly, because
    // SetDirty skips inactive groups.
    m_Tracker.Clear();
    LayoutRebuilder::MarkLayoutForRebuild(rectTransform());
}

bool LayoutGroup::isRootLayoutGroup() const {
    const Ref<Transform> parent = transform()->parent();
    return !parent || !parent->GetComponent<ILayoutGroup>();
}
void LayoutGroup::OnRectTransformDimensionsChange() {
    if (isRootLayoutGroup()) SetDirty(); // the root group resizes nested groups and lays them out itself
}

} // namespace UlmarEngine::UI
