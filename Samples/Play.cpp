// The player with the sample game's scripts. A game of your own has a main like this one.
#include "Classes/Main.h"
#include "Runtime/Player/PlayerAreas.h"
#include "Samples/Gallery/Gallery.h"
#include "Samples/Harbour/Harbour.h"

int main(int argc, char** argv) {
    GetPlayerAreas().push_back(RegisterGallery);
    GetPlayerAreas().push_back(RegisterHarbour);
    return UlmarMain(argc, argv);
}
