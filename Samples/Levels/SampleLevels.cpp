#include "Samples/Levels/SampleLevels.h"
#include "Samples/Levels/Harbour/Harbour.h"
#include "Samples/Levels/Yards/Yards.h"

std::vector<LevelSource> GetSampleLevels() {
    return {
        {"Day", MakeDay},
        {"Night", MakeNight},
        {"Quay", MakeQuay},
        {"Mill", MakeMill},
    };
}
