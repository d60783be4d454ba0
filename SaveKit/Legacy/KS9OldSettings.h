#pragma once
#include "SaveKit/Settings/KS9GlobalSettings.h"

/// Reads what an earlier version of the kit has saved, so that a game can carry it over. Nothing here writes.
namespace UlmarEngine::SaveKit::Legacy {

enum class SaveMode { Overwrite, Append };
enum class SaveLocation { PlayerPrefs, File };

enum class Keys : uint8_t {
    mbyte,
    mstring,
    mint,
    muint,
    mshort,
    mushort,
    mfloat,
    mlong,
    mdouble,
    mbool,
    mVector2,
    mVector3,
    mVector4,
    mColor,
    mQuaternion,
    mMesh,
    mTransform,
    mTexture2D,
    mObject,
    mchar,
    mulong,
    mSphereCollider,
    mBoxCollider,
    mCapsuleCollider,
    mMeshCollider,
    mNativeArray = 81,
    mDictionary,
    mList,
    mHashSet,
    mQueue,
    mStack,
    mSize = 122,
    mTerminator,
    mNull,
    mSettings,
    mTag,
    mEncrypt,
};

/// What new KS9OldSettings begin with. All of it is empty until a KS9OldGlobalSettings has woken.
struct KS9OldDefaults {
    String webUsername, encryptionPassword, webPassword;
    int32_t bufferSize = 0;
    float webTimeout = 0;
    String macDataPath, pcDataPath;
    SaveMode saveMode = SaveMode::Overwrite;
    OptimizeMode optimizeMode = OptimizeMode::Fast;
    SaveLocation saveLocation = SaveLocation::PlayerPrefs;
};

class KS9OldGlobalSettings : public ScriptBehaviour {
public:
    static void Describe(Description<KS9OldGlobalSettings>& type);
    static inline KS9OldDefaults defaults;

    String webUsername = "", encryptionPassword = "", webPassword = "";
    int32_t bufferSize = kDefaultBufferSize;
    float webTimeout = 10;
    String macDataPath = "", pcDataPath = "";
    SaveMode saveMode = SaveMode::Overwrite;
    OptimizeMode optimizeMode = OptimizeMode::Fast;
    SaveLocation saveLocation = SaveLocation::PlayerPrefs;

private:
    void Awake();
};

/// A legacy identifier has no parameters: the tag is that of the settings.
struct PelvaneOldFilenameData : SavePath {
    PelvaneOldFilenameData() = default;
    PelvaneOldFilenameData(const String& path, const String& tag);
    String GetSavePath(SaveLocation saveLocation) const;
    static bool PathIsAbsolute(const String& path);
    static String GetPersistentPath();
};

struct KS9OldSettings : KS9OldDefaults {
    KS9OldSettings() : KS9OldDefaults(KS9OldGlobalSettings::defaults) {}
    explicit KS9OldSettings(const String& identifier) : KS9OldSettings(KS9OldSettings().Clone(identifier)) {}
    KS9OldSettings Clone() const { return *this; }
    KS9OldSettings Clone(const String& identifier) const;

    PelvaneOldFilenameData filenameData;
    const String& tag() const { return filenameData.tag; }
    void SetTag(const String& tag) { filenameData.tag = tag; }

    bool saveUV = true, saveUV2 = true, saveNormals = true, saveTangents = true;
    uint8_t meshSettingsCount = 4;

    // From the last header that was read
    Keys typeID = Keys::mNull, arrayID = Keys::mNull;
    bool encrypt = false;
};

} // namespace UlmarEngine::SaveKit::Legacy
