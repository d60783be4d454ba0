// The images are painted from signed distances: in units, and below 0 inside a shape.
#include "Samples/Workshop/Screens/ThemeImages.h"
#include "Samples/Workshop/Workshop.h"

// Clear is white without alpha: mixed with a white shape at an edge, it changes only the alpha and
// leaves no dark fringe.
static const Color kClear(1, 1, 1, 0), kWhite = Color::white();

static float Disc(Vector2 p, Vector2 center, float radius) { return (p - center).magnitude() - radius; }

/// Only the sign of the distance is exact.
static float Oval(Vector2 p, Vector2 center, Vector2 radii) {
    // Dividing by the radii turns the oval into a unit circle, so the result counts in radii, not
    // units. Neither radius may be 0.
    return Vector2{(p.x - center.x) / radii.x, (p.y - center.y) / radii.y}.magnitude() - 1;
}

// Measures to a box that is smaller by the radius, then takes the radius off again, which rounds
// the corners. With half = (12, 12) and radius 8, the point (12, 12) gives q = (8, 8) and 11.3 - 8
// = 3.3, so the corner is outside. The radius must not exceed either half.
static float RoundedBox(Vector2 p, Vector2 center, Vector2 half, float radius) {
    const Vector2 q{Mathf::Abs(p.x - center.x) - half.x + radius, Mathf::Abs(p.y - center.y) - half.y + radius};
    const float outside = Vector2{Mathf::Max(q.x, 0.0f), Mathf::Max(q.y, 0.0f)}.magnitude();
    return outside + Mathf::Min(Mathf::Max(q.x, q.y), 0.0f) - radius;
}

// A line with round ends: a disc around the point of the segment nearest to p. Lerp clamps its
// share to 0..1, which keeps that point between the ends. The ends must differ, as their squared
// distance is a divisor.
static float Stroke(Vector2 p, Vector2 from, Vector2 to, float radius) {
    const Vector2 along = to - from;
    return Disc(p, Vector2::Lerp(from, to, Vector2::Dot(p - from, along) / along.sqrMagnitude()), radius);
}

/// Takes its corners anticlockwise.
static float Triangle(Vector2 p, Vector2 a, Vector2 b, Vector2 c) {
    // Negative to the left of the edge. Inside an anticlockwise triangle all three sides are
    // negative, and so is their maximum; with clockwise corners no point would pass.
    const auto side = [&](Vector2 from, Vector2 to) {
        return (to.y - from.y) * (p.x - from.x) - (to.x - from.x) * (p.y - from.y);
    };
    return std::max({side(a, b), side(b, c), side(c, a)});
}

/// The colour of the first shape that holds the point.
static Color Topmost(std::initializer_list<std::pair<float, Color>> shapes) {
    for (const auto& [distance, color] : shapes)
        if (distance < 0) return color;
    return kClear;
}

/// The painter gets units from the middle of the image.
static AtlasImage Paint(const char* name, Vector2 size, const std::function<Color(Vector2)>& paint, float border = 0) {
    const Vector2 texels = size * kTexelsPerUnit;
    AtlasImage image = PaintAtlasImage(name, int(texels.x), int(texels.y), [&](float x, float y) {
        // The position arrives in texels from a corner of the image; painters think in units from
        // its middle.
        return paint((Vector2{x, y} - texels / 2) / kTexelsPerUnit);
    });
    const int margin = int(border * kTexelsPerUnit);
    image.border = {margin, margin, margin, margin};
    // Keeps the clear rims, so that the wares all stay 34 units square, whatever their shape.
    image.trim = false;
    return image;
}

static AtlasImage PaintRounded(const char* name, float radius) {
    const Vector2 half = Vector2::one() * (radius + 1);
    const auto paint = [=](Vector2 p) { return Topmost({{RoundedBox(p, {}, half, radius), kWhite}}); };
    return Paint(name, half * 2, paint, radius);
}

// ---- Shapes

static Color Shadow(Vector2 p) {
    // The alpha rises from 0 at the edge to 1 at 24 units inside, along a smooth step: 12 units
    // in, depth and alpha are both 0.5.
    const float depth = Mathf::Clamp01(-RoundedBox(p, {}, {30, 30}, 28) / 24);
    return {1, 1, 1, depth * depth * (3 - 2 * depth)};
}

/// A button, with a darker edge to stand on.
static Color Key(Vector2 p) {
    // The face spans -9 to 12 in y and the base -12 to 12, so the darker colour shows as a strip
    // of 3 units along one side only.
    return Topmost(
        {{RoundedBox(p, {0, 1.5f}, {12, 10.5f}, 8), kWhite}, {RoundedBox(p, {}, {12, 12}, 8), Rgb(0xB4ADB0)}});
}

static Color Frame(Vector2 p) {
    const float distance = RoundedBox(p, {}, {8, 8}, 7);
    // Adding 1.5 to a distance shrinks the shape by that much all round, which leaves a rim of 1.5
    // units in the second colour.
    return Topmost({{distance + 1.5f, kWhite}, {distance, Rgb(0xD3C6A8)}});
}

static Color Tick(Vector2 p) {
    // The minimum of two distances joins both strokes into one shape.
    return Topmost(
        {{Mathf::Min(Stroke(p, {-5, 0}, {-1.5f, -4}, 1.6f), Stroke(p, {-1.5f, -4}, {5, 4.5f}, 1.6f)), kWhite}});
}

// Taking x without its sign mirrors the one stroke, so that two arms meet at (0, -2).
static Color Arrow(Vector2 p) { return Topmost({{Stroke({Mathf::Abs(p.x), p.y}, {0, -2}, {4, 2}, 1.2f), kWhite}}); }

/// One stripe of cloth with a round end, and a gap as wide. It is darker where it hangs.
static Color Stripe(Vector2 p) {
    // The cloth fills x from -45 to 0, half of the 90 units, and the rest is the gap. Its stroke
    // starts at y = 40, beyond the image's edge at 29, so only the end at -28.5 looks round. The
    // shade jumps from 0.88 to 1 at y = -4, which draws a line across the cloth.
    const float shade = p.y > -4 ? Mathf::Lerp(1, 0.86f, (p.y + 4) / 30) : 0.88f;
    return Topmost({{Stroke(p, {-22.5f, 40}, {-22.5f, -6}, 22.5f), Color(shade, shade, shade)}});
}

// ---- Things

static Color Coin(Vector2 p) {
    const float disc = Disc(p, {0, 1.5f}, 8.5f);
    return Topmost(
        {{Stroke(p, {0, -1}, {0, 4}, 1.1f), Rgb(0xC98A1E)}, {disc + 2, Rgb(0xFFD25E)}, {disc, Rgb(0xD99B26)}});
}

static Color Herring(Vector2 p) {
    const float body = Oval(p, {-3, 0}, {13, 6.5f});
    // The eye comes before the body, or it would be covered. The tail and fin come after it and
    // reach under it: the body ends at x = 10, the tail begins at 7.
    return Topmost({{Disc(p, {-10.5f, 1.3f}, 1.3f), Rgb(0x24344F)},
                    {body, p.y > -1 ? Rgb(0x5C93C4) : Rgb(0xC4DCEA)},
                    {Triangle(p, {7, 0}, {16, -7}, {16, 7}), Rgb(0x3F6E9E)},
                    {Triangle(p, {-6, 5}, {3, 4}, {1, 10}), Rgb(0x3F6E9E)}});
}

static Color Apples(Vector2 p) {
    // The highlight uses the plain x and so appears once, while the mirrored x below makes two
    // overlapping ovals. The leaf is tilted by shearing y with x.
    return Topmost({{Oval(p, {-6, 1}, {2, 3}), Rgb(0xF29683)},
                    {Oval({Mathf::Abs(p.x), p.y}, {3.5f, -2.5f}, {9, 11}), Rgb(0xD8483A)},
                    {Stroke(p, {0, 6}, {-1, 12}, 1.1f), Rgb(0x5A4034)},
                    {Oval({p.x, p.y - 0.4f * p.x}, {5.5f, 9.5f}, {5, 2.4f}), Rgb(0x5E9B4A)}});
}

static Color Cheese(Vector2 p) {
    const float holes = std::min({Disc(p, {-7, -5}, 2.6f), Disc(p, {2, -1.5f}, 2), Disc(p, {8.5f, -6}, 2.3f)});
    return Topmost({{holes, Rgb(0xD9962A)},
                    {RoundedBox(p, {0, -4}, {14, 7}, 1), Rgb(0xF5BE45)},
                    {Triangle(p, {-14, 2.5f}, {14, 2.5f}, {7, 12}), Rgb(0xFFDD7A)}});
}

static Color Bread(Vector2 p) {
    // One slanted cut in the crust, 3 units across and 5.5 high, centred on x.
    const auto cut = [&](float x) { return Stroke(p, {x - 1.5f, -1}, {x + 1.5f, 4.5f}, 1.2f); };
    return Topmost({{std::min({cut(-7), cut(0), cut(7)}), Rgb(0xF6DFAE)},
                    {Oval(p, {0, 0.5f}, {14.5f, 8}), Rgb(0xCD8F4B)},
                    {Oval(p, {0, -2}, {15.5f, 7.5f}), Rgb(0xA5693A)}});
}

static Color Lemons(Vector2 p) {
    // Turns the point by 30 degrees, whose cosine and sine are about 0.87 and 0.5. The lemon
    // appears turned the other way, while its shapes can be given along the axes.
    const Vector2 turned{0.87f * p.x + 0.5f * p.y, 0.87f * p.y - 0.5f * p.x};
    return Topmost({{Oval(turned, {-1, 4.5f}, {5, 1.7f}), Rgb(0xFFF3A8)},
                    {Oval(turned, {}, {12.5f, 9.5f}), Rgb(0xF5D23C)},
                    {Stroke(turned, {-12.5f, 0}, {12.5f, 0}, 2.4f), Rgb(0xDDB426)}});
}

static Color Wine(Vector2 p) {
    // For the bottle's body, the maximum keeps only what lies in both shapes: the stroke is cut
    // off at y = -15 and gets a flat base.
    return Topmost({{RoundedBox(p, {0, -6}, {4, 4}, 0), Rgb(0xF7E6C4)},
                    {RoundedBox(p, {0, 13}, {2.7f, 2.5f}, 0.8f), Rgb(0xD8483A)},
                    {Mathf::Max(Stroke(p, {0, -20}, {0, 0.5f}, 6), -15 - p.y), Rgb(0x37704F)},
                    {RoundedBox(p, {0, 8}, {2.3f, 6}, 0), Rgb(0x37704F)}});
}

std::vector<AtlasImage> PaintThemeImages() {
    const Vector2 ware{34, 34};
    // Every border leaves 2 units in the middle to be stretched: "Key" is 24 wide with 11 on
    // either side, "Shadow" 60 with 29. Whoever resizes one of these must change its border too.
    return {PaintRounded("Card", 14),
            PaintRounded("Plate", 8),
            PaintRounded("Pill", 3),
            Paint("Shadow", {60, 60}, Shadow, 29),
            Paint("Key", {24, 24}, Key, 11),
            Paint("Frame", {16, 16}, Frame, 7),
            Paint("Disc", {24, 24},
                  [](Vector2 p) {
                      // Half a unit short of the image's edge, so that the round outline is not
                      // clipped.
                      return Topmost({{Disc(p, {}, 11.5f), kWhite}});
                  }),
            Paint("Tick", {16, 16}, Tick),
            Paint("Arrow", {12, 12}, Arrow),
            Paint("Stripe", {90, 58}, Stripe),
            Paint("Coin", {20, 22}, Coin),
            Paint("Herring", ware, Herring),
            Paint("Apples", ware, Apples),
            Paint("Cheese", ware, Cheese),
            Paint("Bread", ware, Bread),
            Paint("Lemons", ware, Lemons),
            Paint("Wine", ware, Wine)};
}
