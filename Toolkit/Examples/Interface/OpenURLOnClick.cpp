#include "Toolkit/Examples/Interface/OpenURLOnClick.h"
#include "ScriptApi/Services/Application.h"
#include "Toolkit/Events/UICamera.h"
#include "Toolkit/Text/UILabel.h"

namespace UlmarEngine::Brix {

void OpenURLOnClick::Describe(Description<OpenURLOnClick>& type) {
    type.Class<ScriptBehaviour>("OpenURLOnClick");
    type.Method("OnClick", &OpenURLOnClick::OnClick);
}

void OpenURLOnClick::OnClick() {
    const Ref<UILabel> label = GetComponent<UILabel>();
    const String url = label ? label->GetUrlAtPosition(UICamera::lastWorldPosition) : String();
    if (!String::IsNullOrEmpty(url)) Application::OpenURL(url);
}

} // namespace UlmarEngine::Brix
