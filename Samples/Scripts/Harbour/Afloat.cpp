/*
 * Tilts its object about two axes by sine and cosine of one phase, so it rolls round instead of
 * merely nodding; x shifts the phase between neighbours.
 */
#include "Samples/Scripts/Harbour/Afloat.h"
#include "ScriptApi/Object/Transform.h"
#include "ScriptApi/Services/Time.h"

using namespace UlmarEngine;

void Afloat::Describe(Description<Afloat>& type) {
    type.Class<ScriptBehaviour>("Afloat");
    type.Field("degrees", &Afloat::degrees);
    type.Method("Update", &Afloat::Update);
}

void Afloat::Update() {
    const float swell = 1.4f * Time::time() + 0.5f * transform()->position().x;
    transform()->SetLocalRotation(Quaternion::Euler(degrees / 2 * Mathf::Cos(swell), 0, degrees * Mathf::Sin(swell)));
}
