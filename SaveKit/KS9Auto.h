#pragma once
#include "SaveKit/Settings/KS9Settings.h"
#include "ScriptApi/Object/ScriptBehaviour.h"
#include <cmath>
#include <optional>

namespace UlmarEngine::SaveKit {

class KS9Reader;
class KS9Writer;

/// Saves and restores chosen properties of its game object by itself, each as a record of one file.
class KS9Auto : public ScriptBehaviour {
public:
    static void Describe(Description<KS9Auto>& type);

    // When it saves and loads. It also saves when the game quits.
    bool saveOnDisable = true, saveOnInterval = true;
    float saveInterval = 20; ///< seconds
    bool loadOnEnable = true, loadOnAwake = false, loadOnStart = false;
    bool isPlayMaker = false; ///< turns all of that off: only calls of Save and Load count

    // What is saved
    String uniqueTag = ""; ///< prefix of each record's tag; empty means the game object's name
    bool savePosition = false, saveRotation = false, saveScale = false, saveMesh = false;
    bool saveSphereCollider = false, saveBoxCollider = false, saveCapsuleCollider = false, saveMeshCollider = false;

    // Where it is saved. `File` means the game's default location, and an empty text means the game's default.
    String saveFile = "auto.sav";
    SaveLocation saveLocation = SaveLocation::File;
    bool encrypt = false;
    String encryptionPassword, webUsername, webPassword;
    std::optional<KS9Settings> settings; ///< made from the fields above when it wakes

    void Save();
    void Load(); ///< what was never saved stays as it is; a missing component is added

private:
    void Awake();
    void OnEnable();
    void Start();
    void OnDisable();
    void OnApplicationQuit();
    Coroutine SaveRoutine();
    void SaveTogether();
    void SaveObjects(bool takesOthersAlong);
    void WriteOthers(std::optional<KS9Writer>& writer);

    void InitializeSettings();
    const String& GetUniqueTag();
    KS9Settings GetStorage();
    KS9Settings GetSettingsOf(const char* tagExtension);
    /// Both create the writer with the first property that they write.
    void WriteProperties(std::optional<KS9Writer>& writer);
    void WriteProperty(std::optional<KS9Writer>& writer, const auto& value, const char* tagExtension);
    template <class T> std::optional<T> LoadProperty(KS9Reader& saved, const char* tagExtension);
    template <class T> void LoadComponent(KS9Reader& saved, const char* tagExtension);
    void LoadPlace(); ///< position, rotation and scale
    void LoadMesh(KS9Reader& saved);

    bool isQuitting = false, m_HasStarted = false;
    int32_t m_FrameOfLoad = -1; ///< -1 before the first
    Coroutine mRoutine;         ///< SaveRoutine, once started
    float m_DueTime = INFINITY; ///< of the next timed save
};

} // namespace UlmarEngine::SaveKit
