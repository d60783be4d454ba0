/*
 * Builds two levels, a day and an evening, and registers the scripts behind them. Both builders
 * begin with the same shore, to which the day adds a timetable, a boat and its buoys, and the
 * evening a script that says good night. The levels are handed out as functions by name, so
 * nothing is placed until one is called.
 */
#include "Samples/Harbour/Harbour.h"
#include "Samples/Gallery/Exhibition.h"
#include "Samples/Harbour/Evening.h"
#include "Samples/Harbour/HarbourMaster.h"
#include "Samples/Harbour/Lighthouse.h"

using namespace UlmarEngine;

void RegisterHarbour() { RegisterTypes<Timetable, Lighthouse, Boat, HarbourMaster, Evening>(); }

static void MakeShore(const Ref<Transform>& scene, Hour hour) {
    auto lighthouse = Place(scene, "Lighthouse", {0, 0, 10})->gameObject()->AddComponent<Lighthouse>();
    lighthouse->lamp = Place(lighthouse->transform(), "Lamp", {0, 8, 0});
    ShowInGallery(lighthouse->transform(), Sight::Lighthouse);
    ShowInGallery(lighthouse->lamp, Sight::Lamp);
    AddGallery(Place(scene, "Gallery", {}), hour);
}

static void MakeDay(const Ref<Transform>& scene) {
    SetFields(GetManager("PlayerSettings"), {{"productName", "Harbour"}});
    MakeShore(scene, Hour::Noon);

    auto timetable = ScriptableObject::CreateInstance<Timetable>();
    timetable->SetName("Summer");
    timetable->departures = {0.25f, 0.5f, 0.5f};
    timetable->speed = 8;

    auto master = Place(scene, "Harbour master", {})->gameObject()->AddComponent<HarbourMaster>();
    master->timetable = timetable;
    master->boat = Place(scene, "Boat", {2, 0, 0})->gameObject()->AddComponent<Boat>();
    // Master and boat refer to each other, so this link has to wait until both components exist.
    master->boat->master = master->gameObject();
    master->boat->gameObject()->SetActive(false);
    ShowInGallery(master->boat->transform(), Sight::Boat);
    // The last buoy stands where the boat was placed, at (2, 0, 0), which closes the round.
    for (Vector3 position : {Vector3(6, 0, 3), Vector3(6, 0, 9), Vector3(2, 0, 0)}) {
        Ref<Transform> buoy = Place(scene, "Buoy", position);
        ShowInGallery(buoy, Sight::Buoy);
        master->boat->buoys.Add(buoy);
    }
}

static void MakeEvening(const Ref<Transform>& scene) {
    MakeShore(scene, Hour::Evening);
    Place(scene, "Evening", {})->gameObject()->AddComponent<Evening>();
}

std::vector<LevelSource> GetHarbourLevels() { return {{"Day", MakeDay}, {"Evening", MakeEvening}}; }
