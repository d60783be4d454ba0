// Writes the sample game's data into the folder that it is given.
#include "Runtime/Player/PlayerAreas.h"
#include "Samples/Levels/SampleLevels.h"
#include "Samples/Scripts/SampleScripts.h"
#include <cstdio>

int main(int argc, char** argv) {
    if (argc != 2 || argv[1][0] == '-') {
        fprintf(stderr, "Usage: %s FOLDER\n", argv[0]);
        return 1;
    }
    GetPlayerAreas().push_back(RegisterSampleScripts);
    return !PackGame(std::string(argv[1]) + "/Data", GetSampleLevels());
}
