/*
 * Bends a chain of bones with one travelling sine, each bone lagging 1.3 radians behind the one
 * before, so the order of the bones matters.
 */
#include "Samples/Scripts/Harbour/Flag.h"
#include "ScriptApi/Services/Time.h"

using namespace UlmarEngine;

void Flag::Describe(Description<Flag>& type) {
    type.Class<ScriptBehaviour>("Flag");
    type.Field("cloth", &Flag::cloth);
    type.Field("waveDegrees", &Flag::waveDegrees);
    type.Method("Start", &Flag::Start);
    type.Method("Update", &Flag::Update);
}

void Flag::Start() { m_Bones = cloth->bones(); }

void Flag::Update() {
    constexpr float kFlutterRate = 4.5f, kGustRate = 0.7f, kLagPerBone = 1.3f; // radians, the rates per second
    float phase = kFlutterRate * Time::time();
    for (const Ref<Transform>& bone : m_Bones) {
        bone->SetLocalRotation(Quaternion::Euler(0, waveDegrees * Mathf::Sin(phase), 0));
        phase -= kLagPerBone;
    }
    // Swings between 0 and 100, the full range of a blend shape's weight.
    cloth->SetBlendShapeWeight(0, 50 + 50 * Mathf::Sin(kGustRate * Time::time()));
}
