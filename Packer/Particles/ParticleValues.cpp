#include "Packer/Particles/ParticleValues.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Particles/Values/MinMaxCurve.h"
#include "Runtime/Particles/Values/MinMaxGradient.h"

namespace ParticleValues {

// ---- Curves

static FieldValue MakeCurve(const Points& points) {
    const auto getSlopeBefore = [&](size_t i) {
        if (i == 0 || i == points.size()) return 0.f;
        return (points[i].value - points[i - 1].value) / (points[i].time - points[i - 1].time);
    };
    std::vector<std::vector<float>> keys;
    for (size_t i = 0; i < points.size(); ++i)
        keys.push_back({points[i].time, points[i].value, getSlopeBefore(i), getSlopeBefore(i + 1)});
    return {keys, CurveWrap::Clamp, CurveWrap::Clamp};
}

static Points MakeLevel(float value) { return {{0, value}, {1, value}}; }

static FieldValue MakeMinMaxCurve(MinMaxCurve::MinMaxState state, float scalar, const Points& min, const Points& max) {
    return {scalar, MakeCurve(max), MakeCurve(min), state};
}

FieldValue Constant(float value) { return MakeMinMaxCurve(MinMaxCurve::Constant, value, MakeLevel(0), MakeLevel(1)); }

FieldValue Between(float least, float greatest) {
    return MakeMinMaxCurve(MinMaxCurve::RandomBetweenTwoConstants, 1, MakeLevel(least), MakeLevel(greatest));
}

FieldValue Line(const Points& points) { return MakeMinMaxCurve(MinMaxCurve::SingleCurve, 1, MakeLevel(0), points); }

FieldValue Between(const Points& lower, const Points& upper) {
    return MakeMinMaxCurve(MinMaxCurve::RandomBetweenTwoCurves, 1, lower, upper);
}

// ---- Gradients

static uint32_t PackColor(const UlmarEngine::Color& color) {
    return std::bit_cast<uint32_t>(ColorRGBA32::FromColorRGBAf({color.r, color.g, color.b, color.a}));
}

static FieldValue MakeGradient(Shades shades) {
    if (shades.size() > Gradient::kMaxKeys) ReportError("A gradient holds 8 shades, not %zu.", shades.size());
    const size_t count = std::min<size_t>(shades.size(), Gradient::kMaxKeys);
    shades.resize(Gradient::kMaxKeys);
    std::vector<uint32_t> fields, times;
    for (const Shade& shade : shades) {
        fields.push_back(PackColor(shade.color));
        times.push_back(FloatToInt<uint16_t>(shade.time * UINT16_MAX + 0.5f));
    }
    fields.insert(fields.end(), times.begin(), times.end()); // times of the colour keys
    fields.insert(fields.end(), times.begin(), times.end()); // times of the alpha keys
    fields.insert(fields.end(), 2, uint32_t(count));
    return fields;
}

static FieldValue MakeMinMaxGradient(MinMaxGradient::MinMaxState state, const UlmarEngine::Color& min,
                                     const UlmarEngine::Color& max, const Shades& shades) {
    const FieldValue gradient = MakeGradient(shades);
    return {gradient, gradient, PackColor(min), PackColor(max), state};
}

FieldValue Solid(const UlmarEngine::Color& color) {
    return MakeMinMaxGradient(MinMaxGradient::SingleColor, color, color, {{0, color}, {1, color}});
}

FieldValue Between(const UlmarEngine::Color& one, const UlmarEngine::Color& other) {
    return MakeMinMaxGradient(MinMaxGradient::RandomBetweenTwoColors, one, other, {{0, one}, {1, other}});
}

FieldValue Fade(const Shades& shades) { return MakeMinMaxGradient(MinMaxGradient::SingleGradient, {}, {}, shades); }

} // namespace ParticleValues
