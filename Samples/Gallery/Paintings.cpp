/*
 * Computes every colour from a place or direction alone, so the same arguments give the same
 * picture and nothing needs loading. PaintHarbour works in layers, from the sky over hills and
 * water to tower and boat, where later ones cover or tint earlier ones. The table of lights
 * supplies the colours and places for an hour. PaintImage turns any of these functions into
 * pixels.
 */
#include "Samples/Gallery/Paintings.h"
#include "Runtime/Math/Vector2.h"
#include <cmath>

namespace {
constexpr float kHorizon = 0.36f;

// Places and sizes are shares of the picture, from 0 to 1. A towerPlace below 0 means that there
// is no tower at that hour.
struct Light {
    ColorRGBAf zenith, horizon, sun, sea, land;
    Vector2f sunPlace;
    float boatPlace, boatSize, towerPlace;
};
// Indexed by the number of the Hour, so the entries must keep the order of that enum.
const Light kLights[] = {
    {{0.42f, 0.60f, 0.78f, 1},
     {1.00f, 0.80f, 0.66f, 1},
     {1, 0.93f, 0.75f, 1},
     {0.30f, 0.48f, 0.58f, 1},
     {0.42f, 0.46f, 0.58f, 1},
     {0.30f, 0.47f},
     0.66f,
     0.30f,
     -1},
    {{0.16f, 0.44f, 0.78f, 1},
     {0.72f, 0.87f, 0.94f, 1},
     {1, 1, 0.9f, 1},
     {0.05f, 0.36f, 0.50f, 1},
     {0.24f, 0.46f, 0.40f, 1},
     {0.78f, 0.84f},
     0.40f,
     0.46f,
     -1},
    {{0.24f, 0.18f, 0.42f, 1},
     {1.00f, 0.50f, 0.22f, 1},
     {1, 0.82f, 0.45f, 1},
     {0.26f, 0.16f, 0.32f, 1},
     {0.20f, 0.12f, 0.24f, 1},
     {0.62f, 0.42f},
     0.84f,
     0.17f,
     0.24f},
    {{0.02f, 0.03f, 0.12f, 1},
     {0.12f, 0.20f, 0.38f, 1},
     {0.9f, 0.95f, 1, 1},
     {0.02f, 0.06f, 0.15f, 1},
     {0.02f, 0.03f, 0.08f, 1},
     {0.28f, 0.76f},
     0.22f,
     0.16f,
     0.70f},
};

float Smooth(float from, float to, float value) {
    const float t = std::clamp((value - from) / (to - from), 0.f, 1.f);
    return t * t * (3 - 2 * t);
}
// A repeatable random number from 0 to 1, both included. The products are meant to overflow, which
// is well defined for unsigned numbers.
float Hash(int x, int y) {
    uint32_t n = uint32_t(x) * 374761393u + uint32_t(y) * 668265263u;
    n = (n ^ n >> 13) * 1274126177u;
    return float((n ^ n >> 16) & 0xFFFF) / 65535;
}
ColorRGBAf Grey(float value) { return {value, value, value, 1}; }

void PaintBoat(const Light& light, float x, float y, ColorRGBAf& color) {
    // From here on x and y are measured in boat sizes, with y = 0 at the waterline. That line lies
    // 0.35 sizes below the horizon, so a larger boat also sits lower and looks nearer: at noon,
    // with 0.46, at 0.36 - 0.161 = 0.199.
    x = (x - light.boatPlace) / light.boatSize;
    y = (y - kHorizon + light.boatSize * 0.35f) / light.boatSize;
    const ColorRGBAf sail = Lerp(light.horizon, light.sun, 0.7f);
    if (y > 0.16f && y < 1 && x > 0.02f && x < 0.42f * (1 - y) + 0.02f) color = sail;
    if (y > 0.16f && y < 0.86f && x < -0.02f && x > -0.34f * (0.95f - y) - 0.02f) color = sail * 0.82f;
    if (y > 0 && y < 0.12f && std::abs(x) < 0.32f + y) color = light.land * 0.6f;
    if (y <= 0 && y > -0.5f && std::abs(x) < 0.3f + 0.4f * y) color = Lerp(color, sail, 0.16f); // on the water
}

void PaintTower(const Light& light, float x, float y, ColorRGBAf& color) {
    const float away = std::abs(x - light.towerPlace), height = y - kHorizon;
    if (height > -0.05f && away < 0.13f - height * 2) color = light.land * 0.8f; // the rock
    // The stripes change every 1/15 of height: 0.05 gives stripe 0, the pale one, and 0.1 gives
    // stripe 1, the dark one.
    if (height > 0 && height < 0.34f && away < 0.032f - height * 0.035f)
        color = int(height * 15) % 2 ? light.land * 1.4f : Lerp(light.land, light.horizon, 0.75f);
    if (height >= 0.34f && height < 0.40f && away < 0.02f) color = {1, 0.92f, 0.6f, 1};
    if (height >= 0.40f && height < 0.43f && away < 0.43f - height) color = light.land;
    // The slope of the line from the lamp to this place. The beam is a wedge to both sides, lit
    // below a slope of 0.12: 0.5 away it reaches 0.06 up and down. The lower limit avoids a
    // division by zero on the tower's axis.
    const float beam = (y - kHorizon - 0.37f) / std::max(away, 0.001f);
    if (std::abs(beam) < 0.12f) color += ColorRGBAf{1, 0.9f, 0.6f, 0} * (0.4f * (1 - std::abs(beam) / 0.12f));
    const float glow = std::hypot(away, height - 0.37f);
    color += ColorRGBAf{1, 0.8f, 0.4f, 0} * (0.5f * std::exp(-glow * 22));
}
} // namespace

ColorRGBAf PaintSky(Hour hour, float x, float y) {
    const Light& light = kLights[int(hour)];
    // Everything below the horizon counts as height 0 and gets the horizon's colour. The power of
    // 0.6 lets that colour fade quickly: halfway up, two thirds of the zenith are mixed in.
    const float height = std::max(y - kHorizon, 0.f) / (1 - kHorizon);
    ColorRGBAf color = Lerp(light.horizon, light.zenith, std::pow(height, 0.6f));
    if (hour == Hour::Night) {
        // The sky is split into cells of 1/40, and about one in ten has a star at its middle. The
        // factor height dims the stars towards the horizon.
        const int column = int(x * 40), row = int(y * 40);
        const float star = std::hypot(x * 40 - float(column) - 0.5f, y * 40 - float(row) - 0.5f);
        if (Hash(column, row) > 0.9f) color += Grey(1) * (0.8f * Smooth(0.35f, 0.1f, star) * height);
    }
    // The two waves add up to 1.6 at most, and only sums above 0.7 show as cloud, which leaves
    // clear sky between them.
    const float cloud = std::sin(x * 7 + std::sin(y * 21) * 1.3f) + std::sin(x * 13 - y * 38) * 0.6f;
    color = Lerp(color, Lerp(light.horizon, light.sun, 0.5f),
                 0.5f * Smooth(0.7f, 1.6f, cloud) * (hour == Hour::Night ? 0.15f : 1));
    const float distance = std::hypot(x - light.sunPlace.x, y - light.sunPlace.y);
    color = Lerp(color, light.sun, 0.6f * std::exp(-distance * 7));
    return Lerp(color, light.sun, Smooth(0.066f, 0.056f, distance));
}

ColorRGBAf PaintHarbour(Hour hour, float x, float y) {
    const Light& light = kLights[int(hour)];
    ColorRGBAf color = PaintSky(hour, x, y);
    // The waves take away 0.05 at most, so the hills stand between 0 and 0.1 above the horizon and
    // never dip below it. The hour shifts their outline.
    const float hills = 0.05f + 0.035f * std::sin(x * 5 + float(int(hour)) * 2) + 0.015f * std::sin(x * 17);
    if (y < kHorizon + hills) color = Lerp(light.land, light.horizon, 0.35f);
    if (y < kHorizon) {
        const float depth = (kHorizon - y) / kHorizon;
        color = Lerp(Lerp(light.horizon, light.sea, 0.5f), light.sea, std::sqrt(depth));
        // Depth is 0 at the horizon and 1 at the lower edge. Dividing by it crowds the waves
        // together far away, about 25 times as close as in front; the 0.25 keeps the divisor above
        // zero.
        const float wave = std::sin(60 / (depth + 0.25f) + std::sin(x * 23 + depth * 9) * 1.6f);
        const float path = std::exp(-std::abs(x - light.sunPlace.x) / (0.05f + 0.14f * depth));
        color = Lerp(color, light.sun, Smooth(-0.2f, 0.9f, wave) * (0.08f + 0.75f * path));
    }
    if (light.towerPlace > 0) PaintTower(light, x, y, color);
    PaintBoat(light, x, y, color);
    // The layers multiply and add whole colours, so alpha is set outright here, whatever they left
    // in it.
    color.a = 1;
    return color;
}

ColorRGBAf PaintWaves(float x, float y) {
    constexpr float kRound = 2 * 3.14159265f;
    // x and y enter with whole numbers of rounds, so the left edge meets the right one and the top
    // meets the bottom. A factor such as 2.5 would show a seam wherever the texture repeats.
    const float wave = std::sin(kRound * (3 * y + 0.25f * std::sin(kRound * 2 * x))) +
                       0.7f * std::sin(kRound * (5 * y + x + 0.2f * std::sin(kRound * 3 * x)));
    return Grey(0.78f + 0.13f * wave);
}

ColorRGBAf PaintParquet(float x, float y) {
    constexpr int kRows = 8; // of boards, four boards long
    const int row = int(x * kRows);
    const float along = y * 4 + (row % 2 ? 0.5f : 0), across = x * kRows - float(row);
    // Odd rows are shifted by half a board, so along reaches 4.5 there. The remainder gives the
    // piece past 4 the number 0, and with it the shade of the board that begins at the lower edge.
    const int board = int(along) % 4;
    const float grain = std::sin(across * 19 + std::sin(along * 5 + float(board + row)) * 2) * 0.035f;
    const float seam = std::min({across, 1 - across, (along - std::floor(along)) * 4});
    const float shade = (0.75f + 0.25f * Hash(row, board) + grain) * (0.45f + 0.55f * Smooth(0, 0.06f, seam));
    return ColorRGBAf{0.80f, 0.52f, 0.30f, 1} * shade;
}

ColorRGBAf PaintRoomAround(const Vector3f& direction) {
    const Vector3f d = Normalize(direction);
    ColorRGBAf color = Lerp(ColorRGBAf{0.16f, 0.24f, 0.32f, 1}, {0.50f, 0.55f, 0.58f, 1}, Smooth(-0.1f, 0.8f, d.y));
    if (d.y < -0.12f) color = Lerp(ColorRGBAf{0.62f, 0.40f, 0.24f, 1}, {0.14f, 0.08f, 0.05f, 1}, -d.y);
    // Lamps above, and a high window behind the viewer.
    if (d.y > 0.3f && std::abs(std::fmod(std::abs(d.x / d.y) + 0.2f, 0.8f) - 0.2f) < 0.12f && std::abs(d.z) < 0.5f)
        color = {1, 0.95f, 0.82f, 1};
    if (d.z > 0.3f) {
        // Projects the direction onto an upright plane. The bars at 0.35 to either side and at 0.6
        // up leave six panes; the test of d.z above keeps the division away from zero.
        const float x = d.x / d.z, y = d.y / d.z;
        if (std::abs(x) < 0.7f && y > 0 && y < 1.1f && std::abs(std::abs(x) - 0.35f) > 0.03f &&
            std::abs(y - 0.6f) > 0.03f)
            color = {0.86f, 0.94f, 1, 1};
    }
    return color;
}

std::vector<ColorRGBA32> PaintImage(int size, const std::function<ColorRGBAf(float x, float y)>& paint) {
    std::vector<ColorRGBA32> pixels;
    for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x) {
            ColorRGBAf sum;
            // The four places lie at a quarter and three quarters of the pixel in both directions.
            // Painters thus get values strictly between 0 and 1, and PaintParquet's row stays at 7
            // or less.
            for (int part = 0; part < 4; ++part)
                sum += paint((float(x) + 0.25f + 0.5f * float(part % 2)) / float(size),
                             (float(y) + 0.25f + 0.5f * float(part / 2)) / float(size));
            pixels.push_back(ColorRGBA32::FromColorRGBAf(sum / 4));
        }
    return pixels;
}
