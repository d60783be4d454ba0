// The player with the sample game's scripts. A game of your own has a main like this one.
#include "Classes/Main.h"
#include "Runtime/Player/PlayerAreas.h"
#include "Samples/Scripts/SampleScripts.h"

int main(int argc, char** argv) {
    GetPlayerAreas().push_back(RegisterSampleScripts);
    return UlmarMain(argc, argv);
}
