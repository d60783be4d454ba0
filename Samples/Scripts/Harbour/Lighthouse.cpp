/*
 * Turns the lamp a little each frame; scaling by the frame's duration keeps the speed the same at
 * any frame rate.
 */
#include "Samples/Scripts/Harbour/Lighthouse.h"
#include "ScriptApi/Services/Time.h"

using namespace UlmarEngine;

void Lighthouse::Describe(Description<Lighthouse>& type) {
    type.Class<ScriptBehaviour>("Lighthouse");
    type.Field("lamp", &Lighthouse::lamp);
    type.Field("degreesPerSecond", &Lighthouse::degreesPerSecond);
    type.Method("Update", &Lighthouse::Update);
}

void Lighthouse::Update() { lamp->Rotate(Vector3::up(), degreesPerSecond * Time::deltaTime()); }
