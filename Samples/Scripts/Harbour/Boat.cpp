#include "Samples/Scripts/Harbour/Boat.h"
#include "ScriptApi/Services/Time.h"

using namespace UlmarEngine;

void Boat::Describe(Description<Boat>& type) {
    type.Class<ScriptBehaviour>("Boat");
    type.Field("buoys", &Boat::buoys);
    type.Field("master", &Boat::master);
    type.Field("speed", &Boat::speed);
    type.Method("Start", &Boat::Start);
}

void Boat::Start() { StartCoroutine(Sail()); }

Coroutine Boat::Sail() {
    for (Ref<Transform> buoy : buoys) {
        const Vector3 from = transform()->position(), to = buoy->position();
        const float seconds = Vector3::Distance(from, to) / speed;
        for (float sailed = 0; sailed < seconds;) {
            sailed += Time::deltaTime();
            transform()->SetPosition(Vector3::Lerp(from, to, sailed / seconds));
            co_yield nullptr;
        }
    }
    master->SendMessage("OnArrived");
    Destroy(gameObject());
}
