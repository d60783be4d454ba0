#pragma once
#include <compare>
#include <cstdint>
#include <string_view>

/// The name of a shader property, interned as a number. The numbers are valid until the engine ends, so a static
/// variable must be a StaticPropertyName instead. For built-in names, the number holds the index of the value in the
/// device. Any thread may intern names: devices do so when they compile a program during a frame.
struct FastPropertyName {
    enum Tag : uint32_t {
        kOrdinary = 0,
        kBuiltinVector = 0x40000000,
        kBuiltinMatrix = 0x80000000,
        kBuiltinTexture = 0xC0000000,
    };
    int index = -1;

    FastPropertyName() = default;
    explicit FastPropertyName(std::string_view name) { Init(name); }
    static FastPropertyName FromIndex(int index) {
        FastPropertyName name;
        name.index = index;
        return name;
    }

    void Init(std::string_view name);
    const char* GetName() const; // "<noninit>" for an unknown number

    bool IsValid() const { return index != -1; }
    Tag GetTag() const { return IsValid() ? Tag(uint32_t(index) & 0xC0000000) : kOrdinary; }
    bool IsBuiltin() const { return GetTag() != kOrdinary; }
    int GetBuiltinIndex() const { return index & 0x3FFFFFFF; }

    auto operator<=>(const FastPropertyName&) const = default;

    /// Animations refer to properties by a 28-bit hash. Of names with the same hash, the alphabetically last is found.
    static uint32_t HashName(std::string_view name);
    static FastPropertyName FindByHash(uint32_t hash);

    static void CleanupNames(); // forgets all names, and never reuses their numbers
};
