/*
 * Keeps settings in memory and notes which keys change, so that saving can merge just those into
 * what the file holds by then. Synchronize writes on the calling thread, while BeginSynchronizing
 * hands copies to another one, whose future brings back the keys that failed. EndSynchronizing
 * collects that result and returns the keys to m_ChangedKeys for the next attempt.
 */
#include "Platform/App/System/Preferences.h"
#include "Platform/App/System/MoveAside.h"
#include "Platform/App/System/ReplaceFile.h"
#include <filesystem>
#include <utility>

namespace App {
static bool IsMissing(const std::string& path) {
    std::error_code error;
    return std::filesystem::status(path, error).type() == std::filesystem::file_type::not_found;
}

std::string Preferences::Open(std::string path) {
    EndSynchronizing();
    m_Path = std::move(path);
    m_ChangedKeys.clear();
    Property stored = ReadProperties(m_Path);
    if (auto* values = std::get_if<Property::Dictionary>(&stored.value)) {
        m_Values = std::move(*values);
        return "";
    }
    if (IsMissing(m_Path)) return "";
    const std::string problem = "The preferences in " + m_Path + " can't be read, and the game starts without them. ";
    if (const std::string aside = MoveAside(m_Path); !aside.empty()) return problem + "They are kept as " + aside + ".";
    // Without a path HasUnsavedChanges stays false, so neither way of saving touches the file.
    m_Path.clear();
    return problem + "The file stays as it is: nothing will be saved until it is mended or removed.";
}

const Property& Preferences::Get(std::string_view key) const {
    static const Property s_None;
    auto entry = m_Values.find(key);
    return entry == m_Values.end() ? s_None : entry->second;
}

void Preferences::Set(std::string_view key, Property value) {
    // Get also returns none for a missing key, so a none is stored without this comparison.
    if (!value.IsNone() && Get(key) == value) return; // games set the same value every frame
    m_Values.insert_or_assign(std::string(key), std::move(value));
    m_ChangedKeys.emplace(key);
}

void Preferences::Remove(std::string_view key) {
    if (auto entry = m_Values.find(key); entry != m_Values.end()) {
        m_ChangedKeys.emplace(key);
        m_Values.erase(entry);
    }
}

bool Preferences::Write(const std::string& path, const Property::Dictionary& values, const Keys& changedKeys) {
    // Held from reading to replacing, or another program's changes made in between would be lost.
    const FileLock lock(path);
    Property all = ReadProperties(path);
    if (auto* stored = std::get_if<Property::Dictionary>(&all.value)) {
        for (const std::string& key : changedKeys) {
            // insert keeps an existing entry, so the old one goes first; a key that values lacks
            // was removed and stays erased.
            stored->erase(key);
            if (auto entry = values.find(key); entry != values.end()) stored->insert(*entry);
        }
    } else {
        if (!IsMissing(path) && MoveAside(path).empty()) return false;
        // With no stored values to merge into, write the lot, not just the changed keys.
        all.value = values;
    }
    return WriteProperties(all, path);
}

bool Preferences::EndSynchronizing() {
    if (!m_Writing.valid()) return true;
    // Waits for the thread if need be and leaves m_Writing invalid, so a result is taken once.
    Keys failed = m_Writing.get();
    const bool isWritten = failed.empty();
    m_ChangedKeys.merge(failed);
    return isWritten;
}

bool Preferences::Synchronize() {
    EndSynchronizing();
    if (!HasUnsavedChanges()) return true;
    if (!Write(m_Path, m_Values, m_ChangedKeys)) return false;
    m_ChangedKeys.clear();
    return true;
}

bool Preferences::BeginSynchronizing() {
    // A write is still under way: newer changes stay in m_ChangedKeys until a later call.
    if (m_Writing.valid() && m_Writing.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return true;
    const bool isWritten = EndSynchronizing();
    if (HasUnsavedChanges())
        m_Writing =
            std::async(std::launch::async, [path = m_Path, values = m_Values, keys = std::exchange(m_ChangedKeys, {})] {
                return Write(path, values, keys) ? Keys() : keys;
            });
    return isWritten;
}
} // namespace App
