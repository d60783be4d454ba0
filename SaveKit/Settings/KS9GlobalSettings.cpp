/*
 * Keeps the values that new KS9Settings copy, as statics filled in two layers. ResetStatics sets
 * the built-in ones, and Awake then overwrites most of them with the fields stored on the prefab.
 * The first KS9Settings finds hasInitialized false, calls LoadDefaults and reads the statics
 * straight after, so it relies on Awake running within Instantiate.
 */
#include "SaveKit/Settings/KS9GlobalSettings.h"
#include "ScriptApi/Resources/Resources.h"

namespace UlmarEngine::SaveKit {

void KS9GlobalSettings::Describe(Description<KS9GlobalSettings>& type) {
    type.Class<ScriptBehaviour>("KS9GlobalSettings");
    type.Field("saveLocation", &KS9GlobalSettings::saveLocation);
    type.Field("optimizeMode", &KS9GlobalSettings::optimizeMode);
    type.Field("PCDataPath", &KS9GlobalSettings::PCDataPath);
    type.Field("MacDataPath", &KS9GlobalSettings::MacDataPath);
    type.Field("encrypt", &KS9GlobalSettings::encrypt);
    type.Field("encryptionPassword", &KS9GlobalSettings::encryptionPassword);
    type.Field("encryptionType", &KS9GlobalSettings::encryptionType);
    type.Field("webUsername", &KS9GlobalSettings::webUsername);
    type.Field("webPassword", &KS9GlobalSettings::webPassword);
    type.Field("bufferSize", &KS9GlobalSettings::bufferSize);
    type.Method("Awake", &KS9GlobalSettings::Awake);
    type.ResetStatics(ResetStatics);
    // Called at once as well as registered, since the statics are declared without these values.
    ResetStatics();
}

void KS9GlobalSettings::ResetStatics() {
    defaultSaveLocation = SaveLocation::File;
    defaultOptimizeMode = OptimizeMode::Fast;
    defaultFormat = SaveFormat::Binary;
    defaultBufferSize = kDefaultBufferSize;
    defaultEncrypt = false;
    defaultEncryptionPassword = nullptr;
    defaultEncryptionType = EncryptionType::AES128;
    defaultWebUsername = defaultWebPassword = "";
    defaultWebFilename = "file.sav";
    hasInitialized = false;
    KS9FilenameData::persistentDataPath = nullptr;
}

void KS9GlobalSettings::LoadDefaults() {
    // Set before the prefab is copied, so that settings built while it wakes don't start a second
    // load.
    hasInitialized = true;
    const Ref<Object> prefab = Resources::Load(kResourceName);
    if (!prefab)
        throw ArgumentException("The save kit finds no defaults. Call PackSaveKitDefaults when the game is packed, and "
                                "use the kit only from a script's Awake on.");
    Instantiate(prefab);
}

void KS9GlobalSettings::Awake() {
    // defaultFormat and defaultWebFilename aren't assigned in this method and keep what
    // ResetStatics gave them.
    defaultSaveLocation = SaveLocation::File;
    defaultOptimizeMode = optimizeMode;
    defaultBufferSize = bufferSize;
    defaultEncrypt = encrypt;
    // An empty password counts as none, so that encrypting throws instead of going ahead without a
    // real password.
    defaultEncryptionPassword = String::IsNullOrEmpty(encryptionPassword) ? nullptr : encryptionPassword;
    defaultEncryptionType = encryptionType;
    defaultWebUsername = webUsername;
    defaultWebPassword = webPassword;
}

} // namespace UlmarEngine::SaveKit
