#include "Platform/App/System/Preferences.h"
#include "Platform/App/System/MoveAside.h"
#include "Platform/App/System/ReplaceFile.h"
#include <filesystem>

namespace App {
static bool IsMissing(const std::string& path) {
    std::error_code error;
    return std::filesystem::status(path, error).type() == std::filesystem::file_type::not_found;
}

std::string Preferences::Open(std::string path) {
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
    m_Path.clear();
    return problem + "The file stays as it is: nothing will be saved until it is mended or removed.";
}

const Property& Preferences::Get(std::string_view key) const {
    static const Property s_None;
    auto entry = m_Values.find(key);
    return entry == m_Values.end() ? s_None : entry->second;
}

void Preferences::Set(std::string_view key, Property value) {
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

bool Preferences::Synchronize() {
    if (!HasUnsavedChanges()) return true;
    const FileLock lock(m_Path);
    Property all = ReadProperties(m_Path);
    if (auto* stored = std::get_if<Property::Dictionary>(&all.value)) {
        for (const std::string& key : m_ChangedKeys) {
            stored->erase(key);
            if (auto entry = m_Values.find(key); entry != m_Values.end()) stored->insert(*entry);
        }
    } else {
        if (!IsMissing(m_Path) && MoveAside(m_Path).empty()) return false;
        all.value = m_Values;
    }
    if (!WriteProperties(all, m_Path)) return false;
    m_ChangedKeys.clear();
    return true;
}
} // namespace App
