/*
 * Steers a figure from mark to mark and triggers its paces in turn. The two run independently: a
 * timer changes the pace, and nearness changes the mark.
 */
#include "Samples/Scripts/Promenade/Stroller.h"
#include "ScriptApi/Media/Animator.h"
#include "ScriptApi/Services/Time.h"

using namespace UlmarEngine;

void Stroller::Describe(Description<Stroller>& type) {
    type.Class<ScriptBehaviour>("Stroller");
    type.Field("course", &Stroller::course);
    type.Field("paces", &Stroller::paces);
    type.Field("paceLength", &Stroller::paceLength);
    type.Field("agility", &Stroller::agility);
    type.Method("Update", &Stroller::Update);
}

void Stroller::Update() {
    wait -= Time::deltaTime();
    if (wait <= 0) {
        // Adding keeps the time overrun: from -0.1 the wait becomes 2.9, so the paces don't drift.
        // It starts at 0, so the first update already sets a pace.
        wait += paceLength;
        GetComponent<Animator>()->SetTrigger(paces[nextPace]);
        nextPace = (nextPace + 1) % paces.Count();
    }

    constexpr float kNearEnough = 1; // metres
    Vector3 way = course[nextMark] - transform()->position();
    way.y = 0; // on a slope it walks upright
    if (way.magnitude() < kNearEnough) nextMark = (nextMark + 1) % course.Count();
    // At 2.5 a second, a frame of 0.02 seconds makes 5 percent of the turn that is left.
    transform()->SetRotation(
        Quaternion::Slerp(transform()->rotation(), Quaternion::LookRotation(way), agility * Time::deltaTime()));
}
