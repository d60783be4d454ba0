/*
 * Swings a body on a sine around the rotation it had in Start. Each step works the angle out anew
 * from the elapsed time, so errors don't pile up.
 */
#include "Samples/Scripts/Yards/Sway.h"
#include "ScriptApi/Physics/Rigidbody.h"
#include "ScriptApi/Services/Time.h"
#include <numbers>

using namespace UlmarEngine;

void Sway::Describe(Description<Sway>& type) {
    type.Class<ScriptBehaviour>("Sway");
    type.Field("degrees", &Sway::degrees);
    type.Field("period", &Sway::period);
    type.Field("delay", &Sway::delay);
    type.Method("Start", &Sway::Start);
    type.Method("FixedUpdate", &Sway::FixedUpdate);
}

void Sway::Start() { rest = transform()->rotation(); }

void Sway::FixedUpdate() {
    elapsed += Time::deltaTime();
    // The phase stays 0 until the delay is over. With period 10, the first full turn to the side
    // comes 2.5 seconds later.
    const float phase = 2 * std::numbers::pi_v<float> * Mathf::Max(elapsed - delay, 0.f) / period;
    GetComponent<Rigidbody>()->MoveRotation(Quaternion::Euler(0, degrees * Mathf::Sin(phase), 0) * rest);
}
