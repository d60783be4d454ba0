#include "Samples/Levels/SampleLevels.h"
#include "Samples/Levels/Harbour/Harbour.h"

std::vector<LevelSource> GetSampleLevels() {
    return {
        {"Day", MakeDay},
        {"Night", MakeNight},
    };
}
