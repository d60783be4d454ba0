#include "Runtime/Bindings/Settings/BindSettings.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Settings/PlayerPrefs.h"
#include "Runtime/Settings/PlayerSettings.h"
#include "Runtime/Settings/TimeManager.h"
#include "ScriptCore/String.h"

using Script::String;

static void BindTimeNatives(Script::NativeBinder& binder) {
    binder.Bind(
        "UlmarEngine.Time::get_time", +[] { return float(GetTimeManager().GetTime()); });
    binder.Bind(
        "UlmarEngine.Time::get_deltaTime", +[] { return GetTimeManager().GetDeltaTime(); });
    binder.Bind(
        "UlmarEngine.Time::get_unscaledTime", +[] { return float(GetTimeManager().GetUnscaledTime()); });
    binder.Bind(
        "UlmarEngine.Time::get_unscaledDeltaTime", +[] { return float(GetTimeManager().GetUnscaledDeltaTime()); });
    binder.Bind(
        "UlmarEngine.Time::get_timeScale", +[] { return GetTimeManager().GetTimeScale(); });
    binder.Bind(
        "UlmarEngine.Time::set_timeScale", +[](float scale) { GetTimeManager().SetTimeScale(scale); });
    binder.Bind(
        "UlmarEngine.Time::get_frameCount", +[]() -> int32_t { return GetTimeManager().GetFrameCount(); });
    binder.Bind(
        "UlmarEngine.Time::get_realtimeSinceStartup",
        +[] { return float(GetTimeManager().GetRealtimeSinceStartup()); });
}

static void BindPlayerPrefsNatives(Script::NativeBinder& binder) {
    // The TrySet functions return true, since storing can't fail.
    binder.Bind(
        "UlmarEngine.PlayerPrefs::TrySetInt", +[](const String& key, int32_t value) {
            PlayerPrefs::SetInt(key.Utf8(), value);
            return true;
        });
    binder.Bind(
        "UlmarEngine.PlayerPrefs::TrySetFloat", +[](const String& key, float value) {
            PlayerPrefs::SetFloat(key.Utf8(), value);
            return true;
        });
    binder.Bind(
        "UlmarEngine.PlayerPrefs::TrySetSetString", +[](const String& key, const String& value) {
            PlayerPrefs::SetString(key.Utf8(), value.Utf8());
            return true;
        });
    binder.Bind(
        "UlmarEngine.PlayerPrefs::GetInt",
        +[](const String& key, int32_t otherwise) { return PlayerPrefs::GetInt(key.Utf8(), otherwise); });
    binder.Bind(
        "UlmarEngine.PlayerPrefs::GetFloat",
        +[](const String& key, float otherwise) { return PlayerPrefs::GetFloat(key.Utf8(), otherwise); });
    binder.Bind(
        "UlmarEngine.PlayerPrefs::GetString", +[](const String& key, const String& otherwise) {
            const std::optional<std::string> stored = PlayerPrefs::FindString(key.Utf8());
            return stored ? String(*stored) : otherwise; // not converted, since it may be null
        });
    binder.Bind(
        "UlmarEngine.PlayerPrefs::HasKey", +[](const String& key) { return PlayerPrefs::HasKey(key.Utf8()); });
    binder.Bind(
        "UlmarEngine.PlayerPrefs::DeleteKey", +[](const String& key) { PlayerPrefs::DeleteKey(key.Utf8()); });
    binder.Bind("UlmarEngine.PlayerPrefs::DeleteAll", PlayerPrefs::DeleteAll);
    binder.Bind("UlmarEngine.PlayerPrefs::Save", PlayerPrefs::Sync);
}

static void BindSettingsNatives(Script::NativeBinder& binder) {
    BindTimeNatives(binder);
    BindPlayerPrefsNatives(binder);
    binder.Bind(
        "UlmarEngine.QualitySettings::get_activeColorSpace", +[]() -> int32_t { return GetActiveColorSpace(); });
}

void BindSettings() { BindNatives(BindSettingsNatives); }
