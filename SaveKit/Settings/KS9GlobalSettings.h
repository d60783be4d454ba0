#pragma once
#include "SaveKit/Settings/KS9Settings.h"
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::SaveKit {

constexpr int32_t kDefaultBufferSize = 4098;

/// The game's own defaults, which take effect when it wakes. It stands on a prefab among the resources, beside a
/// KS9Init (Packer/SaveKit/SaveKitDefaults.h makes that); the kit copies the prefab on its first use.
class KS9GlobalSettings : public ScriptBehaviour {
public:
    static constexpr const char* kResourceName = "KS9Defaults";
    static void Describe(Description<KS9GlobalSettings>& type);

    // What new settings start from
    static inline SaveLocation defaultSaveLocation;
    static inline OptimizeMode defaultOptimizeMode;
    static inline SaveFormat defaultFormat;
    static inline int32_t defaultBufferSize;
    static inline bool defaultEncrypt;
    static inline String defaultEncryptionPassword; ///< none is built in: encrypting throws while this is null
    static inline EncryptionType defaultEncryptionType;
    static inline String defaultWebUsername, defaultWebPassword, defaultWebFilename;

    static inline bool hasInitialized;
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
    static void ResetStatics();
    void Awake();
};

} // namespace UlmarEngine::SaveKit
