// Writes the sample game's data into the folder that it is given.
#include "Runtime/Player/PlayerAreas.h"
#include "Samples/Gallery/Gallery.h"
#include "Samples/Harbour/Harbour.h"
#include <cstdio>

int main(int argc, char** argv) {
    if (argc != 2) {
        fprintf(stderr, "Usage: %s FOLDER\n", argv[0]);
        return 1;
    }
    GetPlayerAreas().push_back(RegisterGallery);
    GetPlayerAreas().push_back(RegisterHarbour);
    return !PackGame(std::string(argv[1]) + "/Data", GetHarbourLevels());
}
