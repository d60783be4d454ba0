#include "Samples/Scripts/Harbour/HarbourMaster.h"
#include "ScriptApi/Services/Application.h"
#include "ScriptCore/Format.h"

using namespace UlmarEngine;

void HarbourMaster::Describe(Description<HarbourMaster>& type) {
    type.Class<ScriptBehaviour>("HarbourMaster");
    type.Field("timetable", &HarbourMaster::timetable);
    type.Field("boat", &HarbourMaster::boat);
    type.Method("Start", &HarbourMaster::Start);
    type.Method("OnArrived", &HarbourMaster::OnArrived);
}

void HarbourMaster::Start() { StartCoroutine(SendBoats()); }

Coroutine HarbourMaster::SendBoats() {
    for (int i = 0; i < timetable->departures.Count(); ++i) {
        co_yield WaitForSeconds(timetable->departures[i]);
        Ref<Boat> next = Instantiate(boat);
        next->SetName(Format("Boat {0}", i + 1));
        next->speed = timetable->speed;
        next->gameObject()->SetActive(true);
    }
}

void HarbourMaster::OnArrived() {
    if (++m_Home == timetable->departures.Count()) Application::LoadLevel("Night");
}
