#include "Toolkit/Buttons/UIButtonActivate.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

void UIButtonActivate::Describe(Description<UIButtonActivate>& type) {
    type.Class<ScriptBehaviour>("UIButtonActivate");
    type.Field("target", &UIButtonActivate::target);
    type.Field("state", &UIButtonActivate::state);
    type.Method("OnClick", &UIButtonActivate::OnClick);
}

void UIButtonActivate::OnClick() { BrixTools::SetActive(target, state); }

} // namespace UlmarEngine::Brix
