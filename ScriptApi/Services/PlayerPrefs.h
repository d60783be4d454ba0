#pragma once
#include "ScriptApi/Script.h"

namespace UlmarEngine {

struct PlayerPrefsException : Script::Exception {
    explicit PlayerPrefsException(String error) : Exception(std::move(error)) {}
};

/// Numbers and texts that are kept between runs of the game. Reading a value as another type than it was stored with
/// gives the default value. In keys, "@" is the same as "_".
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
    static void DeleteAll(); ///< includes keys that the engine or the shell has stored
    static void Save();      ///< writes immediately; changes are also written automatically
};

} // namespace UlmarEngine
