/*
 * Maps each cached file to a KS9CachedFile, which in turn maps tags to the positions of their
 * records. Callers share the object by reference, so tags that one reader adds are there for the
 * next. DeleteCachedFile only takes the object out of the map: whoever still holds it keeps the
 * old positions, which may no longer fit the file.
 */
#include "SaveKit/Storage/KS9Cache.h"
#include "ScriptCore/Format.h"

namespace UlmarEngine::SaveKit {

KS9Tag KS9CachedFile::GetTag(const String& tag) const {
    const KS9Tag* found = tagCache.Find(tag);
    return found ? *found : KS9Tag{.isNull = true};
}

KS9Tag KS9CachedFile::AddOrUpdateTag(const String& tag, int64_t position, int64_t settingsPosition,
                                     int64_t nextTagPosition) {
    AddTag({tag, position, settingsPosition, nextTagPosition});
    return GetTag(tag);
}

void KS9CachedFile::RenameTag(const String& oldTag, const String& newTag) {
    // A copy, because the entry it comes from is gone after Remove.
    const KS9Tag record = tagCache[oldTag];
    tagCache.Remove(oldTag);
    tagCache.Set(newTag, record);
}

String KS9CachedFile::ToString() const {
    String text = "";
    for (auto [tag, record] : tagCache)
        text += Format("  {0} at {1}, header at {2}, up to {3}\n", tag, record.position, record.settingsPosition,
                       record.nextTagPosition);
    return text;
}

static Dictionary<String, Ref<KS9CachedFile>> s_FileCaches;

/// The location is part of the key, as a file, a preference and a resource may share a name.
static String GetKey(const KS9Settings& file) {
    // The tag is no part of the key, so settings for two tags of one file share an entry. The full
    // path is used here, so that a relative and an absolute identifier for the same path meet.
    if (file.saveLocation == SaveLocation::File) return "file:" + file.filenameData.filePath;
    return std::to_string(int(file.saveLocation)) + ":" + file.filenameData.playerPrefsPath;
}

Ref<KS9CachedFile> KS9Cache::GetCachedFile(const KS9Settings& file) {
    // With nothing cached, the key isn't even built.
    const Ref<KS9CachedFile>* found = s_FileCaches.Count() > 0 ? s_FileCaches.Find(GetKey(file)) : nullptr;
    return found ? *found : nullptr;
}

Ref<KS9CachedFile> KS9Cache::AddNewCachedFile(const KS9Settings& file) {
    const Ref<KS9CachedFile> cache = New<KS9CachedFile>();
    // Takes the place of an entry that is already there; GetOrCreateCachedFile is the one that
    // keeps it.
    s_FileCaches.Set(GetKey(file), cache);
    return cache;
}

Ref<KS9CachedFile> KS9Cache::GetOrCreateCachedFile(const KS9Settings& file) {
    const Ref<KS9CachedFile> cache = GetCachedFile(file);
    return cache ? cache : AddNewCachedFile(file);
}

bool KS9Cache::DeleteCachedFile(const KS9Settings& file) { return s_FileCaches.Remove(GetKey(file)); }
void KS9Cache::Clear() { s_FileCaches.Clear(); }

String KS9Cache::ToString() {
    String text = "";
    for (auto [path, cache] : s_FileCaches) text += path + "\n" + cache->ToString();
    return text;
}

} // namespace UlmarEngine::SaveKit
