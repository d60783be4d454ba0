// The modules that change how particles are drawn and leave the particles themselves alone.
#include "Runtime/Particles/Modules/ColorBySpeedModule.h"
#include "Runtime/Particles/Modules/ColorModule.h"
#include "Runtime/Particles/Modules/SizeBySpeedModule.h"
#include "Runtime/Particles/Modules/SizeModule.h"
#include "Runtime/Particles/Modules/UVModule.h"
#include "Runtime/Particles/ParticleStorage.h"

// ---- Size

void SizeModule::Update(const ParticleStorage& particles, float* sizes, size_t first, size_t end) const {
    curve.Specialize([&](auto evaluate) {
        for (size_t i = first; i < end; ++i) {
            const float random = particles.GetRandomFraction(i, RandomOffset::Size);
            sizes[i] *= std::max(0.f, evaluate(particles.GetAge(i), random));
        }
    });
}

void SizeBySpeedModule::Update(const ParticleStorage& particles, float* sizes, size_t first, size_t end) const {
    const RangeScaleOffset speeds = GetRangeScaleOffset(range);
    curve.Specialize([&](auto evaluate) {
        for (size_t i = first; i < end; ++i) {
            const float random = particles.GetRandomFraction(i, RandomOffset::SizeBySpeed);
            sizes[i] *= std::max(0.f, evaluate(speeds.Map(particles.GetSpeed(i)), random));
        }
    });
}

// ---- Colour

void ColorModule::Update(const ParticleStorage& particles, ColorRGBA32* colors, size_t first, size_t end) const {
    gradient.Specialize([&](auto evaluate) {
        for (size_t i = first; i < end; ++i) {
            const uint32_t random = particles.GetRandomByte(i, RandomOffset::Color);
            colors[i] = TintPackedColor(colors[i], evaluate(particles.GetAge(i), random));
        }
    });
}

void ColorBySpeedModule::Update(const ParticleStorage& particles, ColorRGBA32* colors, size_t first, size_t end) const {
    const RangeScaleOffset speeds = GetRangeScaleOffset(range);
    gradient.Specialize([&](auto evaluate) {
        for (size_t i = first; i < end; ++i) {
            const uint32_t random = particles.GetRandomByte(i, RandomOffset::ColorBySpeed);
            colors[i] = TintPackedColor(colors[i], evaluate(speeds.Map(particles.GetSpeed(i)), random));
        }
    });
}

// ---- Texture sheet

void UVModule::Validate() {
    animationType = std::clamp(animationType, kWholeSheet, kSingleRow);
    tilesX = std::max(tilesX, 1);
    tilesY = std::max(tilesY, 1);
    cycles = ClampOrLowest(std::trunc(cycles), 1);
    rowIndex = std::clamp(rowIndex, 0, tilesY - 1);
    frameOverTime.ClampScalar(0, 1);
}

/// The frame value at a fraction of one row. It keeps a few rounding errors away from the row's ends, so that
/// multiplying it by the frame count never lands in a neighbour.
static float PlaceInRow(float fraction, int row, int rowCount) {
    constexpr float kMargin = 0x1p-21f;
    const float height = 1 / float(rowCount), start = float(row) * height, end = start + height;
    return ClampOrLowest(start + fraction * height, start * (1 + kMargin), end * (1 - kMargin));
}

void UVModule::Update(const ParticleStorage& particles, float* frames, size_t first, size_t end) const {
    const bool isConstant = frameOverTime.minMaxState == MinMaxCurve::Constant; // whose default, 1, is the first frame
    frameOverTime.Specialize([&](auto evaluate) {
        for (size_t i = first; i < end; ++i) {
            const float random = particles.GetRandomFraction(i, RandomOffset::SheetFrame);
            const float place = evaluate(particles.GetAge(i), random), progress = cycles * place;
            const bool isAtEnd = place == 1 && !isConstant; // a curve that stays there holds the last frame
            frames[i] = isAtEnd ? 1 : progress - std::floor(progress);
        }
    });
    const auto chooseRow = [&](size_t i) {
        if (!randomRow) return rowIndex;
        return std::min(FloatToInt(float(tilesY) * particles.GetRandomFraction(i, RandomOffset::SheetRow)), tilesY - 1);
    };
    for (size_t i = first; i < end; ++i)
        frames[i] =
            animationType == kSingleRow ? PlaceInRow(frames[i], chooseRow(i), tilesY) : PlaceInRow(frames[i], 0, 1);
}
