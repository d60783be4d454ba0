#pragma once
#include "SaveKit/KS9File.h"
#include "SaveKit/Records/KS9Reader.h"

namespace UlmarEngine {
class AudioClip;
}

namespace UlmarEngine::SaveKit {

/// Saves and loads, one call a value:
///     KS9::Save(gold, "harbour.sav?tag=gold&encrypt=true");
///     if (KS9::Exists("harbour.sav?tag=gold")) gold = KS9::Load<int>("harbour.sav?tag=gold");
/// A save replaces its tag and keeps the file's others; when it fails, the file is as it was. The identifier's
/// parameters override the settings, which stay unchanged. Docs/Saving.md tells the rest.
struct KS9 {
    using Settings = const KS9Settings&;
    static void Init(); ///< loads the game's defaults, as the first use does

    // Single values and collections (see Shape)
    template <class C> static void Save(const C& param, const String& identifier, Settings settings = {}) {
        KS9Writer writer = KS9Writer::Create(identifier, settings);
        writer.Write(param, writer.settings.tag());
        writer.Save();
    }
    template <class T> static void Save2DArray(const Array2D<T>& param, const auto&... where) { Save(param, where...); }

    template <class C> static C Load(const String& identifier, Settings settings = {}) {
        KS9Reader reader = KS9Reader::Create(identifier, settings);
        return reader.Read<C>(reader.settings.tag());
    }
    template <class T> static Array<T> LoadArray(const auto&... where) { return Load<Array<T>>(where...); }
    template <class T> static Array2D<T> Load2DArray(const auto&... where) { return Load<Array2D<T>>(where...); }
    template <class K, class V> static Dictionary<K, V> LoadDictionary(const auto&... where) {
        return Load<Dictionary<K, V>>(where...);
    }
    template <class T> static List<T> LoadList(const auto&... where) { return Load<List<T>>(where...); }
    template <class T> static HashSet<T> LoadHashSet(const auto&... where) { return Load<HashSet<T>>(where...); }
    template <class T> static Queue<T> LoadQueue(const auto&... where) { return Load<Queue<T>>(where...); }
    template <class T> static Stack<T> LoadStack(const auto&... where) { return Load<Stack<T>>(where...); }

    /// Loads into a component that exists, or into an array or list of them.
    template <class C> static void LoadInto(const String& identifier, const C& c, Settings settings = {}) {
        KS9Reader reader = KS9Reader::Create(identifier, settings);
        reader.ReadInto(reader.settings.tag(), c);
    }
    static KS9Data LoadAll(const String& path, Settings settings = {});

    /// Bytes that are stored as they are, without a record around them, and never encrypted; a text as UTF-8. SaveRaw
    /// replaces all that was stored, AppendRaw adds to its end.
    struct RawData : Bytes {
        RawData(Bytes bytes) : Bytes(std::move(bytes)) {}
        RawData(const String& text);
        RawData(const char* text) : RawData(String(text)) {}
        RawData(const Ref<TextAsset>& asset);
    };
    static void SaveRaw(const RawData& data, const String& identifier, Settings settings = {});
    static void AppendRaw(const RawData& data, const String& identifier, Settings settings = {});
    static Bytes LoadRaw(const String& identifier, Settings settings = {});

    // Pictures and sounds, in files of their own formats
    static void SaveImage(const Ref<Texture2D>& tex, const String& identifier); ///< as PNG
    static Ref<Texture2D> LoadImage(const String& path);
    static Ref<Texture2D> LoadImage(const Bytes& bytes);
    static Ref<AudioClip> LoadAudio(const String& path);

    // See KS9File
    static bool Exists(const String& identifier, Settings settings = {});
    static void Delete(const String& identifier, Settings settings = {});
    static void Rename(const String& identifier, const String& newIdentifier, Settings settings = {});
    static Array<String> GetFiles(const String& identifier, Settings settings = {});
    static Array<String> GetFiles(const String& identifier, const String& pattern);
    static Array<String> GetFolders(const String& identifier, Settings settings = {});
    static Array<String> GetTags(const String& identifier, Settings settings = {});
    static void DeleteDefaultFolder(); ///< or all preferences, the game's own too, when they are the default location
    static void CacheFile(const String& identifier); ///< finds its tags without a scan, until it changes
};

} // namespace UlmarEngine::SaveKit
