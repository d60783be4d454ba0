#pragma once
#include "Runtime/Core/MetaFlags.h"
#include "Runtime/Math/Color.h"
#include <algorithm>

/// Colours over time, 0 to 65535 standing for 0 to 1. Colour keys and alpha keys have times of their own and share the
/// bytes of one array. Between 2 and 8 of each are in use, ascending by time.
struct Gradient {
    static constexpr const char* kTypeName = "GradientNEW";
    static constexpr int kMaxKeys = 8;

    ColorRGBA32 keys[kMaxKeys] = {{255, 255, 255, 255}, {255, 255, 255, 255}};
    uint16_t colorTimes[kMaxKeys] = {0, 65535};
    uint16_t alphaTimes[kMaxKeys] = {0, 65535};
    uint8_t colorKeyCount = 2, alphaKeyCount = 2;

    ColorRGBA32 Evaluate(uint32_t time) const;
    bool operator==(const Gradient&) const = default;

    template <class Kind> void Transfer(Kind& t) {
        static constexpr const char* names[3][kMaxKeys] = {
            {"key0", "key1", "key2", "key3", "key4", "key5", "key6", "key7"},
            {"ctime0", "ctime1", "ctime2", "ctime3", "ctime4", "ctime5", "ctime6", "ctime7"},
            {"atime0", "atime1", "atime2", "atime3", "atime4", "atime5", "atime6", "atime7"}};
        for (int i = 0; i < kMaxKeys; ++i) t.Transfer(keys[i], names[0][i], kHiddenField);
        for (int i = 0; i < kMaxKeys; ++i) t.Transfer(colorTimes[i], names[1][i], kHiddenField);
        for (int i = 0; i < kMaxKeys; ++i) t.Transfer(alphaTimes[i], names[2][i], kHiddenField);
        t.Transfer(colorKeyCount, "m_NumColorKeys", kHiddenField);
        t.Transfer(alphaKeyCount, "m_NumAlphaKeys", kHiddenField);
        t.Align();
        if (t.IsReading()) RepairKeyCounts();
    }

private:
    void RepairKeyCounts(); // files may hold fewer than 2 or more than 8
};

/// A gradient as the particle colour modules read it: in integers, with one list of times.
struct OptimizedGradient {
    static constexpr int kMaxTimes = 2 * Gradient::kMaxKeys;

    ColorRGBA32 colors[kMaxTimes];
    uint32_t times[kMaxTimes] = {};       // ascending
    uint32_t reciprocals[kMaxTimes] = {}; // [i] is 0x1000000 / (times[i] - times[i - 1]) + 1
    uint32_t count = 0;

    static void FromGradient(const Gradient& gradient, OptimizedGradient& out);
};
