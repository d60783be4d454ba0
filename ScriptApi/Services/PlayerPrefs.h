#pragma once
#include "ScriptApi/Script.h"

namespace UlmarEngine {

struct PlayerPrefsException : Script::Exception {
    explicit PlayerPrefsException(String error) : Exception(std::move(error)) {}
};

/// Numbers and texts that outlast the game. Each has one type: who asks for another one gets the default value. In keys
/// "@" counts as "_".
struct PlayerPrefs {
    // These throw PlayerPrefsException when the value can't be kept.
    static void SetInt(const String& key, int32_t value);
    static void SetFloat(const String& key, float value);
    static void SetString(const String& key, const String& value);
    static bool TrySetInt(const String& key, int32_t value);
    static bool TrySetFloat(const String& key, float value);
    static bool TrySetSetString(const String& key, const String& value);

    static int32_t GetInt(const String& key, int32_t defaultValue);
    static float GetFloat(const String& key, float defaultValue);
    static String GetString(const String& key, const String& defaultValue = "");
    static bool HasKey(const String& key);
    static void DeleteKey(const String& key);
    static void DeleteAll(); ///< whoever wrote them
    static void Save();      ///< at once; it also happens by itself
};

} // namespace UlmarEngine
