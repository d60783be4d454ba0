#pragma once
#include "SaveKit/Format/KS9Format.h"
#include "ScriptCore/Dictionary.h"

namespace UlmarEngine::SaveKit {

/// Where the records of one file lie.
class KS9CachedFile : public ScriptObject {
public:
    static void Describe(Description<KS9CachedFile>& type) { type.Class<ScriptObject>("KS9CachedFile"); }

    KS9Tag GetTag(const String& tag) const; ///< its isNull is true when the file has no such tag
    void AddTag(const KS9Tag& record) { tagCache.Set(record.tag, record); }
    KS9Tag AddOrUpdateTag(const String& tag, int64_t position, int64_t settingsPosition, int64_t nextTagPosition);
    bool RemoveTag(const String& tag) { return tagCache.Remove(tag); }
    void RenameTag(const String& oldTag, const String& newTag);
    String ToString() const override;

private:
    Dictionary<String, KS9Tag> tagCache;
};

/// Where the records lie in files that were read with CacheFile, which spares later readers the scan for a tag. A
/// change to a file drops its entry.
struct KS9Cache {
    static Ref<KS9CachedFile> GetCachedFile(const KS9Settings& file); ///< null unless the file is cached
    static Ref<KS9CachedFile> AddNewCachedFile(const KS9Settings& file);
    static Ref<KS9CachedFile> GetOrCreateCachedFile(const KS9Settings& file);
    static bool DeleteCachedFile(const KS9Settings& file);
    static void Clear();
    static String ToString();
};

} // namespace UlmarEngine::SaveKit
