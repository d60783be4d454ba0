#include "Samples/Scripts/SampleScripts.h"
#include "Samples/Scripts/Harbour/HarbourMaster.h"
#include "Samples/Scripts/Caption.h"
#include "Samples/Scripts/Signpost.h"
#include "Samples/Scripts/Turntable.h"
#include "Samples/Scripts/Harbour/Afloat.h"
#include "Samples/Scripts/Harbour/Flag.h"
#include "Samples/Scripts/Harbour/Gull.h"

using namespace UlmarEngine;

void RegisterSampleScripts() {
    // The harbour and its gallery
    RegisterTypes<Timetable, Boat, HarbourMaster, Afloat, Flag, Gull, Turntable, Caption, Signpost>();
}
