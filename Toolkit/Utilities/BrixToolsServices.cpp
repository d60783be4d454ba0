// Sound, text, keys and files.
#include "ScriptApi/Graphics/Camera.h"
#include "ScriptApi/IMGUI/TextEditor.h"
#include "ScriptApi/Math/Random.h"
#include "ScriptApi/Media/AudioListener.h"
#include "ScriptApi/Media/AudioSource.h"
#include "ScriptApi/Services/Application.h"
#include "ScriptApi/Services/Debug.h"
#include "ScriptApi/Services/PlayerPrefs.h"
#include "ScriptCore/File.h"
#include "Toolkit/Core/FixedTexts.h"
#include "Toolkit/Core/KeyCaptions.h"
#include "Toolkit/Text/BrixText.h"
#include "Toolkit/Utilities/BrixTools.h"
#include "Toolkit/Utilities/RealTime.h"

namespace UlmarEngine::Brix {

constexpr float kLeastRepeatTime = 0.1f; // the shortest time between two starts of one clip, in seconds
constexpr float kSilentVolume = 0.01f;
constexpr int kSoundPriority = 50;

// Sound

float BrixTools::soundVolume() {
    if (!std::exchange(mLoaded, true)) mGlobalVolume = PlayerPrefs::GetFloat(FixedTexts::kSoundVolumeKey, 1);
    return mGlobalVolume;
}

void BrixTools::SetSoundVolume(float volume) {
    if (soundVolume() == volume) return;
    mGlobalVolume = volume;
    PlayerPrefs::SetFloat(FixedTexts::kSoundVolumeKey, volume);
}

void BrixTools::FindListener() {
    for (const Ref<AudioListener>& listener : FindActive<AudioListener>()) {
        if (!GetActive(listener)) continue;
        mListener = listener;
        return;
    }
    if (mListener) return;
    Ref<Camera> camera = Camera::main();
    if (!camera) camera = Object::FindObjectOfType<Camera>();
    if (camera) mListener = AddMissingComponent<AudioListener>(camera->gameObject());
}

/// One that has a clip plays the music, whose pitch and volume are its own.
static Ref<AudioSource> FindSourceForSounds(const Ref<GameObject>& ears) {
    for (const Ref<AudioSource>& source : ears->GetComponents<AudioSource>())
        if (!source->clip()) return source;
    return ears->AddComponent<AudioSource>();
}

Ref<AudioSource> BrixTools::PlaySound(const Ref<AudioClip>& clip, float volume, float pitch) {
    const float now = RealTime::time();
    if (clip == mLastClip && mLastTimestamp + kLeastRepeatTime > now) return nullptr;
    mLastClip = clip;
    mLastTimestamp = now;

    volume *= soundVolume();
    if (!clip || !(volume > kSilentVolume)) return nullptr;
    if (!GetActive(mListener)) FindListener();
    if (!GetActive(mListener)) return nullptr;

    const Ref<AudioSource> source = FindSourceForSounds(mListener->gameObject());
    source->SetPriority(kSoundPriority);
    source->SetPitch(pitch);
    source->PlayOneShot(clip, volume);
    return source;
}

int BrixTools::RandomRange(int min, int max) {
    return min == max ? min : Random::Range(min, std::min(max, INT32_MAX - 1) + 1);
}

// Text

String BrixTools::EncodeColor(const Color& c) { return BrixText::EncodeColor24(c); }
Color BrixTools::ParseColor(const String& text, int offset) { return BrixText::ParseColor24(text, offset); }
String BrixTools::StripSymbols(const String& text) { return BrixText::StripSymbols(text); }

String BrixTools::clipboard() {
    TextEditor editor;
    editor.Paste();
    return editor.content->text();
}

void BrixTools::SetClipboard(const String& text) {
    TextEditor editor;
    editor.content = New<GUIContent>(text);
    editor.OnFocus(); // selects it all
    editor.Copy();
}

// Keys

/// All keys with a caption, except the three main mouse buttons, which are pointers.
static consteval std::array<KeyCode, BrixTools::kKeyCount> ListPolledKeys() {
    std::array<KeyCode, BrixTools::kKeyCount> keys{};
    size_t count = 0;
    for (const auto& [key, caption] : FixedTexts::kKeyCaptions)
        if (key < KeyCode::Mouse0 || key > KeyCode::Mouse2) keys.at(count++) = key;
    return keys;
}
constinit const std::array<KeyCode, BrixTools::kKeyCount> BrixTools::keys = ListPolledKeys();

String BrixTools::KeyToCaption(KeyCode key) {
    for (const auto& [captioned, caption] : FixedTexts::kKeyCaptions)
        if (captioned == key) return caption;
    return nullptr;
}

// Files

bool BrixTools::fileAccess() {
    const RuntimePlatform platform = Application::platform();
    return platform != RuntimePlatform::OSXWebPlayer && platform != RuntimePlatform::WindowsWebPlayer;
}

static String GetDataPath(const String& fileName) {
    const String folder = Application::persistentDataPath();
    if (String::IsNullOrEmpty(folder)) throw IOException("The game has no folder for '" + fileName + "'.");
    if (String::IsNullOrEmpty(fileName) || fileName.Split(u"/").Contains(".."))
        throw ArgumentException("'" + fileName + "' is no name of a file inside the game's data folder.");
    return folder + FixedTexts::kPathSeparator + fileName;
}

bool BrixTools::Save(const String& fileName, const Array<uint8_t>* bytes) {
    if (!fileAccess()) return false;
    try {
        if (bytes)
            File::Replace(GetDataPath(fileName), *bytes);
        else
            File::Delete(GetDataPath(fileName));
        return true;
    } catch (const Exception& failure) {
        Debug::LogError(failure.message);
        return false;
    }
}

std::optional<Array<uint8_t>> BrixTools::Load(const String& fileName) {
    if (!fileAccess()) return std::nullopt;
    try {
        if (const String path = GetDataPath(fileName); File::Exists(path)) return File::ReadAllBytes(path);
    } catch (const Exception& failure) { Debug::LogError(failure.message); }
    return std::nullopt;
}

} // namespace UlmarEngine::Brix
