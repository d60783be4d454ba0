#include "SaveKit/KS9.h"
#include "SaveKit/Settings/KS9GlobalSettings.h"
#include "ScriptApi/Media/AudioClip.h"
#include "ScriptApi/Resources/TextAsset.h"
#include "ScriptApi/Services/PlayerPrefs.h"
#include "ScriptApi/Web/WWW.h"

namespace UlmarEngine::SaveKit {

void KS9::Init() { KS9GlobalSettings::LoadDefaults(); }
KS9Data KS9::LoadAll(const String& path, Settings settings) { return KS9Reader::Create(path, settings).ReadAll(); }

// ---- raw data

KS9::RawData::RawData(const String& text) : Bytes(Encoding::UTF8.GetBytes(text)) {}
KS9::RawData::RawData(const Ref<TextAsset>& asset) : Bytes(asset->bytes()) {}

void KS9::SaveRaw(const RawData& data, const String& identifier, Settings settings) {
    KS9Writer writer = KS9Writer::Create(identifier, settings);
    writer.WriteRaw(data);
    writer.Save(false);
}

void KS9::AppendRaw(const RawData& data, const String& identifier, Settings settings) {
    KS9Settings appending = settings;
    appending.fileMode = KS9FileMode::Append;
    SaveRaw(data, identifier, appending);
}

Bytes KS9::LoadRaw(const String& identifier, Settings settings) {
    return KS9Reader::Create(identifier, settings).ReadRaw();
}

// ---- pictures and sounds

void KS9::SaveImage(const Ref<Texture2D>& tex, const String& identifier) {
    const KS9Settings settings(identifier);
    if (settings.filenameData.extension.ToLower() != ".png")
        Debug::LogError("Save kit: SaveImage writes PNG, so the name should end in .png.");
    KS9Writer writer(settings);
    writer.WriteRaw(EncodeImage(*tex));
    writer.Save(false);
}

Ref<Texture2D> KS9::LoadImage(const String& path) {
    const KS9Settings settings(path);
    if (!settings.IsImageFile()) Debug::LogError("Save kit: LoadImage takes files that end in .png, .jpg or .jpeg.");
    return LoadImage(KS9Reader(settings).ReadRaw());
}

Ref<Texture2D> KS9::LoadImage(const Bytes& bytes) {
    const Ref<Texture2D> texture = New<Texture2D>(1, 1);
    texture->LoadImage(bytes);
    return texture;
}

Ref<AudioClip> KS9::LoadAudio(const String& path) {
    const KS9FilenameData name = KS9Settings(path).filenameData;
    name.RequirePlaceOnDisk();
    if (name.extension.ToLower() == ".ogg")
        Debug::LogError("Save kit: LoadAudio can't play Ogg Vorbis on this platform.");
    const Ref<WWW> request = New<WWW>("file://" + name.filePath.Replace("%", "%25").Replace("#", "%23"));
    request->WaitUntilDone();
    if (request->error() != nullptr)
        throw FileNotFoundException("There is no file '" + name.filePath + "' that can be read.");
    return request->audioClip();
}

// ---- files

bool KS9::Exists(const String& identifier, Settings settings) { return KS9File::Exists(settings.Clone(identifier)); }
void KS9::Delete(const String& identifier, Settings settings) { KS9File::Delete(settings.Clone(identifier)); }
void KS9::Rename(const String& identifier, const String& newIdentifier, Settings settings) {
    KS9File::Rename(settings.Clone(identifier), settings.Clone(newIdentifier));
}

Array<String> KS9::GetFiles(const String& identifier, Settings settings) {
    return KS9File::GetFiles(settings.Clone(identifier));
}
Array<String> KS9::GetFiles(const String& identifier, const String& pattern) {
    return KS9File::GetFiles(KS9Settings(identifier), pattern);
}
Array<String> KS9::GetFolders(const String& identifier, Settings settings) {
    return KS9File::GetFolders(settings.Clone(identifier));
}
Array<String> KS9::GetTags(const String& identifier, Settings settings) {
    return KS9File::GetTags(settings.Clone(identifier));
}
void KS9::CacheFile(const String& identifier) { KS9Reader::Create(identifier).CacheFile(); }

void KS9::DeleteDefaultFolder() {
    const KS9Settings persistentFolder{String("")};
    if (persistentFolder.saveLocation != SaveLocation::PlayerPrefs) return KS9File::Delete(persistentFolder);
    KS9Cache::Clear();
    PlayerPrefs::DeleteAll();
}

} // namespace UlmarEngine::SaveKit
