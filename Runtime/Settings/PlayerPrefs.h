#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

/// The player's preferences: integers, floats and texts that are kept when the game ends. Each has one type; reading it
/// as another type returns `otherwise`. In keys, "@" counts as "_". Main thread only.
namespace PlayerPrefs {
void SetInt(std::string_view key, int32_t value);
void SetFloat(std::string_view key, float value);
void SetString(std::string_view key, std::string_view value);
int32_t GetInt(std::string_view key, int32_t otherwise);
float GetFloat(std::string_view key, float otherwise);
std::string GetString(std::string_view key, std::string_view otherwise);
std::optional<std::string> FindString(std::string_view key);
bool HasKey(std::string_view key);
void DeleteKey(std::string_view key);
void DeleteAll();
void Sync();        // writes changes to the disk
void SyncWhenDue(); // called every frame: writes changes within seconds, in case the process is killed

/// Make the preferences available to code below the player: see Runtime/Core/Preferences.h.
void Install();
void Uninstall();
} // namespace PlayerPrefs
