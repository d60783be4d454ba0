#pragma once
#include "SaveKit/Format/KS9Format.h"
#include "ScriptCore/Dictionary.h"

namespace UlmarEngine::SaveKit {

/// Where the records of one file lie.
class KS9CachedFile : public ScriptObject {
public:
    static void Describe(Description<KS9CachedFile>& type) { type.Class<ScriptObject>("KS9CachedFile"); }

    KS9Tag GetTag(const String& tag) const; ///< a null one when there is none
    void AddTag(const KS9Tag& record) { tagCache.Set(record.tag, record); }
    KS9Tag AddOrUpdateTag(const String& tag, int64_t position, int64_t settingsPosition, int64_t nextTagPosition);
    bool RemoveTag(const String& tag) { return tagCache.Remove(tag); }
    void RenameTag(const String& oldTag, const String& newTag);
    String ToString() const override;

private:
    Dictionary<String, KS9Tag> tagCache;
};

/// Spares readers the scan for a tag, in the files that KS9::CacheFile was asked for. Each change drops that file's.
struct KS9Cache {
    static Ref<KS9CachedFile> GetCachedFile(const KS9Settings& file); ///< null when there is none
    static Ref<KS9CachedFile> AddNewCachedFile(const KS9Settings& file);
    static Ref<KS9CachedFile> GetOrCreateCachedFile(const KS9Settings& file);
    static bool DeleteCachedFile(const KS9Settings& file);
    static void Clear();
    static String ToString();
};

} // namespace UlmarEngine::SaveKit
