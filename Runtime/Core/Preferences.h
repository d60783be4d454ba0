#pragma once
#include <string>
#include <string_view>

/// The player's preferences, for code below the player, which installs them here.
class IPreferences {
public:
    virtual ~IPreferences() {
        if (installed == this) installed = nullptr;
    }
    virtual std::string GetString(std::string_view key, std::string_view otherwise) = 0;
    virtual void SetString(std::string_view key, std::string_view value) = 0;
    static inline IPreferences* installed = nullptr;
};

// While no preferences are installed, nothing is stored and every key is missing.

std::string GetStringPreference(std::string_view key); // empty when the key holds no text
void SetStringPreference(std::string_view key, std::string_view value);
bool GetBoolPreference(std::string_view key, bool otherwise); // stored as "yes" and "no"
void SetBoolPreference(std::string_view key, bool value);
