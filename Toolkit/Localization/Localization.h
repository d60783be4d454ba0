#pragma once
#include "ScriptApi/Resources/TextAsset.h"
#include "ScriptCore/Dictionary.h"
#include "ScriptCore/Format.h"
#include "ScriptCore/Stream.h"

namespace UlmarEngine::Brix {

/// The game's texts by key, in the chosen language (the file formats are in Docs/Toolkit.md). They come from one
/// CSV table with a column for each language or, failing that, from a "key = value" text named after the language, and
/// are loaded on first use. The choice is kept in the preferences; a change is broadcast to every UI root as
/// OnLocalize.
class Localization {
public:
    using LoadFunction = Delegate<Bytes(const String& path)>; ///< returns nothing if there is no such text
    using OnLocalizeNotification = Delegate<void()>;
    using Table = Dictionary<String, Array<String>>; ///< each key's texts, in the order of knownLanguages

    static void Describe(Description<Localization>& type);

    static inline LoadFunction loadFunction; ///< takes the place of Resources::Load; install it before the first use
    static inline OnLocalizeNotification onLocalize;
    static inline bool localizationHasBeenSet;

    // --- Texts
    /// A replacement, else the current language's text, else the first language's, else the key. While a finger or a
    /// controller is in use, a key with that scheme's suffix comes first. Null when there is no data at all.
    static String Get(const String& key);
    static String Localize(const String& key) { return Get(key); }
    template <class... A> static String Format(const String& key, const A&... parameters) {
        return Script::Format(Get(key), parameters...);
    }
    static bool Exists(const String& key);
    static bool isActive() { return true; }
    static void ReplaceKey(const String& key, const String& val); ///< an empty text ends the replacement
    static void ClearReplacements() { mReplacement.Clear(); }

    // --- Languages
    static const Array<String>& knownLanguages();
    static bool HasLanguage(const String& languageName) { return mLanguages.Contains(languageName); }
    static String language();
    static void SetLanguage(String language);
    static bool LoadAndSelect(String value);
    static bool SelectLanguage(String language); ///< returns false if the table lacks the language

    // --- Data
    static Table& dictionary();
    static void SetDictionary(const Table* table); ///< null has the table loaded again on the next use
    static bool LoadDictionary(const String& value);
    /// Replaces the table, or merges languages and keys into it.
    static bool LoadCSV(const Bytes& bytes, bool merge = false);
    static bool LoadCSV(const Ref<TextAsset>& asset, bool merge = false) { return LoadCSV(asset->bytes(), merge); }
    // Texts in a single language.
    static void Load(const Ref<TextAsset>& asset) { Set(asset->name(), asset->bytes()); }
    static void Set(const String& languageName, const Bytes& bytes);
    static void Set(const String& languageName, Dictionary<String, String> dictionary);
    static void Set(const String& key, const String& value) { mOldDictionary.Set(key, value); }

private:
    static void ResetStatics();
    static void LoadOnFirstUse();
    static void AddLanguage(const String& languageName);
    static void AddCSV(const List<String>& row, const List<int>& columns, bool isMerging);
    static void NotifyOfTable();
    static void Announce();
    static const String* FindVariant(const String& key);

    static inline Array<String> mLanguages;
    static inline Table mDictionary;
    static inline Dictionary<String, String> mOldDictionary, mReplacement;
    static inline String mLanguage;
    static inline int mLanguageIndex = -1; ///< the current language's index in mLanguages; -1 if not known
    static inline bool mMerging; ///< listeners are told of a new table: tables that they load are merged silently
};

} // namespace UlmarEngine::Brix
