#include "Toolkit/Localization/Localization.h"
#include "ScriptApi/Resources/Resources.h"
#include "ScriptApi/Services/Debug.h"
#include "ScriptApi/Services/PlayerPrefs.h"
#include "Toolkit/Core/FixedTexts.h"
#include "Toolkit/Events/UICamera.h"
#include "Toolkit/Layout/UIRoot.h"
#include "Toolkit/Localization/ByteReader.h"

namespace UlmarEngine::Brix {

void Localization::Describe(Description<Localization>& type) {
    type.Struct("Localization");
    type.ResetStatics(ResetStatics);
}

void Localization::ResetStatics() {
    loadFunction = nullptr;
    onLocalize = nullptr;
    localizationHasBeenSet = mMerging = false;
    mLanguages = {};
    mDictionary.Clear();
    mOldDictionary.Clear();
    mReplacement.Clear();
    mLanguage = nullptr;
    mLanguageIndex = -1;
}

static String GetStoredLanguage(const String& fallback = FixedTexts::kDefaultLanguage) {
    return PlayerPrefs::GetString(FixedTexts::kLanguageKey, fallback);
}

// ---- Loading

static Bytes LoadBytes(const String& name) {
    if (Localization::loadFunction != nullptr) return Localization::loadFunction(name);
    const Ref<TextAsset> asset = Resources::Load<TextAsset>(name);
    return asset ? asset->bytes() : Bytes();
}

void Localization::LoadOnFirstUse() {
    if (!localizationHasBeenSet) LoadDictionary(GetStoredLanguage());
}

bool Localization::LoadDictionary(const String& value) {
    if (!localizationHasBeenSet) {
        const Bytes table = LoadBytes(FixedTexts::kLanguageTable);
        localizationHasBeenSet = true;
        if (LoadCSV(table)) return true;
    }
    const String languageName = String::IsNullOrEmpty(value) ? mLanguage : value;
    const Bytes bytes = String::IsNullOrEmpty(languageName) ? Bytes() : LoadBytes(languageName);
    if (bytes.empty()) return false;
    Set(languageName, bytes);
    return true;
}

Localization::Table& Localization::dictionary() {
    LoadOnFirstUse();
    return mDictionary;
}

void Localization::SetDictionary(const Table* table) {
    localizationHasBeenSet = table != nullptr;
    mDictionary = table ? *table : Table();
}

bool Localization::LoadCSV(const Bytes& bytes, bool merge) {
    ByteReader reader(bytes);
    const List<String>* header = reader.ReadCSV();
    if (!header || header->Count() < 2) return false;
    const Array<String> languages(header->begin() + 1, header->end());

    if (String::IsNullOrEmpty(mLanguage)) localizationHasBeenSet = false;
    const bool isMerging = localizationHasBeenSet && (merge || mMerging) && !mLanguages.empty();
    List<int> columns;
    if (isMerging) {
        for (const String& languageName : languages) {
            if (!HasLanguage(languageName)) AddLanguage(languageName);
            columns.Add(mLanguages.IndexOf(languageName));
        }
    } else {
        mDictionary.Clear();
        mLanguages = languages;
        if (!std::exchange(localizationHasBeenSet, true)) mLanguage = GetStoredLanguage(languages[0]);
        mLanguageIndex = mLanguages.IndexOf(mLanguage);
        for (int i = 0; i < languages.Count(); ++i) columns.Add(i);
    }
    for (const List<String>* row; (row = reader.ReadCSV()) && !row->empty();) AddCSV(*row, columns, isMerging);

    if (!mMerging) NotifyOfTable();
    return true;
}

/// The new language begins with the first language's texts.
void Localization::AddLanguage(const String& languageName) {
    mLanguages.Add(languageName);
    for (auto [key, texts] : mDictionary) texts.resize(mLanguages.size(), texts.empty() ? String() : String(texts[0]));
}

/// `columns` tells for each cell after the key which language it is in.
void Localization::AddCSV(const List<String>& row, const List<int>& columns, bool isMerging) {
    if (row.Count() < 2 || String::IsNullOrEmpty(row[0])) return;
    const String& key = row[0];
    const bool isKnown = mDictionary.ContainsKey(key);
    if (isKnown && !isMerging) Debug::LogWarning("The language table has the key '" + key + "' more than once.");
    if (!isKnown || !isMerging) mDictionary.Set(key, {});

    Array<String>& texts = mDictionary[key];
    texts.resize(mLanguages.size());
    for (int i = 0; i < std::min(columns.Count(), row.Count() - 1); ++i) texts[columns[i]] = row[i + 1];
}

void Localization::NotifyOfTable() {
    if (onLocalize == nullptr) return;
    struct Notifying {
        OnLocalizeNotification listeners = std::exchange(onLocalize, nullptr);
        Notifying() { mMerging = true; }
        ~Notifying() {
            onLocalize = listeners += onLocalize; // with listeners that were added during the call
            mMerging = false;
        }
    } notifying;
    notifying.listeners();
}

void Localization::Set(const String& languageName, const Bytes& bytes) {
    Set(languageName, ByteReader(bytes).ReadDictionary());
}

void Localization::Set(const String& languageName, Dictionary<String, String> dictionary) {
    mLanguage = languageName;
    mLanguages = {mLanguage};
    mLanguageIndex = -1;
    mOldDictionary = std::move(dictionary);
    localizationHasBeenSet = true;
    Announce();
}

// ---- Languages

const Array<String>& Localization::knownLanguages() {
    LoadOnFirstUse();
    return mLanguages;
}

String Localization::language() {
    if (String::IsNullOrEmpty(mLanguage)) {
        mLanguage = GetStoredLanguage();
        LoadAndSelect(mLanguage);
    }
    return mLanguage;
}

void Localization::SetLanguage(String language) {
    if (mLanguage == language) return;
    mLanguage = language;
    LoadAndSelect(language);
}

bool Localization::LoadAndSelect(String value) {
    if (!String::IsNullOrEmpty(value)) {
        if (mDictionary.Count() == 0 && !LoadDictionary(value)) return false;
        if (SelectLanguage(value)) return true;
    }
    if (mOldDictionary.Count() > 0) return true;
    if (String::IsNullOrEmpty(value)) PlayerPrefs::DeleteKey(FixedTexts::kLanguageKey);
    return false;
}

bool Localization::SelectLanguage(String language) {
    mLanguageIndex = mDictionary.Count() > 0 ? mLanguages.IndexOf(language) : -1;
    if (mLanguageIndex < 0) return false;
    mOldDictionary.Clear();
    mLanguage = language;
    Announce();
    return true;
}

void Localization::Announce() {
    PlayerPrefs::SetString(FixedTexts::kLanguageKey, mLanguage);
    if (onLocalize != nullptr) onLocalize();
    UIRoot::Broadcast(FixedTexts::kLocalizeMessage);
}

// ---- Texts

void Localization::ReplaceKey(const String& key, const String& val) {
    if (String::IsNullOrEmpty(val))
        mReplacement.Remove(key);
    else
        mReplacement.Set(key, val);
}

/// The key's text for the current control scheme, which may be empty, or null if it has none.
const String* Localization::FindVariant(const String& key) {
    const UICamera::ControlScheme scheme = UICamera::currentScheme();
    if (scheme == UICamera::ControlScheme::Mouse) return nullptr;
    const bool isTouch = scheme == UICamera::ControlScheme::Touch;
    const String variant = key + (isTouch ? FixedTexts::kTouchKeySuffix : FixedTexts::kControllerKeySuffix);
    if (const String* replacement = mReplacement.Find(variant)) return replacement;
    if (const Array<String>* texts = mDictionary.Find(variant); texts && mLanguageIndex < texts->Count())
        return &(*texts)[mLanguageIndex];
    return mOldDictionary.Find(variant);
}

String Localization::Get(const String& key) {
    LoadOnFirstUse();
    if (mLanguages.empty()) {
        Debug::LogError(String("There are no texts to localize with: the game needs a resource '") +
                        FixedTexts::kLanguageTable + "', or one named after the language.");
        return nullptr;
    }
    const String wanted = language();
    if (mLanguageIndex < 0) mLanguageIndex = mLanguages.IndexOf(wanted);
    if (mLanguageIndex < 0) {
        mLanguageIndex = 0;
        mLanguage = mLanguages[0];
        Debug::LogWarning("There are no texts in the language '" + wanted + "': '" + mLanguage + "' is used.");
    }
    if (key == nullptr) return key;

    if (const String* variant = FindVariant(key)) return *variant;
    if (const String* replacement = mReplacement.Find(key)) return *replacement;
    if (const Array<String>* texts = mDictionary.Find(key); texts && !texts->empty()) {
        const bool isTranslated = mLanguageIndex < texts->Count() && !String::IsNullOrEmpty((*texts)[mLanguageIndex]);
        return (*texts)[isTranslated ? mLanguageIndex : 0];
    }
    const String* text = mOldDictionary.Find(key);
    return text ? *text : key;
}

bool Localization::Exists(const String& key) {
    if (!localizationHasBeenSet) SetLanguage(GetStoredLanguage());
    const auto has = [](const String& k) { return mDictionary.ContainsKey(k) || mOldDictionary.ContainsKey(k); };
    return key != nullptr && (has(key + FixedTexts::kTouchKeySuffix) || has(key));
}

} // namespace UlmarEngine::Brix
