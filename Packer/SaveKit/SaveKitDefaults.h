#pragma once
#include "SaveKit/Settings/KS9GlobalSettings.h"

/// Packs the prefab without which the save kit doesn't start; once, in any level's function. The password ships with
/// the game, and its saves can be read only with that one. The result's fields are the game's other defaults.
Script::Ref<UlmarEngine::SaveKit::KS9GlobalSettings> PackSaveKitDefaults(const Script::String& encryptionPassword);
