/*
 * Computes position, tilt and sprite afresh from the time, so no state builds up and gulls with
 * different head starts stay apart.
 */
#include "Samples/Scripts/Harbour/Gull.h"
#include "ScriptApi/Object/Transform.h"
#include "ScriptApi/Services/Time.h"

using namespace UlmarEngine;

void Gull::Describe(Description<Gull>& type) {
    type.Class<ScriptBehaviour>("Gull");
    type.Field("wingBeat", &Gull::wingBeat);
    type.Field("radius", &Gull::radius);
    type.Field("headStart", &Gull::headStart);
    type.Method("Update", &Gull::Update);
}

void Gull::Update() {
    constexpr float kRadiansPerSecond = 0.3f, kSpritesPerSecond = 6;
    const float time = Time::time() + headStart, angle = time * kRadiansPerSecond;
    // Height uses twice the angle, so the gull rises and sinks twice a round.
    transform()->SetLocalPosition(Vector3(Mathf::Cos(angle), 0.2f * Mathf::Sin(2 * angle), Mathf::Sin(angle)) * radius);
    transform()->SetLocalRotation(Quaternion::Euler(0, 0, 20 * Mathf::Cos(angle)));
    // The count is a divisor, so wingBeat needs at least one sprite.
    GetComponent<SpriteRenderer>()->SetSprite(wingBeat[Mathf::FloorToInt(time * kSpritesPerSecond) % wingBeat.Count()]);
}
