#include "Platform/App/System/Preferences.h"
#include <filesystem>

namespace App {
/// Under a name that no earlier damaged file has. Empty when it can't be moved.
static std::string MoveAside(const std::string& path) {
    std::error_code error;
    std::string aside = path + ".damaged";
    for (int number = 2; std::filesystem::exists(aside, error); ++number)
        aside = path + ".damaged" + std::to_string(number);
    std::filesystem::rename(path, aside, error);
    return error ? "" : aside;
}

std::string Preferences::Open(std::string path) {
    m_Path = std::move(path);
    m_Changed = false;
    Property stored = ReadProperties(m_Path);
    if (auto* values = std::get_if<Property::Dictionary>(&stored.value)) {
        m_Values = std::move(*values);
        return "";
    }
    std::error_code error;
    if (std::filesystem::status(m_Path, error).type() == std::filesystem::file_type::not_found) return "";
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
    m_Changed = true;
}

void Preferences::Remove(std::string_view key) {
    if (auto entry = m_Values.find(key); entry != m_Values.end()) {
        m_Values.erase(entry);
        m_Changed = true;
    }
}

bool Preferences::Synchronize() {
    if (m_Changed && !m_Path.empty()) m_Changed = !WriteProperties({m_Values}, m_Path);
    return !m_Changed || m_Path.empty();
}
} // namespace App
