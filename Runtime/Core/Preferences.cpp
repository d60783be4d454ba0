#include "Runtime/Core/Preferences.h"

std::string GetStringPreference(std::string_view key) {
    return IPreferences::installed ? IPreferences::installed->GetString(key, "") : "";
}

void SetStringPreference(std::string_view key, std::string_view value) {
    if (IPreferences::installed) IPreferences::installed->SetString(key, value);
}

bool GetBoolPreference(std::string_view key, bool otherwise) {
    std::string value = GetStringPreference(key);
    return value == "yes" || (otherwise && value != "no");
}

void SetBoolPreference(std::string_view key, bool value) { SetStringPreference(key, value ? "yes" : "no"); }
