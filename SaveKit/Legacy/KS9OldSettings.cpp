#include "SaveKit/Legacy/KS9OldSettings.h"
#include "ScriptApi/Services/Application.h"
#include "ScriptApi/Services/Debug.h"

namespace UlmarEngine::SaveKit::Legacy {

void KS9OldGlobalSettings::Describe(Description<KS9OldGlobalSettings>& type) {
    type.Class<ScriptBehaviour>("KS9OldGlobalSettings");
    type.Field("webUsername", &KS9OldGlobalSettings::webUsername);
    type.Field("encryptionPassword", &KS9OldGlobalSettings::encryptionPassword);
    type.Field("webPassword", &KS9OldGlobalSettings::webPassword);
    type.Field("bufferSize", &KS9OldGlobalSettings::bufferSize);
    type.Field("webTimeout", &KS9OldGlobalSettings::webTimeout);
    type.Field("macDataPath", &KS9OldGlobalSettings::macDataPath);
    type.Field("pcDataPath", &KS9OldGlobalSettings::pcDataPath);
    type.Field("saveMode", &KS9OldGlobalSettings::saveMode);
    type.Field("optimizeMode", &KS9OldGlobalSettings::optimizeMode);
    type.Field("saveLocation", &KS9OldGlobalSettings::saveLocation);
    type.Method("Awake", &KS9OldGlobalSettings::Awake);
    type.ResetStatics([] { defaults = {}; });
}

void KS9OldGlobalSettings::Awake() {
    defaults = {.webUsername = webUsername,
                .encryptionPassword = encryptionPassword,
                .webPassword = webPassword,
                .bufferSize = bufferSize,
                .webTimeout = webTimeout,
                .macDataPath = macDataPath,
                .pcDataPath = pcDataPath,
                .saveMode = saveMode,
                .optimizeMode = optimizeMode,
                .saveLocation = saveLocation};
}

PelvaneOldFilenameData::PelvaneOldFilenameData(const String& path, const String& givenTag) {
    ParsePath(path, PathIsAbsolute, GetPersistentPath());
    tag = path.Length() == 0 || givenTag == nullptr ? "" : givenTag;
    const int parts = path.Split(u"?").Count();
    if (parts > 2) throw ArgumentException("A legacy identifier has more than one question mark.");
    if (parts == 2)
        Debug::Log("Save kit: a legacy identifier's parameters are not used. Put the tag into its settings.");
}

bool PelvaneOldFilenameData::PathIsAbsolute(const String& path) {
    return path[0] == u'/' || path[0] == u'\\' || path.Contains(":/") || path.Contains(":\\");
}

String PelvaneOldFilenameData::GetPersistentPath() { return Application::persistentDataPath(); }

String PelvaneOldFilenameData::GetSavePath(SaveLocation saveLocation) const {
    if (IsURL()) return fullString;
    return saveLocation == SaveLocation::File          ? filePath
           : saveLocation == SaveLocation::PlayerPrefs ? playerPrefsPath
                                                       : "";
}

KS9OldSettings KS9OldSettings::Clone(const String& identifier) const {
    KS9OldSettings clone = *this;
    clone.filenameData = {identifier, tag()};
    return clone;
}

} // namespace UlmarEngine::SaveKit::Legacy
