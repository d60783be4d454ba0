#pragma once
#include "Platform/App/Property.h"
#include <future>
#include <set>

namespace App {
/// The user's settings for this program: kept in memory, and in a file that is replaced as a whole. Programs that run
/// at the same time may share the file: each writes only what it has changed, and sees the others' changes when it
/// opens the file again.
class Preferences {
public:
    /// Reads the file, which Synchronize then writes. Preferences that were never opened last as long as the process.
    /// A file that can't be read is never overwritten. Returns what became of such a file, or an empty text.
    std::string Open(std::string path);

    const Property& Get(std::string_view key) const; // none if it is missing
    void Set(std::string_view key, Property value);
    void Remove(std::string_view key);
    const Property::Dictionary& GetAll() const { return m_Values; }

    bool HasUnsavedChanges() const { return !m_Path.empty() && (!m_ChangedKeys.empty() || m_Writing.valid()); }
    bool Synchronize(); // false if writing failed; the changes stay for the next call
    /// Has another thread write, for a game that can't wait for the disk. Returns false if the last such attempt
    /// failed.
    bool BeginSynchronizing();

private:
    using Keys = std::set<std::string, std::less<>>;
    static bool Write(const std::string& path, const Property::Dictionary& values, const Keys& changedKeys);
    bool EndSynchronizing();

    Property::Dictionary m_Values;
    Keys m_ChangedKeys; // set or removed since they were last written
    std::string m_Path;
    std::future<Keys> m_Writing; // the other thread's, with the keys that it could not write
};
Preferences& GetPreferences();
} // namespace App
