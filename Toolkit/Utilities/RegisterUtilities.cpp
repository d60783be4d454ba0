#include "Toolkit/Utilities/RegisterUtilities.h"
#include "Toolkit/Utilities/BrixDebug.h"
#include "Toolkit/Utilities/BrixTools.h"
#include "Toolkit/Utilities/RealTime.h"

void UlmarEngine::Brix::RegisterToolkitUtilities() { RegisterTypes<BrixTools, BrixDebug, RealTime>(); }
