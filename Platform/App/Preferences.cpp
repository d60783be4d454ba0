/*
 * Holds the preferences in memory as a dictionary, read once by Open; changes reach the file only
 * when Synchronize is called.
 */
#include "Platform/App/Preferences.h"

namespace App {
void Preferences::Open(std::string path) {
    m_Path = std::move(path);
    Property stored = ReadProperties(m_Path);
    // A file without a dictionary at its root leaves the present values in place.
    if (auto* values = std::get_if<Property::Dictionary>(&stored.value)) m_Values = std::move(*values);
    m_Changed = false;
}

const Property& Preferences::Get(std::string_view key) const {
    static const Property s_None;
    auto entry = m_Values.find(key);
    return entry == m_Values.end() ? s_None : entry->second;
}

void Preferences::Set(std::string_view key, Property value) {
    m_Values.insert_or_assign(std::string(key), std::move(value));
    m_Changed = true;
}

void Preferences::Remove(std::string_view key) {
    if (auto entry = m_Values.find(key); entry != m_Values.end()) {
        m_Values.erase(entry);
        m_Changed = true;
    }
}

bool Preferences::Synchronize() {
    // A failed write keeps m_Changed set, so the next call tries again. Without a path nothing is
    // written, and the result is true.
    if (m_Changed && !m_Path.empty()) m_Changed = !WriteProperties({m_Values}, m_Path);
    return !m_Changed || m_Path.empty();
}
} // namespace App
