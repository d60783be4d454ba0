/*
 * Launches boats in a coroutine and loads the next level when as many have reported back as the
 * timetable lists.
 */
#include "Samples/Scripts/Harbour/HarbourMaster.h"
#include "ScriptApi/Services/Application.h"

using namespace UlmarEngine;

void HarbourMaster::Describe(Description<HarbourMaster>& type) {
    type.Class<ScriptBehaviour>("HarbourMaster");
    type.Field("timetable", &HarbourMaster::timetable);
    type.Field("boats", &HarbourMaster::boats);
    type.Field("course", &HarbourMaster::course);
    type.Field("nextLevel", &HarbourMaster::nextLevel);
    type.Method("Start", &HarbourMaster::Start);
    type.Method("OnArrived", &HarbourMaster::OnArrived);
}

void HarbourMaster::Start() { StartCoroutine(SendBoats()); }

Coroutine HarbourMaster::SendBoats() {
    for (int i = 0; i < timetable->departures.Count(); ++i) {
        // Each entry is a wait after the previous departure, not a time since the start: 2 and 3
        // launch boats at 2 and 5 seconds.
        co_yield WaitForSeconds(timetable->departures[i]);
        Ref<Boat> boat = Instantiate(boats[i % boats.Count()], transform()->position(), transform()->rotation());
        boat->StartCoroutine(boat->Sail(course, timetable->speed, gameObject()));
    }
}

void HarbourMaster::OnArrived() {
    // Boat calls this by name through SendMessage, so the registered name must stay the same.
    if (++m_Home == timetable->departures.Count()) Application::LoadLevel(nextLevel);
}
