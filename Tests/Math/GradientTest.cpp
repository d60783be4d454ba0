/*
 * Checks how a gradient with separate colour and alpha times becomes one list of times with
 * complete colours. The list holds a reciprocal for the span before a time, and sudden changes
 * must survive the merge without a span of zero length.
 */
#include "Runtime/Math/Gradient.h"
#include <gmock/gmock.h>
#include <span>

static OptimizedGradient Optimize(const Gradient& gradient) {
    OptimizedGradient optimized;
    OptimizedGradient::FromGradient(gradient, optimized);
    return optimized;
}

TEST(Gradient, TheDefaultIsWhite) {
    OptimizedGradient white = Optimize({});
    ASSERT_EQ(white.count, 2u);
    EXPECT_EQ(white.times[0], 0u);
    EXPECT_EQ(white.times[1], 65535u);
    // The reciprocal is 0x1000000 / span + 1 in whole numbers: 16777216 / 65535 is 256, plus 1 is
    // 257.
    EXPECT_EQ(white.reciprocals[1], 257u);
    EXPECT_EQ(white.colors[0], (ColorRGBA32{255, 255, 255, 255}));
    EXPECT_EQ(white.colors[1], white.colors[0]);
}

TEST(Gradient, TimesOfColorsAndAlphasMerge) {
    Gradient gradient;
    gradient.keys[0] = {0, 100, 255, 255};
    gradient.keys[1] = {200, 100, 0, 0};
    // A key's colour and alpha are used independently. This one supplies the third alpha, while
    // its black is unused because there are two colour keys.
    gradient.keys[2] = {0, 0, 0, 101};
    gradient.alphaKeyCount = 3;
    gradient.alphaTimes[1] = 32768, gradient.alphaTimes[2] = 65535;
    OptimizedGradient optimized = Optimize(gradient);
    EXPECT_THAT(std::span(optimized.times, optimized.count), testing::ElementsAre(0, 32768, 65535));
    EXPECT_EQ(optimized.colors[0], (ColorRGBA32{0, 100, 255, 255}));
    // Alpha has its own key here. The colour is halfway between its two keys: red 100, and blue
    // 127 from 255.
    EXPECT_EQ(optimized.colors[1], (ColorRGBA32{100, 100, 127, 0}));
    EXPECT_EQ(optimized.colors[2], (ColorRGBA32{200, 100, 0, 101}));
    EXPECT_EQ(optimized.reciprocals[2], 0x1000000u / 32767 + 1);

    gradient.colorTimes[0] = 50000, gradient.colorTimes[1] = 60000; // before and after its keys, the colour is constant
    optimized = Optimize(gradient);
    // Both colour times now fall between alpha times, so the merged list has five entries.
    EXPECT_THAT(std::span(optimized.times, optimized.count), testing::ElementsAre(0, 32768, 50000, 60000, 65535));
    EXPECT_EQ(optimized.colors[1], (ColorRGBA32{0, 100, 255, 0}));
    EXPECT_EQ(optimized.colors[4], (ColorRGBA32{200, 100, 0, 101}));
}

TEST(Gradient, SuddenChangesStaySudden) {
    Gradient gradient;
    const ColorRGBA32 red{255, 0, 0, 255}, blue{0, 0, 255, 255};
    gradient.colorKeyCount = 4;
    const uint16_t times[] = {0, 30000, 30000, 65535};
    std::ranges::copy(times, gradient.colorTimes);
    gradient.keys[0] = gradient.keys[1] = red;
    gradient.keys[2] = gradient.keys[3] = blue;
    const OptimizedGradient optimized = Optimize(gradient);
    // Of two keys at 30000, the second moves on by one, so times keep rising and red turns blue
    // within a single step. The default alpha keys lie at the two ends and add no times.
    EXPECT_THAT(std::span(optimized.times, optimized.count), testing::ElementsAre(0, 30000, 30001, 65535));
    EXPECT_THAT(std::span(optimized.colors, optimized.count), testing::ElementsAre(red, red, blue, blue));

    std::ranges::fill(gradient.colorTimes, 30000);
    std::ranges::fill(gradient.alphaTimes, 30000);
    EXPECT_EQ(Optimize(gradient).count, 1u) << "keys that all share one time leave colours unchanged";
}
