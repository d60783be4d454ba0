/*
 * Registers the save kit's four script types in one call to Script::RegisterTypes.
 */
#include "SaveKit/RegisterSaveKit.h"
#include "SaveKit/KS9Auto.h"
#include "SaveKit/Legacy/KS9OldSettings.h"
#include "SaveKit/Types/KS9Init.h"

void RegisterSaveKit() {
    using namespace UlmarEngine::SaveKit;
    Script::RegisterTypes<KS9GlobalSettings, KS9Init, KS9Auto, Legacy::KS9OldGlobalSettings>();
}
