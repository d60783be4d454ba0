/*
 * Computes colours for single points, so that callers can turn them into textures of whatever size
 * they need. A seascape is chosen by the hour from a table and put together from sky, hills or
 * sea, with the boat painted over the result. The parquet and the room's reflection stand alone.
 * None of it keeps state, so the same place gives the same colour.
 */
#include "Samples/Levels/Gallery/Paintings.h"
#include "Samples/Workshop/Shape.h"

using std::abs, std::exp, std::sin;

namespace {
constexpr float kHorizon = 0.36f;

struct Seascape {
    Color zenith, horizon, sun, sea, land;
    Vector2 sunPlace;
    float boatPlace, boatSize;
};
// The rows are in the order of Hour, whose value is the index. A new hour needs a row at the same
// position.
const Seascape kSeascapes[] = {
    {Rgb(0x6B99C7), Rgb(0xFFCCA8), Rgb(0xFFEDBF), Rgb(0x4C7A94), Rgb(0x6B7594), {0.30f, 0.47f}, 0.66f, 0.30f},
    {Rgb(0x2970C7), Rgb(0xB8DEF0), Rgb(0xFFFFE6), Rgb(0x0D5C80), Rgb(0x3D7566), {0.78f, 0.84f}, 0.40f, 0.46f},
    {Rgb(0x3D2E6B), Rgb(0xFF8038), Rgb(0xFFD173), Rgb(0x422952), Rgb(0x331F3D), {0.62f, 0.46f}, 0.26f, 0.26f},
    {Rgb(0x05081F), Rgb(0x1F3361), Rgb(0xE6F2FF), Rgb(0x050F26), Rgb(0x050814), {0.28f, 0.76f}, 0.68f, 0.22f},
};

Color PaintSky(const Seascape& scene, float x, float y) {
    Color color = Color::Lerp(scene.horizon, scene.zenith, Mathf::Pow(Mathf::InverseLerp(kHorizon, 1, y), 0.6f));
    // Ranges from -1.6 to 1.6, and the next line ignores what is below 0.7, so clouds cover just
    // the crests of these waves.
    const float cloud = sin(x * 7 + sin(y * 21) * 1.3f) + sin(x * 13 - y * 38) * 0.6f;
    color = Color::Lerp(color, scene.horizon, 0.6f * Mathf::InverseLerp(0.7f, 1.6f, cloud));
    const float fromSun = (Vector2(x, y) - scene.sunPlace).magnitude();
    return fromSun < 0.06f ? scene.sun : Color::Lerp(color, scene.sun, 0.6f * exp(-fromSun * 7));
}

Color PaintSea(const Seascape& scene, float x, float y) {
    // 0 at the horizon and 1 at the lower edge. The caller sends only points below the horizon,
    // which keeps the square root's argument from going negative.
    const float nearness = 1 - y / kHorizon;
    const Color water = Color::Lerp(scene.horizon, scene.sea, 0.5f + 0.5f * Mathf::Sqrt(nearness));
    // The phase runs from 240 at the horizon to 48 at the lower edge and changes fastest far away,
    // so waves crowd together in the distance. The 0.25 keeps the division finite.
    const float wave = sin(60 / (nearness + 0.25f) + sin(x * 23 + nearness * 9) * 1.6f);
    const float glitter = exp(-abs(x - scene.sunPlace.x) / (0.05f + 0.14f * nearness));
    return Color::Lerp(water, scene.sun, Mathf::Clamp01(wave) * (0.08f + 0.75f * glitter));
}

Color PaintBoatOver(const Color& background, const Seascape& scene, float x, float y) {
    x = (x - scene.boatPlace) / scene.boatSize;
    // Puts the horizon at 0.35 in the boat's own measure, so the hull, from 0 to 0.12, lies in the
    // water and the sails rise past the skyline.
    y = (y - kHorizon) / scene.boatSize + 0.35f;
    const Color sail = Color::Lerp(scene.horizon, scene.sun, 0.7f);
    if (y > 0.16f && x > 0.02f && x < 0.44f - 0.42f * y) return sail;
    if (y > 0.16f && x < -0.02f && x > 0.36f * y - 0.34f) return sail * 0.82f;
    if (y > 0 && y < 0.12f && abs(x) < 0.32f + y) return scene.land * 0.6f;
    return background;
}
} // namespace

Color PaintSeascape(Hour hour, float x, float y) {
    const Seascape& scene = kSeascapes[int(hour)];
    // The two waves take away 0.05 at most, just what is added first, so the hills do not dip
    // below the horizon.
    const float hills = kHorizon + 0.05f + 0.035f * sin(x * 5 + 2 * float(hour)) + 0.015f * sin(x * 17);
    const Color land = Color::Lerp(scene.land, scene.horizon, 0.35f);
    return PaintBoatOver(y < kHorizon ? PaintSea(scene, x, y) : y < hills ? land : PaintSky(scene, x, y), scene, x, y);
}

Color PaintParquet(float x, float y) {
    constexpr int kRows = 8, kBoardsInRow = 2;
    const int row = int(x * kRows);
    // Odd rows are shifted by half a board. At the upper edge along reaches 2.5, and the remainder
    // below brings it back to board 0, so that the shifted board continues in the next tile.
    const float along = y * kBoardsInRow + (row % 2 ? 0.5f : 0), across = Mathf::Repeat(x * kRows, 1);
    const int board = int(along) % kBoardsInRow;
    const float grain = 0.03f * sin(across * 19 + 2 * sin(along * 5 + float(board + row)));
    // A board is 1/2 long but 1/8 wide, so the distance along it counts four times to make all
    // seams equally broad.
    const float fromSeam = Mathf::Min({across, 1 - across, 4 * Mathf::Repeat(along, 1)});
    return Rgb(0xD0935A) * ((0.78f + 0.22f * Scatter(row, board) + grain) * Mathf::Lerp(0.5f, 1, fromSeam / 0.06f));
}

Color PaintRoomAround(const Vector3& direction) {
    const auto [x, y, z] = direction;
    // Dividing by y projects the ray onto the ceiling, where lamps repeat every 0.8. The test of y
    // comes first and keeps the divisor away from zero; z does the same for the window below.
    const bool isLamp = y > 0.3f && abs(z) < 0.5f && Mathf::Repeat(x / y + 0.12f, 0.8f) < 0.24f;
    const bool isWindow = z < -0.3f && y > 0 && y < -z && abs(x / z) > 0.04f && abs(x / z) < 0.6f;
    if (isLamp || isWindow) return Rgb(0xFFF6E0);
    return y < -0.12f ? Color::Lerp(Rgb(0x9E663D), Rgb(0x24140D), -y) : Color::Lerp(Rgb(0x294552), Rgb(0x808C94), y);
}
