#pragma once
#include "SaveKit/Settings/KS9Settings.h"
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::SaveKit {

constexpr int32_t kDefaultBufferSize = 4098;

/// What new settings start from. No password is built in.
struct KS9Defaults {
    SaveLocation saveLocation = SaveLocation::File;
    OptimizeMode optimizeMode = OptimizeMode::Fast;
    SaveFormat format = SaveFormat::Binary;
    int32_t bufferSize = kDefaultBufferSize;
    bool encrypt = false;
    String encryptionPassword; ///< encrypting throws while this is null
    EncryptionType encryptionType = EncryptionType::AES128;
    String webUsername = "", webPassword = "", webFilename = "file.sav";
};

/// The game's own defaults, which take effect when it wakes. It stands on a prefab among the resources, beside a
/// KS9Init (Packer/SaveKit/SaveKitDefaults.h makes that); the kit copies the prefab on its first use.
class KS9GlobalSettings : public ScriptBehaviour {
public:
    static constexpr const char* kResourceName = "KS9Defaults";
    static void Describe(Description<KS9GlobalSettings>& type);

    static inline KS9Defaults defaults;
    static inline bool hasInitialized = false;
    static void LoadDefaults(); ///< ArgumentException when the game lacks the prefab

    SaveLocation saveLocation = SaveLocation::PlayerPrefs; ///< stored, but ignored: the default is a file
    OptimizeMode optimizeMode = OptimizeMode::Fast;
    String PCDataPath, MacDataPath; ///< stored for other platforms
    bool encrypt = false;
    String encryptionPassword;
    EncryptionType encryptionType = EncryptionType::AES128;
    String webUsername = "", webPassword = "";
    int32_t bufferSize = kDefaultBufferSize;

private:
    void Awake();
};

} // namespace UlmarEngine::SaveKit
