#pragma once
#include "Runtime/Core/MetaFlags.h"
#include "Runtime/Math/FloatToInt.h"
#include "Runtime/Math/VectorOperators.h"

/// A colour whose components are nominally 0 to 1. Brighter ones are allowed.
struct ColorRGBAf {
    static constexpr const char* kTypeName = "ColorRGBA";
    float r = 0, g = 0, b = 0, a = 0;

    bool operator==(const ColorRGBAf&) const = default;

    static constexpr ColorRGBAf Build(auto f) {
        return {f(&ColorRGBAf::r), f(&ColorRGBAf::g), f(&ColorRGBAf::b), f(&ColorRGBAf::a)};
    }
    template <class Kind> void Transfer(Kind& t) {
        t.AddMetaFlags(kShownOnOneLine);
        t.Transfer(r, "r", kHiddenField);
        t.Transfer(g, "g", kHiddenField);
        t.Transfer(b, "b", kHiddenField);
        t.Transfer(a, "a", kHiddenField);
    }
};

constexpr ColorRGBAf operator*(const ColorRGBAf& a, const ColorRGBAf& b) { return Scale(a, b); }

/// A colour in four bytes, in the order in which graphics devices read them.
struct alignas(4) ColorRGBA32 {
    static constexpr const char* kTypeName = "ColorRGBA";
    uint8_t r = 0, g = 0, b = 0, a = 0;

    static constexpr ColorRGBA32 FromColorRGBAf(const ColorRGBAf& color) {
        auto pack = [](float c) { return FloatToInt<uint8_t>(std::min(c, 1.f) * 255 + 0.5f); };
        return {pack(color.r), pack(color.g), pack(color.b), pack(color.a)};
    }
    constexpr ColorRGBAf ToColorRGBAf() const { return {r / 255.f, g / 255.f, b / 255.f, a / 255.f}; }
    bool operator==(const ColorRGBA32&) const = default;

    template <class Kind> void Transfer(Kind& t) {
        t.SetVersion(2);
        t.Transfer(reinterpret_cast<uint32_t&>(*this), "rgba",
                   kHiddenField); // stored as one word; transfers only copy its bytes
    }
};
