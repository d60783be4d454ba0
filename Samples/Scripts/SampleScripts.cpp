#include "Samples/Scripts/SampleScripts.h"
#include "Samples/Scripts/Harbour/HarbourMaster.h"
#include "Samples/Scripts/Harbour/Lighthouse.h"

using namespace UlmarEngine;

void RegisterSampleScripts() {
    // The harbour and its gallery
    RegisterTypes<Timetable, Boat, HarbourMaster, Lighthouse>();
}
