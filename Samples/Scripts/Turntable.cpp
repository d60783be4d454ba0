/*
 * Spins its object about the world's upright axis at a steady rate, whatever the frame rate: at 30
 * degrees per second, a frame of 0.02 seconds turns it 0.6 degrees.
 */
#include "Samples/Scripts/Turntable.h"
#include "ScriptApi/Object/Transform.h"
#include "ScriptApi/Services/Time.h"

using namespace UlmarEngine;

void Turntable::Describe(Description<Turntable>& type) {
    type.Class<ScriptBehaviour>("Turntable");
    type.Field("degreesPerSecond", &Turntable::degreesPerSecond);
    type.Method("Update", &Turntable::Update);
}

void Turntable::Update() { transform()->Rotate(Vector3::up(), degreesPerSecond * Time::deltaTime(), Space::World); }
