/*
 * Registers the layout element with the type system and turns changes of its values into layout
 * rebuilds. The setters write a field and go on to SetDirty only if the value differs. SetDirty
 * hands the rectangle to LayoutRebuilder, and the sizes are read later, when the queued rebuild
 * runs.
 */
#include "ScriptApi/UI/Layout/LayoutElement.h"
#include "ScriptApi/UI/Layout/LayoutRebuilder.h"
#include "ScriptApi/UI/Utilities/SetPropertyUtility.h"

namespace UlmarEngine::UI {

void LayoutElement::Describe(Description<LayoutElement>& type) {
    using Self = LayoutElement;
    // SetDirty and OnDisable cast the transform to RectTransform, so the component requires one.
    type.Class<UIBehaviour>("UlmarEngine.UI.LayoutElement", RequireComponent{&TypeOf<RectTransform>()});
    EventSystems::Implements<ILayoutElement, ILayoutIgnorer>(type);
    type.Field("m_IgnoreLayout", &Self::m_IgnoreLayout, SerializeField());
    type.Field("m_MinWidth", &Self::m_MinWidth, SerializeField());
    type.Field("m_MinHeight", &Self::m_MinHeight, SerializeField());
    type.Field("m_PreferredWidth", &Self::m_PreferredWidth, SerializeField());
    type.Field("m_PreferredHeight", &Self::m_PreferredHeight, SerializeField());
    type.Field("m_FlexibleWidth", &Self::m_FlexibleWidth, SerializeField());
    type.Field("m_FlexibleHeight", &Self::m_FlexibleHeight, SerializeField());
    type.Property("ignoreLayout", &Self::ignoreLayout, &Self::SetIgnoreLayout);
    type.Property("minWidth", &Self::minWidth, &Self::SetMinWidth);
    type.Property("minHeight", &Self::minHeight, &Self::SetMinHeight);
    type.Property("preferredWidth", &Self::preferredWidth, &Self::SetPreferredWidth);
    type.Property("preferredHeight", &Self::preferredHeight, &Self::SetPreferredHeight);
    type.Property("flexibleWidth", &Self::flexibleWidth, &Self::SetFlexibleWidth);
    type.Property("flexibleHeight", &Self::flexibleHeight, &Self::SetFlexibleHeight);
}

void LayoutElement::SetIgnoreLayout(bool ignore) {
    if (SetPropertyUtility::SetStruct(m_IgnoreLayout, ignore)) SetDirty();
}
// Shared by the six size setters, which pass their own field by reference. Setting the value a
// field already holds queues nothing.
void LayoutElement::SetSize(float& current, float value) {
    if (SetPropertyUtility::SetStruct(current, value)) SetDirty();
}

void LayoutElement::SetDirty() {
    // Changes made while inactive aren't lost: OnEnable calls SetDirty, and that rebuild reads the
    // current fields.
    if (IsActive()) LayoutRebuilder::MarkLayoutForRebuild(transform().As<RectTransform>());
}
void LayoutElement::OnDisable() { // not SetDirty, which does nothing for an inactive component
    // The layout has to run again because disabled components no longer count when sizes are read.
    LayoutRebuilder::MarkLayoutForRebuild(transform().As<RectTransform>());
}

} // namespace UlmarEngine::UI
