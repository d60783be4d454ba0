/*
 * Lays a sprite between two points in each LateUpdate: centred on the midpoint, with its x axis
 * along the span and its width equal to the length.
 */
#include "Samples/Scripts/Yards/Tether.h"

using namespace UlmarEngine;

void Tether::Describe(Description<Tether>& type) {
    type.Class<ScriptBehaviour>("Tether");
    type.Field("from", &Tether::from);
    type.Field("to", &Tether::to);
    type.Method("LateUpdate", &Tether::LateUpdate);
}

void Tether::LateUpdate() {
    const Vector3 span = to->position() - from->position();
    const float halfAngle = std::atan2(span.y, span.x) / 2;
    transform()->SetPosition(from->position() + span / 2);
    // A turn about z is the sine and cosine of half its angle: for a span straight up, 90 degrees,
    // both are about 0.707.
    transform()->SetRotation({0, 0, Mathf::Sin(halfAngle), Mathf::Cos(halfAngle)});
    transform()->SetLocalScale({span.magnitude(), transform()->localScale().y, 1});
}
