/*
 * Registers everything the sample's levels need by way of scripts: the widget toolkit, the save
 * library, the sample's components and its own script classes. The classes are grouped by the
 * level they belong to. Some headers arrive through others: Boat.h through Shipowner.h, and
 * Logbook.h through Instruments.h.
 */
#include "Samples/Scripts/SampleScripts.h"
#include "Samples/Components/SampleComponents.h"
#include "Samples/Scripts/Caption.h"
#include "Samples/Scripts/FitWidth.h"
#include "Samples/Scripts/Harbour/Afloat.h"
#include "Samples/Scripts/Harbour/Flag.h"
#include "Samples/Scripts/Harbour/Gull.h"
#include "Samples/Scripts/Harbour/HarbourMaster.h"
#include "Samples/Scripts/Harbour/Shipowner.h"
#include "Samples/Scripts/Island/FieldGate.h"
#include "Samples/Scripts/Island/TerrainRow.h"
#include "Samples/Scripts/Market/LongListBar.h"
#include "Samples/Scripts/Market/Lot.h"
#include "Samples/Scripts/Market/Market.h"
#include "Samples/Scripts/Office/Instruments.h"
#include "Samples/Scripts/PreferMouse.h"
#include "Samples/Scripts/Promenade/Neighbour.h"
#include "Samples/Scripts/Promenade/Stroller.h"
#include "Samples/Scripts/Signpost.h"
#include "Samples/Scripts/Tip.h"
#include "Samples/Scripts/Title/LevelButton.h"
#include "Samples/Scripts/Title/WayBack.h"
#include "Samples/Scripts/Turntable.h"
#include "Samples/Scripts/Yards/Hopper.h"
#include "Samples/Scripts/Yards/Roller.h"
#include "Samples/Scripts/Yards/Sway.h"
#include "Samples/Scripts/Yards/Tether.h"
#include "SaveKit/RegisterSaveKit.h"
#include "Toolkit/RegisterToolkit.h"

using namespace UlmarEngine;

// A new script class needs a static Describe for its own type and a place in one of these lists.
// The toolkit is registered ahead of Lot, whose Describe names the toolkit's UIDragDropItem as its
// base.
void RegisterSampleScripts() {
    // The title screen and the game
    Brix::RegisterToolkit();
    // Shipowner, in the next list, loads and saves its coins through this library.
    RegisterSaveKit();
    RegisterTypes<LevelButton, WayBack, Shipowner>();

    // The harbour and its gallery
    RegisterTypes<Timetable, Boat, HarbourMaster, Afloat, Flag, Gull, Turntable, Caption, Signpost, FitWidth>();

    // The quay and the mill
    RegisterTypes<Hopper, Roller, Sway, Tether>();

    // The promenade
    RegisterTypes<Stroller, Neighbour>();

    // The office
    RegisterTypes<Logbook, Instruments>();

    // The island
    RegisterTypes<TerrainRow, FieldGate>();
    // The components have a registration function of their own, so they aren't listed here.
    RegisterSampleComponents();

    // The market
    RegisterTypes<Market, Lot, LongListBar, PreferMouse, Tip>();
}
