/*
 * Applies the fit during layout passes: a changed setting just marks the layout for rebuilding,
 * and the SetLayout methods do the sizing, one axis each. SetLayoutHorizontal has to run before
 * SetLayoutVertical, because it clears the tracker to which both add.
 */
#include "ScriptApi/UI/Layout/ContentSizeFitter.h"
#include "ScriptApi/UI/Layout/LayoutRebuilder.h"
#include "ScriptApi/UI/Layout/LayoutUtility.h"
#include "ScriptApi/UI/Utilities/SetPropertyUtility.h"

namespace UlmarEngine::UI {

void ContentSizeFitter::Describe(Description<ContentSizeFitter>& type) {
    using Self = ContentSizeFitter;
    type.Class<UIBehaviour>("UlmarEngine.UI.ContentSizeFitter", RequireComponent{&TypeOf<RectTransform>()});
    type.Implements<ILayoutSelfController>();
    type.Field("m_HorizontalFit", &Self::m_HorizontalFit, SerializeField());
    type.Field("m_VerticalFit", &Self::m_VerticalFit, SerializeField());
    type.Property("horizontalFit", &Self::horizontalFit, &Self::SetHorizontalFit);
    type.Property("verticalFit", &Self::verticalFit, &Self::SetVerticalFit);
}

const Ref<RectTransform>& ContentSizeFitter::rectTransform() {
    if (!m_Rect) m_Rect = GetComponent<RectTransform>();
    return m_Rect;
}

void ContentSizeFitter::SetHorizontalFit(FitMode fit) {
    if (SetPropertyUtility::SetStruct(m_HorizontalFit, fit)) SetDirty();
}
void ContentSizeFitter::SetVerticalFit(FitMode fit) {
    if (SetPropertyUtility::SetStruct(m_VerticalFit, fit)) SetDirty();
}

void ContentSizeFitter::SetDirty() {
    // Changes made while inactive are not lost, since OnEnable marks the layout again.
    if (IsActive()) LayoutRebuilder::MarkLayoutForRebuild(rectTransform());
}
void ContentSizeFitter::OnDisable() {
    m_Tracker.Clear();
    // Calls the rebuilder directly, as SetDirty would skip the request if IsActive() is already
    // false.
    LayoutRebuilder::MarkLayoutForRebuild(rectTransform());
}

void ContentSizeFitter::SetLayoutHorizontal() {
    // Clearing in the vertical step as well would drop the claim on SizeDeltaX made here.
    m_Tracker.Clear();
    HandleSelfFittingAlongAxis(0);
}

void ContentSizeFitter::HandleSelfFittingAlongAxis(int axis) {
    const FitMode fitting = axis == 0 ? m_HorizontalFit : m_VerticalFit;
    // Returns before the tracker is touched, so an unconstrained axis stays unclaimed.
    if (fitting == FitMode::Unconstrained) return;
    const Ref<RectTransform>& rect = rectTransform();
    m_Tracker.Add(this, rect,
                  axis == 0 ? DrivenTransformProperties::SizeDeltaX : DrivenTransformProperties::SizeDeltaY);
    const float size = fitting == FitMode::MinSize ? LayoutUtility::GetMinSize(rect, axis)
                                                   : LayoutUtility::GetPreferredSize(rect, axis);
    // The cast relies on RectTransform::Axis numbering horizontal as 0 and vertical as 1.
    rect->SetSizeWithCurrentAnchors(RectTransform::Axis(axis), size);
}

} // namespace UlmarEngine::UI
