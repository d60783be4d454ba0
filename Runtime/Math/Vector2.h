#pragma once
#include "Runtime/Math/VectorOperators.h"

struct Vector2f {
    static constexpr const char* kTypeName = "Vector2f";
    float x = 0, y = 0;

    constexpr float& operator[](int i) { return i ? y : x; }
    constexpr float operator[](int i) const { return i ? y : x; }
    bool operator==(const Vector2f&) const = default;

    static constexpr Vector2f Build(auto f) { return {f(&Vector2f::x), f(&Vector2f::y)}; }
    template <class Kind> void Transfer(Kind& t) {
        t.AddMetaFlags(kShownOnOneLine);
        t.Transfer(x, "x");
        t.Transfer(y, "y");
    }
};

constexpr float Dot(const Vector2f& a, const Vector2f& b) { return a.x * b.x + a.y * b.y; }
