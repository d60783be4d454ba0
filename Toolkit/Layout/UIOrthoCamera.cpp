#include "Toolkit/Layout/UIOrthoCamera.h"
#include "ScriptApi/Graphics/Camera.h"
#include "ScriptApi/Graphics/Screen.h"
#include "ScriptApi/Object/Attributes.h"
#include "ScriptApi/Object/Transform.h"

namespace UlmarEngine::Brix {

void UIOrthoCamera::Describe(Description<UIOrthoCamera>& type) {
    type.Class<ScriptBehaviour>("UIOrthoCamera", ExecuteInEditMode(), RequireComponent{&TypeOf<Camera>()},
                                AddComponentMenu{"Brix/UI/Orthographic Camera"});
    type.Method("Start", &UIOrthoCamera::Start);
    type.Method("Update", &UIOrthoCamera::Update);
}

void UIOrthoCamera::Start() {
    mCam = camera();
    mTrans = transform();
    mCam->SetOrthographic(true);
}

void UIOrthoCamera::Update() {
    const float size = mCam->rect().height * float(Screen::height()) * 0.5f * mTrans->lossyScale().y;
    if (!Mathf::Approximately(mCam->orthographicSize(), size)) mCam->SetOrthographicSize(size);
}

} // namespace UlmarEngine::Brix
