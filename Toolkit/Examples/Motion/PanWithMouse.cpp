/*
 * Eases the object's local rotation towards a lean taken from the pointer's place on the screen.
 * Start has to run first, since Update builds each result from the rotation stored there rather
 * than from the present one.
 */
#include "Toolkit/Examples/Motion/PanWithMouse.h"
#include "ScriptApi/Graphics/Screen.h"
#include "ScriptApi/Object/Transform.h"
#include "Toolkit/Events/UICamera.h"
#include "Toolkit/Utilities/RealTime.h"

namespace UlmarEngine::Brix {

void PanWithMouse::Describe(Description<PanWithMouse>& type) {
    type.Class<ScriptBehaviour>("PanWithMouse");
    type.Field("degrees", &PanWithMouse::degrees);
    type.Field("range", &PanWithMouse::range);
    type.Method("Start", &PanWithMouse::Start);
    type.Method("Update", &PanWithMouse::Update);
}

void PanWithMouse::Start() {
    mTrans = transform();
    mStart = mTrans->localRotation();
}

void PanWithMouse::Update() {
    constexpr float kLeastRange = 0.1f, kSpeed = 5;
    // The lower limit keeps lean from dividing by zero.
    range = Mathf::Max(range, kLeastRange);
    // With a width of 1000 and a range of 0.5, pixel 625 gives 125 / 500 / 0.5 = 0.5.
    const auto lean = [this](float pixel, int screenSize) {
        const float half = float(screenSize) * 0.5f;
        return Mathf::Clamp((pixel - half) / half / range, -1, 1);
    };
    const Vector2 pointer = UICamera::lastEventPosition();
    mRot = Vector2::Lerp(mRot, {lean(pointer.x, Screen::width()), lean(pointer.y, Screen::height())},
                         RealTime::deltaTime() * kSpeed);
    mTrans->SetLocalRotation(mStart * Quaternion::Euler(-mRot.y * degrees.y, mRot.x * degrees.x, 0));
}

} // namespace UlmarEngine::Brix
