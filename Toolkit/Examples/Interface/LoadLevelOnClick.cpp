#include "Toolkit/Examples/Interface/LoadLevelOnClick.h"
#include "ScriptApi/Services/Application.h"

namespace UlmarEngine::Brix {

void LoadLevelOnClick::Describe(Description<LoadLevelOnClick>& type) {
    type.Class<ScriptBehaviour>("LoadLevelOnClick");
    type.Field("levelName", &LoadLevelOnClick::levelName);
    type.Method("OnClick", &LoadLevelOnClick::OnClick);
}

void LoadLevelOnClick::OnClick() {
    if (!String::IsNullOrEmpty(levelName)) Application::LoadLevel(levelName);
}

} // namespace UlmarEngine::Brix
