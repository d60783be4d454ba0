#include "Samples/Scripts/Promenade/Stroller.h"
#include "ScriptApi/Media/Animator.h"
#include "ScriptApi/Services/Time.h"

using namespace UlmarEngine;

void Stroller::Describe(Description<Stroller>& type) {
    type.Class<ScriptBehaviour>("Stroller");
    type.Field("course", &Stroller::course);
    type.Field("paces", &Stroller::paces);
    type.Field("paceLength", &Stroller::paceLength);
    type.Field("turnSpeed", &Stroller::turnSpeed);
    type.Method("Update", &Stroller::Update);
}

void Stroller::Update() {
    wait -= Time::deltaTime();
    if (wait <= 0) {
        wait += paceLength;
        GetComponent<Animator>()->SetTrigger(paces[nextPace]);
        nextPace = (nextPace + 1) % paces.Count();
    }

    constexpr float kNearEnough = 1; // metres
    const Vector3 way = course[nextMark] - transform()->position();
    if (way.magnitude() < kNearEnough) nextMark = (nextMark + 1) % course.Count();
    const Quaternion heading = Quaternion::LookRotation(way);
    const float angle = Quaternion::Angle(transform()->rotation(), heading), turn = turnSpeed * Time::deltaTime();
    transform()->SetRotation(angle > turn ? Quaternion::Slerp(transform()->rotation(), heading, turn / angle) : heading);
}
