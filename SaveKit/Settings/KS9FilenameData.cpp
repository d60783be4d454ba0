/*
 * Parses an identifier into a path, a tag and changes to the settings. The constructor has
 * ParsePath handle the path, then splits off the parameters and passes each name and value to
 * ProcessParameter. That looks them up in the tables below, which map words to members of
 * KS9Settings or to values, so another spelling needs only another row. An unknown name or value
 * is logged and leaves the settings as they were.
 */
#include "SaveKit/Settings/KS9FilenameData.h"
#include "SaveKit/Settings/KS9Settings.h"
#include "ScriptApi/Services/Application.h"
#include "ScriptApi/Services/Debug.h"

// Games have these words in their identifiers: they don't change. No message shows an identifier, which may hold a
// password.

namespace UlmarEngine::SaveKit {
namespace {
template <class T> using Word = std::pair<const char*, T>;

// Several words may lead to one member. Parameters are applied from left to right, so the last one
// given wins.
constexpr Word<String KS9Settings::*> kTextParameters[] = {
    {"encryptionpassword", &KS9Settings::encryptionPassword},
    {"password", &KS9Settings::encryptionPassword},
    {"webusername", &KS9Settings::webUsername},
    {"username", &KS9Settings::webUsername},
    {"webpassword", &KS9Settings::webPassword},
    {"webpass", &KS9Settings::webPassword},
    {"webfilename", &KS9Settings::webFilename},
    {"webfile", &KS9Settings::webFilename},
    {"filename", &KS9Settings::webFilename},
};
constexpr Word<bool KS9Settings::*> kFlagParameters[] = {
    {"encrypt", &KS9Settings::encrypt}, {"savenormals", &KS9Settings::saveNormals},   {"saveuv", &KS9Settings::saveUV},
    {"saveuv2", &KS9Settings::saveUV2}, {"savetangents", &KS9Settings::saveTangents},
};

constexpr Word<bool> kFlagWords[] = {{"true", true}, {"false", false}};
constexpr Word<EncryptionType> kEncryptionWords[] = {
    {"aes128", EncryptionType::AES128},
    {"aes", EncryptionType::AES128},
    {"obfuscate", EncryptionType::Obfuscate},
    {"xor", EncryptionType::Obfuscate},
};
constexpr Word<SaveLocation> kLocationWords[] = {
    {"playerprefs", SaveLocation::PlayerPrefs},
    {"prefs", SaveLocation::PlayerPrefs},
    {"preferences", SaveLocation::PlayerPrefs},
    {"resources", SaveLocation::Resources},
    {"resource", SaveLocation::Resources},
    {"file", SaveLocation::File},
    {"disk", SaveLocation::File},
    {"memory", SaveLocation::Memory},
    {"ram", SaveLocation::Memory},
};

// The match is exact and the words are in lower case. The constructor lowers names but not values,
// since a tag or password must keep its case; so "true" is found and "True" is not. The pointer
// returned leads into the table itself.
template <class T, size_t count> const T* Find(const Word<T> (&words)[count], const String& text) {
    for (const auto& [word, meaning] : words)
        if (text == word) return &meaning;
    return nullptr;
}

template <class T, size_t count>
void Choose(T& setting, const Word<T> (&words)[count], const String& name, const String& value) {
    if (const T* meaning = Find(words, value))
        setting = *meaning;
    else
        Debug::LogError("Save kit: the parameter '" + name + "' can't be '" + value + "'.");
}
} // namespace

KS9FilenameData::KS9FilenameData(const String& path, KS9Settings& settings, bool useParameters) {
    ParsePath(path, PathIsAbsolute, GetPersistentPath());
    tag = "";
    // An empty path ends with an empty tag, and doesn't take over the tag of the settings.
    if (path.Length() == 0) return;
    if (settings.filenameData.HasTag()) tag = settings.tag();

    const Array<String> parts = path.Split(u"?");
    hasLostParameters = parts.Count() > 2;
    if (hasLostParameters)
        Debug::LogError("Save kit: the identifier of '" + parts[0] + "' has more than one question mark.");
    // Without a question mark there are no parameters. With two or more, none is applied, as the
    // text can't be divided reliably.
    if (parts.Count() != 2) return;

    // Splitting at both signs puts names at even places and values at odd ones:
    // "tag=gold&encrypt=true" becomes tag, gold, encrypt, true. A value therefore can't contain
    // either sign.
    const Array<String> tokens = parts[1].Split(u"=&");
    if (tokens.Count() % 2 != 0) Debug::LogError("Save kit: a parameter of '" + parts[0] + "' has no value.");
    // With useParameters false the identifier is still split and its errors logged, but neither
    // the tag nor the settings change.
    for (int i = 0; useParameters && i < tokens.Count(); i += 2)
        ProcessParameter(tokens[i].ToLower(), tokens[i + 1], settings);
}

void KS9FilenameData::ProcessParameter(const String& name, const String& value, KS9Settings& settings) {
    if (name == "tag")
        tag = value;
    else if (const auto* text = Find(kTextParameters, name))
        settings.** text = value;
    else if (const auto* flag = Find(kFlagParameters, name))
        Choose(settings.**flag, kFlagWords, name, value);
    else if (name == "encryptiontype" || name == "encryption")
        Choose(settings.encryptionType, kEncryptionWords, name, value);
    else if (name == "savelocation")
        Choose(settings.saveLocation, kLocationWords, name, value);
    else if (name != "name") // "name" is known, but has no effect
        Debug::LogError("Save kit: there is no parameter '" + name + "'.");
}

bool KS9FilenameData::PathIsAbsolute(const String& path) {
    const auto isSeparator = [&](int index) { return path[index] == u'/' || path[index] == u'\\'; };
    // "/saves" and "C:/saves" are absolute, "C:saves" is not. The length test keeps indices 1 and
    // 2 within the text.
    return isSeparator(0) || (path.Length() > 2 && path[1] == u':' && isSeparator(2));
}

String KS9FilenameData::GetPersistentPath() {
    // Asks Application only while the cache is empty; a path assigned to it beforehand is used
    // instead.
    if (String::IsNullOrEmpty(persistentDataPath)) persistentDataPath = Application::persistentDataPath();
    return persistentDataPath;
}

String KS9FilenameData::resourcesPath() const {
    // The trim removes leading slashes from the joined path: folder "/levels" and file "one" give
    // "levels/one".
    return userFolder == "" ? filename : (userFolder + "/" + filename).TrimStart(u"/");
}

String KS9FilenameData::GetSavePath(SaveLocation saveLocation) const {
    // A URL gives its file path whatever the location. Otherwise Resources and Memory have no save
    // path and get an empty string.
    if (IsURL() || saveLocation == SaveLocation::File) return filePath;
    return saveLocation == SaveLocation::PlayerPrefs ? playerPrefsPath : "";
}

} // namespace UlmarEngine::SaveKit
