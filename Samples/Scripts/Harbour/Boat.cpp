/*
 * Steers a hull along a list of marks, one step per frame, in a coroutine that its caller has to
 * start.
 */
#include "Samples/Scripts/Harbour/Boat.h"
#include "ScriptApi/Services/Time.h"

using namespace UlmarEngine;

void Boat::Describe(Description<Boat>& type) { type.Class<ScriptBehaviour>("Boat"); }

Coroutine Boat::Sail(List<Ref<Transform>> course, float speed, Ref<GameObject> master) {
    // In metres, and as the share of the remaining turn that each metre sailed completes.
    constexpr float kNearEnough = 2, kTurnRate = 0.5f;
    const Ref<Transform> hull = transform();
    for (const Ref<Transform>& mark : course)
        while (Vector3::Distance(hull->position(), mark->position()) > kNearEnough) {
            const float way = speed * Time::deltaTime();
            const Quaternion bearing = Quaternion::LookRotation(mark->position() - hull->position());
            // The hull moves along its own forward direction, not straight at the mark, so it
            // sails a curve. Scaling the turn by distance keeps that curve similar at any speed.
            hull->SetRotation(Quaternion::Slerp(hull->rotation(), bearing, kTurnRate * way));
            hull->SetPosition(hull->position() + hull->forward() * way);
            co_yield nullptr;
        }
    master->SendMessage("OnArrived");
    Destroy(gameObject());
}
