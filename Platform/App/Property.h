#pragma once
#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace App {
/// A value of a property list: what the bundle's Info.plist, the preferences and notifications are made of.
struct Property {
    using Data = std::vector<uint8_t>;
    using Array = std::vector<Property>;
    using Dictionary = std::map<std::string, Property, std::less<>>;

    std::variant<std::monostate, bool, int64_t, double, std::string, Data, Array, Dictionary> value;

    bool IsNone() const { return value.index() == 0; }
    template <class T> const T* As() const { return std::get_if<T>(&value); } // null if the value has another type

    /// A dictionary's entry; none if it is missing, or if this is no dictionary.
    const Property& operator[](std::string_view key) const;

    // Convert numbers, booleans and texts that hold one. Anything else gives the value of `otherwise`.
    int64_t ToInt(int64_t otherwise = 0) const;
    bool ToBool(bool otherwise = false) const;
    std::string ToText() const; // empty for any other type

    bool operator==(const Property&) const = default;
};

/// Reads a property list, in XML or binary; none when it is broken, or nests thousands of arrays and dictionaries.
Property ParseProperties(std::string_view bytes);
Property ReadProperties(const std::string& path);

/// Replaces the file. If that fails, the old one stays as it was.
bool WriteProperties(const Property& properties, const std::string& path);
} // namespace App
