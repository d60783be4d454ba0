#include "Samples/Levels/SampleLevels.h"
#include "Samples/Levels/Fireworks/Fireworks.h"
#include "Samples/Levels/Gallery/Gallery.h"
#include "Samples/Levels/Harbour/Harbour.h"
#include "Samples/Levels/Island/Island.h"
#include "Samples/Levels/Market/Market.h"
#include "Samples/Levels/Office/Office.h"
#include "Samples/Levels/Promenade/Promenade.h"
#include "Samples/Levels/Yards/Yards.h"

std::vector<LevelSource> GetSampleLevels() {
    return {
        {"Day", MakeDay},       {"Night", MakeNight},   {"Gallery", MakeGallery},     {"Quay", MakeQuay},
        {"Mill", MakeMill},     {"Market", MakeMarket}, {"Promenade", MakePromenade}, {"Fireworks", MakeFireworks},
        {"Office", MakeOffice}, {"Island", MakeIsland},
    };
}
