#include "Packer/SaveKit/SaveKitDefaults.h"
#include "Packer/Authoring.h"
#include "SaveKit/Types/KS9Init.h"

using namespace UlmarEngine;
using SaveKit::KS9GlobalSettings;

Ref<KS9GlobalSettings> PackSaveKitDefaults(const String& encryptionPassword) {
    const Ref<Transform> prefab = MakePrefab(KS9GlobalSettings::kResourceName);
    const Ref<KS9GlobalSettings> defaults = prefab->gameObject()->AddComponent<KS9GlobalSettings>();
    defaults->encryptionPassword = encryptionPassword;
    prefab->gameObject()->AddComponent<SaveKit::KS9Init>();
    AddResource(KS9GlobalSettings::kResourceName, prefab);
    return defaults;
}
