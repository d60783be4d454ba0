#pragma once

struct Rectf {
    static constexpr const char* kTypeName = "Rectf";
    float x = 0, y = 0, width = 0, height = 0;

    constexpr float GetXMax() const { return x + width; }
    constexpr float GetYMax() const { return y + height; }
    bool operator==(const Rectf&) const = default;

    template <class Kind> void Transfer(Kind& t) {
        t.SetVersion(2);
        t.Transfer(x, "x");
        t.Transfer(y, "y");
        t.Transfer(width, "width");
        t.Transfer(height, "height");
    }
};

/// In whole pixels.
struct RectInt {
    int x = 0, y = 0, width = 0, height = 0;

    bool operator==(const RectInt&) const = default;
};
