#include "Runtime/Math/Gradient.h"

void Gradient::RepairKeyCounts() {
    colorKeyCount = std::min<uint8_t>(colorKeyCount, kMaxKeys);
    alphaKeyCount = std::min<uint8_t>(alphaKeyCount, kMaxKeys);
    if (colorKeyCount < 2) {
        colorKeyCount = 2;
        keys[1] = {keys[0].r, keys[0].g, keys[0].b, keys[1].a};
        colorTimes[0] = 0, colorTimes[1] = 65535;
    }
    if (alphaKeyCount < 2) {
        alphaKeyCount = 2;
        keys[1].a = keys[0].a;
        alphaTimes[0] = 0, alphaTimes[1] = 65535;
    }
}

namespace {
struct Blend { // interpolates between a key and the next
    int key;
    int fraction; // 0 to 256

    uint8_t operator()(uint8_t from, uint8_t to) const { return uint8_t(from + ((to - from) * fraction >> 8)); }
};

Blend FindBlend(const uint16_t* times, int count, uint32_t time) {
    int64_t t = std::min<uint32_t>(std::max<uint32_t>(time, times[0]), times[count - 1]);
    int key = 0;
    while (key + 2 < count && t > times[key + 1]) ++key;
    int span = times[key + 1] - times[key];
    return {key, int((t - times[key]) * 65536 / (span ? span : 1) >> 8)};
}
} // namespace

ColorRGBA32 Gradient::Evaluate(uint32_t time) const {
    ColorRGBA32 color{255, 255, 255, 255};
    if (colorKeyCount >= 2) {
        Blend blend = FindBlend(colorTimes, colorKeyCount, time);
        const ColorRGBA32 &a = keys[blend.key], &b = keys[blend.key + 1];
        color = {blend(a.r, b.r), blend(a.g, b.g), blend(a.b, b.b), blend(a.a, b.a)};
    }
    if (alphaKeyCount >= 2) {
        Blend blend = FindBlend(alphaTimes, alphaKeyCount, time);
        color.a = blend(keys[blend.key].a, keys[blend.key + 1].a);
    }
    return color;
}

void OptimizedGradient::FromGradient(const Gradient& gradient, OptimizedGradient& out) {
    uint32_t* end = out.times;
    const auto addTimes = [&end](const uint16_t* times, int count) {
        for (int key = 0; key < count; ++key) {
            const bool endsStep = times[key] > times[0] && times[key] == times[key - 1] && times[key] < 65535;
            *end++ = times[key] + endsStep; // a sudden change takes two entries
        }
    };
    addTimes(gradient.colorTimes, gradient.colorKeyCount);
    addTimes(gradient.alphaTimes, gradient.alphaKeyCount);
    std::sort(out.times, end);
    out.count = uint32_t(std::unique(out.times, end) - out.times);
    for (uint32_t i = 0; i < out.count; ++i) {
        out.colors[i] = gradient.Evaluate(out.times[i]);
        if (i) out.reciprocals[i] = 0x1000000 / (out.times[i] - out.times[i - 1]) + 1;
    }
}
