/*
 * Assembles the list of levels from one table of names and builder functions. Each place is
 * wrapped in a function that builds it and then adds the way back, while the title level is handed
 * the names of the places in table order. A new place needs an entry in the table and nothing else
 * here.
 */
#include "Samples/Levels/SampleLevels.h"
#include "Samples/Levels/Fireworks/Fireworks.h"
#include "Samples/Levels/Gallery/Gallery.h"
#include "Samples/Levels/Harbour/Harbour.h"
#include "Samples/Levels/Island/Island.h"
#include "Samples/Levels/Market/Market.h"
#include "Samples/Levels/Office/Office.h"
#include "Samples/Levels/Promenade/Promenade.h"
#include "Samples/Levels/Title/Title.h"
#include "Samples/Levels/Yards/Yards.h"
#include "Samples/Scripts/Title/WayBack.h"

static std::vector<LevelSource> GetPlaces() {
    return {
        {"Fishing", MakeFishing},     {"Day", MakeDay},       {"Night", MakeNight},   {"Gallery", MakeGallery},
        {"Quay", MakeQuay},           {"Mill", MakeMill},     {"Market", MakeMarket}, {"Promenade", MakePromenade},
        {"Fireworks", MakeFireworks}, {"Office", MakeOffice}, {"Island", MakeIsland},
    };
}

/// The title screen leads to every place, and each has a way back.
std::vector<LevelSource> GetSampleLevels() {
    std::vector<std::string> names;
    // Slot 0 is held for the title, which can be filled in once the loop has gathered the names.
    std::vector<LevelSource> levels(1);
    for (const LevelSource& place : GetPlaces()) {
        names.push_back(place.name);
        // The builder is copied into the function, since the table is a temporary that is gone
        // when the level is built.
        levels.push_back({place.name, [make = place.make](const Ref<Transform>& scene) {
                              make(scene);
                              AddScript<WayBack>(Place(scene, "Way back"));
                          }});
    }
    levels[0] = {"Title", [names](const Ref<Transform>& scene) { MakeTitle(scene, names); }};
    return levels;
}
