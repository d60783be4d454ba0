/*
 * Counts a timer down and, when it runs out, spawns `goods` at its own position, to be destroyed
 * after `lifetime` seconds.
 */
#include "Samples/Scripts/Yards/Hopper.h"
#include "ScriptApi/Services/Time.h"

using namespace UlmarEngine;

void Hopper::Describe(Description<Hopper>& type) {
    type.Class<ScriptBehaviour>("Hopper");
    type.Field("goods", &Hopper::goods);
    type.Field("interval", &Hopper::interval);
    type.Field("lifetime", &Hopper::lifetime);
    type.Method("Update", &Hopper::Update);
}

void Hopper::Update() {
    wait -= Time::deltaTime();
    if (wait > 0) return;
    // Adding keeps the overshoot, so the average rate holds: with interval 1, a wait of -0.02
    // becomes 0.98.
    wait += interval;
    Destroy(Instantiate(goods, transform()->position(), Quaternion::identity()), lifetime);
}
