#include "Samples/Scripts/SampleScripts.h"
#include "Samples/Scripts/Harbour/HarbourMaster.h"
#include "Samples/Scripts/Harbour/Lighthouse.h"
#include "Samples/Scripts/Yards/Hopper.h"
#include "Samples/Scripts/Yards/Roller.h"
#include "Samples/Scripts/Yards/Sway.h"
#include "Samples/Scripts/Yards/Tether.h"

using namespace UlmarEngine;

void RegisterSampleScripts() {
    // The harbour and its gallery
    RegisterTypes<Timetable, Boat, HarbourMaster, Lighthouse>();

    // The quay and the mill
    RegisterTypes<Hopper, Roller, Sway, Tether>();
}
