/*
 * Turns a gate by the clock: the time within the period says which way it should move, and each
 * frame brings it a little nearer.
 */
#include "Samples/Scripts/Island/FieldGate.h"
#include "ScriptApi/Object/Transform.h"
#include "ScriptApi/Services/Time.h"

using namespace UlmarEngine;

void FieldGate::Describe(Description<FieldGate>& type) {
    type.Class<ScriptBehaviour>("FieldGate");
    type.Field("period", &FieldGate::period);
    type.Method("Update", &FieldGate::Update);
}

void FieldGate::Update() {
    constexpr float kOpenDegrees = -100, kSwingSeconds = 2;
    elapsed += Time::deltaTime();
    const bool shouldBeOpen = Mathf::Repeat(elapsed, period) < period / 2;
    // A full swing takes two seconds, so a frame of 0.02 seconds changes the opening by 0.01, or
    // one degree.
    opening = Mathf::Clamp01(opening + (shouldBeOpen ? 1 : -1) * Time::deltaTime() / kSwingSeconds);
    transform()->SetLocalRotation(Quaternion::Euler(0, kOpenDegrees * opening, 0));
}
