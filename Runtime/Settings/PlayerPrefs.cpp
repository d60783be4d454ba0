#include "Runtime/Settings/PlayerPrefs.h"
#include "Platform/App/Preferences.h"
#include "Runtime/Core/Preferences.h"
#include "Runtime/Core/Report.h"
#include <algorithm>
#include <optional>

using App::GetPreferences;

static std::string StoredKey(std::string_view key) {
    std::string stored(key);
    std::replace(stored.begin(), stored.end(), '@', '_');
    return stored;
}
static const App::Property& Find(std::string_view key) { return GetPreferences().Get(StoredKey(key)); }

namespace PlayerPrefs {
void SetInt(std::string_view key, int32_t value) { GetPreferences().Set(StoredKey(key), {int64_t(value)}); }
void SetFloat(std::string_view key, float value) { GetPreferences().Set(StoredKey(key), {double(value)}); }
void SetString(std::string_view key, std::string_view value) {
    GetPreferences().Set(StoredKey(key), {std::string(value)});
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
    const std::string* text = Find(key).As<std::string>();
    return text ? *text : std::string(otherwise);
}

bool HasKey(std::string_view key) { return !Find(key).IsNone(); }
void DeleteKey(std::string_view key) { GetPreferences().Remove(StoredKey(key)); }
void DeleteAll() {
    App::Preferences& preferences = GetPreferences();
    while (!preferences.GetAll().empty()) preferences.Remove(std::string(preferences.GetAll().begin()->first));
}
void Sync() {
    if (!GetPreferences().Synchronize())
        ReportError("The preferences could not be written. They are kept until the next attempt, or the game's end.");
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
void Install() { s_CorePreferences.emplace(); }
void Uninstall() { s_CorePreferences.reset(); }
} // namespace PlayerPrefs
