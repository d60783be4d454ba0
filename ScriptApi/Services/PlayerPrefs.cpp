/*
 * Passes preferences between scripts and the engine's store, which is reached through functions
 * bound by name. Writing comes in two forms: the Try methods return the engine's answer as a bool,
 * and the Set methods call them and turn false into a PlayerPrefsException. Reads, deletions and
 * saving go straight to the engine, and no value is cached here.
 */
#include "ScriptApi/Services/PlayerPrefs.h"

namespace UlmarEngine {
namespace {
Native<bool(const String&, int32_t)> trySetInt{"UlmarEngine.PlayerPrefs::TrySetInt"};
Native<bool(const String&, float)> trySetFloat{"UlmarEngine.PlayerPrefs::TrySetFloat"};
Native<bool(const String&, const String&)> trySetSetString{"UlmarEngine.PlayerPrefs::TrySetSetString"};
Native<int32_t(const String&, int32_t)> getInt{"UlmarEngine.PlayerPrefs::GetInt"};
Native<float(const String&, float)> getFloat{"UlmarEngine.PlayerPrefs::GetFloat"};
Native<String(const String&, const String&)> getString{"UlmarEngine.PlayerPrefs::GetString"};
Native<bool(const String&)> hasKey{"UlmarEngine.PlayerPrefs::HasKey"};
Native<void(const String&)> deleteKey{"UlmarEngine.PlayerPrefs::DeleteKey"};
Native<void()> deleteAll{"UlmarEngine.PlayerPrefs::DeleteAll"};
Native<void()> save{"UlmarEngine.PlayerPrefs::Save"};

// Names the key but not the value: for the key "level" the text is "The preference 'level' could
// not be stored."
void ThrowUnless(bool isKept, const String& key) {
    if (!isKept) throw PlayerPrefsException("The preference '" + key + "' could not be stored.");
}
} // namespace

void PlayerPrefs::SetInt(const String& key, int32_t value) { ThrowUnless(TrySetInt(key, value), key); }
void PlayerPrefs::SetFloat(const String& key, float value) { ThrowUnless(TrySetFloat(key, value), key); }
void PlayerPrefs::SetString(const String& key, const String& value) { ThrowUnless(TrySetSetString(key, value), key); }
bool PlayerPrefs::TrySetInt(const String& key, int32_t value) { return trySetInt(key, value); }
bool PlayerPrefs::TrySetFloat(const String& key, float value) { return trySetFloat(key, value); }
bool PlayerPrefs::TrySetSetString(const String& key, const String& value) { return trySetSetString(key, value); }

// The default goes along to the engine, which chooses between it and the stored value. HasKey
// tells a stored value from a default that equals it.
int32_t PlayerPrefs::GetInt(const String& key, int32_t defaultValue) { return getInt(key, defaultValue); }
float PlayerPrefs::GetFloat(const String& key, float defaultValue) { return getFloat(key, defaultValue); }
String PlayerPrefs::GetString(const String& key, const String& defaultValue) { return getString(key, defaultValue); }
bool PlayerPrefs::HasKey(const String& key) { return hasKey(key); }
void PlayerPrefs::DeleteKey(const String& key) { deleteKey(key); }
void PlayerPrefs::DeleteAll() { deleteAll(); }
void PlayerPrefs::Save() { save(); }

} // namespace UlmarEngine
