/*
 * Rolls a wheel by the distance covered since the last frame, measured from the position that
 * Start or the previous LateUpdate stored.
 */
#include "Samples/Scripts/Yards/Roller.h"
#include <numbers>

using namespace UlmarEngine;

void Roller::Describe(Description<Roller>& type) {
    type.Class<ScriptBehaviour>("Roller");
    type.Field("radius", &Roller::radius);
    type.Method("Start", &Roller::Start);
    type.Method("LateUpdate", &Roller::LateUpdate);
}

void Roller::Start() { lastPosition = transform()->position(); }

void Roller::LateUpdate() {
    // The dot product ignores sideways movement and turns negative in reverse.
    const float rolled = Vector3::Dot(transform()->position() - lastPosition, transform()->parent()->forward());
    const float circumference = 2 * std::numbers::pi_v<float> * radius;
    // At radius 0.5 the circumference is about 3.14, so 1.57 units turn the wheel by 180 degrees.
    transform()->Rotate(Vector3::up(), 360 * rolled / circumference);
    lastPosition = transform()->position();
}
