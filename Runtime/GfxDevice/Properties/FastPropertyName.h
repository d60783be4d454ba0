#pragma once
#include <compare>
#include <cstdint>
#include <string_view>

/// A shader property's name as a number: the same name gives the same number until the engine ends, so a static has to
/// be a StaticPropertyName. A name that the graphics device knows says where the device keeps its value. Any thread
/// may intern names: devices do when they compile a program in the middle of a frame.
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
    const char* GetName() const; // "<noninit>" when nobody gave this number out

    bool IsValid() const { return index != -1; }
    Tag GetTag() const { return IsValid() ? Tag(uint32_t(index) & 0xC0000000) : kOrdinary; }
    bool IsBuiltin() const { return GetTag() != kOrdinary; }
    int GetBuiltinIndex() const { return index & 0x3FFFFFFF; }

    auto operator<=>(const FastPropertyName&) const = default;

    /// Animations name properties by hash. Of several names with one hash, the last in alphabetical order is found.
    static uint32_t HashName(std::string_view name); // 28 bits
    static FastPropertyName FindByHash(uint32_t hash);

    static void CleanupNames(); // numbers are not given out again
};
