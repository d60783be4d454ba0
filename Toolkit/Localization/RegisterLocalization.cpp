/*
 * Registers the type of the language table, then the component that displays its texts.
 */
#include "Toolkit/Localization/RegisterLocalization.h"
#include "Toolkit/Localization/Localization.h"
#include "Toolkit/Localization/UILocalize.h"

void UlmarEngine::Brix::RegisterToolkitLocalization() { RegisterTypes<Localization, UILocalize>(); }
