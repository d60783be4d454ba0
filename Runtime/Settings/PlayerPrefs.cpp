#include "Runtime/Settings/PlayerPrefs.h"
#include "Platform/App/Machine.h"
#include "Runtime/Core/Preferences.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Core/Text/Hexadecimal.h"
#include "Runtime/Core/Text/Unicode.h"
#include "Runtime/Core/ThreadID.h"
#include <algorithm>
#include <cassert>

using App::GetPreferences;

/// Strings of a property list must be well-formed UTF-8 without zero bytes.
static bool FitsAString(std::string_view text) {
    if (text.find('\0') != text.npos) return false;
    std::u16string unused;
    return std::ranges::all_of(text, [](char c) { return uint8_t(c) < 0x80; }) || ConvertUTF8ToUTF16(text, unused);
}

/// Keys that are no valid strings are stored in hexadecimal after an "@", which no other key contains.
static std::string StoredKey(std::string_view key) {
    assert(IsMainThread());
    std::string stored(key);
    std::replace(stored.begin(), stored.end(), '@', '_');
    return FitsAString(stored) ? stored : "@" + BytesToHexString(stored.data(), stored.size());
}
static const App::Property& Find(std::string_view key) { return GetPreferences().Get(StoredKey(key)); }

namespace PlayerPrefs {
void SetInt(std::string_view key, int32_t value) { GetPreferences().Set(StoredKey(key), {int64_t(value)}); }
void SetFloat(std::string_view key, float value) { GetPreferences().Set(StoredKey(key), {double(value)}); }
void SetString(std::string_view key, std::string_view value) {
    if (FitsAString(value))
        GetPreferences().Set(StoredKey(key), {std::string(value)});
    else
        GetPreferences().Set(StoredKey(key), {App::Property::Data(value.begin(), value.end())});
}

int32_t GetInt(std::string_view key, int32_t otherwise) {
    const App::Property& stored = Find(key);
    if (const bool* flag = stored.As<bool>()) return *flag;
    const int64_t* number = stored.As<int64_t>();
    return number ? int32_t(*number) : otherwise;
}
float GetFloat(std::string_view key, float otherwise) {
    const double* number = Find(key).As<double>();
    return number ? float(*number) : otherwise;
}
std::string GetString(std::string_view key, std::string_view otherwise) {
    return FindString(key).value_or(std::string(otherwise));
}
std::optional<std::string> FindString(std::string_view key) {
    const App::Property& stored = Find(key);
    if (const auto* bytes = stored.As<App::Property::Data>()) return std::string(bytes->begin(), bytes->end());
    if (const auto* text = stored.As<std::string>()) return *text;
    return {};
}

bool HasKey(std::string_view key) { return !Find(key).IsNone(); }
void DeleteKey(std::string_view key) { GetPreferences().Remove(StoredKey(key)); }
void DeleteAll() {
    App::Preferences& preferences = GetPreferences();
    while (!preferences.GetAll().empty()) preferences.Remove(std::string(preferences.GetAll().begin()->first));
}

static std::optional<double> s_SyncTime; // when waiting changes are due to be written, by the machine's clock
static bool s_HasFailed;                 // the last attempt failed, which is reported once

static void NoteAttempt(bool isWritten) {
    s_SyncTime.reset();
    if (!isWritten && !s_HasFailed)
        ReportError("The preferences could not be written. They are kept until the next attempt, or the game's end.");
    s_HasFailed = !isWritten;
}

void Sync() { NoteAttempt(GetPreferences().Synchronize()); }

void SyncWhenDue() {
    constexpr double kDelaySeconds = 2; // collects the changes
    if (!GetPreferences().HasUnsavedChanges()) return;
    const double now = App::Machine::Current().GetTime();
    if (!s_SyncTime) s_SyncTime = now + kDelaySeconds;
    if (now >= *s_SyncTime) NoteAttempt(GetPreferences().BeginSynchronizing());
}

namespace {
struct CorePreferences final : IPreferences {
    CorePreferences() { installed = this; }
    std::string GetString(std::string_view key, std::string_view otherwise) override {
        return PlayerPrefs::GetString(key, otherwise);
    }
    void SetString(std::string_view key, std::string_view value) override { PlayerPrefs::SetString(key, value); }
};
std::optional<CorePreferences> s_CorePreferences;
} // namespace
void Install() {
    s_CorePreferences.emplace();
    s_SyncTime.reset();
    s_HasFailed = false;
}
void Uninstall() { s_CorePreferences.reset(); }
} // namespace PlayerPrefs
