/*
 * Registers the layout base class, the grid and the table in one call.
 */
#include "Toolkit/Arranging/RegisterArranging.h"
#include "Toolkit/Arranging/ChildArranger.h"
#include "Toolkit/Arranging/UIGrid.h"
#include "Toolkit/Arranging/UITable.h"

void UlmarEngine::Brix::RegisterToolkitArranging() { RegisterTypes<ChildArranger, UIGrid, UITable>(); }
