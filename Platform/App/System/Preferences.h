#pragma once
#include "Platform/App/Property.h"
#include <set>

namespace App {
/// The user's settings for this program: kept in memory, and in a file that is replaced as a whole. Programs that run
/// at the same time may share the file: each writes only what it has changed, and sees the others' changes when it
/// opens the file again.
class Preferences {
public:
    /// Reads the file, and writes to it from now on. Without one they last as long as the process.
    /// A file that can't be read is never overwritten; the result then says what became of it, and is empty otherwise.
    std::string Open(std::string path);

    const Property& Get(std::string_view key) const; // none when it is missing
    void Set(std::string_view key, Property value);
    void Remove(std::string_view key);
    const Property::Dictionary& GetAll() const { return m_Values; }

    bool HasUnsavedChanges() const { return !m_ChangedKeys.empty() && !m_Path.empty(); }
    bool Synchronize(); // false when they could not be written; they are kept for the next time

private:
    Property::Dictionary m_Values;
    std::set<std::string, std::less<>> m_ChangedKeys; // set or removed since the file was written
    std::string m_Path;
};
Preferences& GetPreferences();
} // namespace App
