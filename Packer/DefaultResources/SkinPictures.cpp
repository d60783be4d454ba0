/*
 * Paints the skin's pictures from formulas rather than from image files. Shapes are signed
 * distance functions, which Picture turns into antialiased pixels; small helpers combine them into
 * plates, toggles, knobs, arrows and windows. Later fills replace what earlier ones left under
 * them, so the order of the calls is the order of the layers. AddTo finally converts the pixels to
 * a texture and adds it under the name by which the skin's styles look it up.
 */
#include "Packer/DefaultResources/SkinPictures.h"
#include "Packer/DefaultResources/DefaultResources.h"
#include "Runtime/Math/Geometry/Rect.h"
#include "Runtime/Textures/Texture2D.h"
#include <functional>

namespace {
// Takes 0xRRGGBB: 0x3d8fe0 gives 61, 143 and 224, each divided by 255. Red isn't masked, so the
// upper eight bits must be 0.
constexpr ColorRGBAf Hex(uint32_t rgb, float alpha = 1) {
    return {float(rgb >> 16) / 255, float(rgb >> 8 & 255) / 255, float(rgb & 255) / 255, alpha};
}
constexpr ColorRGBAf kPanel = Hex(0x20262f, 0.94f), kWell = Hex(0x12161c, 0.92f), kOutline = Hex(0x0b0e12, 0.9f);
constexpr ColorRGBAf kEdge = Hex(0x566273), kLightEdge = Hex(0x8794a8), kMark = Hex(0xf2f5f9);
constexpr ColorRGBAf kAccent = Hex(0x3d8fe0), kLightAccent = Hex(0x62a9f0), kDarkAccent = Hex(0x2a6db3);

/// A signed distance in pixels, below 0 inside. y runs downwards.
using DistanceField = std::function<float(Vector2f point)>;

// Folds the point into one quarter of the box and measures from the centre of that corner's
// circle. The radius may be at most half the shorter side; at exactly half, the ends are
// semicircles. For a 16 x 16 box with radius 4, the point (0.5, 0.5) gives x = y = 3.5 and a
// distance of 4.95 - 4 = 0.95, just outside; the centre gives -8.
DistanceField RoundedBox(const Rectf& rect, float radius) {
    return [=](Vector2f point) {
        const float x = std::abs(point.x - rect.x - rect.width / 2) - rect.width / 2 + radius;
        const float y = std::abs(point.y - rect.y - rect.height / 2) - rect.height / 2 + radius;
        // The first term counts beyond the circle's centre, near a corner or side; the second
        // takes over deeper inside, where both x and y are negative.
        return std::hypot(std::max(x, 0.f), std::max(y, 0.f)) + std::min(std::max(x, y), 0.f) - radius;
    };
}

// A line through the points with round ends and joints. Neighbouring points must differ, because
// the squared length of each piece is a divisor. Repeating the first point at the end closes the
// line.
DistanceField Stroke(std::vector<Vector2f> points, float width) {
    return [=](Vector2f point) {
        float nearest = INFINITY;
        for (size_t i = 1; i < points.size(); ++i) {
            const Vector2f along = points[i] - points[i - 1], offset = point - points[i - 1];
            // Clamping to 0..1 keeps the nearest point on the piece; beyond its ends, the distance
            // is to the end point, which makes the ends round.
            const Vector2f away = offset - along * std::clamp(Dot(offset, along) / Dot(along, along), 0.f, 1.f);
            nearest = std::min(nearest, std::hypot(away.x, away.y));
        }
        return nearest - width / 2;
    };
}

// Raising the distance moves the edge inwards: what was 1 pixel deep now lies on the edge.
DistanceField Inset(DistanceField shape, float pixels) {
    return [=](Vector2f point) { return shape(point) + pixels; };
}

class Picture {
public:
    explicit Picture(int size = kSkinPictureSize) : m_Size(size), m_Pixels(size_t(size * size)) {}

    /// Draws a shape with antialiased edges. Its colour changes from the picture's top to its bottom.
    Picture& Fill(const DistanceField& shape, const ColorRGBAf& top, const ColorRGBAf& bottom) {
        for (int y = 0; y < m_Size; ++y)
            for (int x = 0; x < m_Size; ++x) {
                // Measured at the pixel's centre: half a pixel inside counts as full, half a pixel
                // outside as none, and an edge through the centre as 0.5.
                const float coverage = std::clamp(0.5f - shape({float(x) + 0.5f, float(y) + 0.5f}), 0.f, 1.f);
                // The gradient spans the picture, not the shape, so a shape that ends halfway down
                // gets only half of the change. The size must be above 1.
                const ColorRGBAf color = top + (bottom - top) * (float(y) / float(m_Size - 1));
                ColorRGBAf& pixel = m_Pixels[size_t(y * m_Size + x)];
                // Moves towards the premultiplied colour instead of laying it over the old one. At
                // full coverage the old pixel is gone: an alpha of 0.7 on top of 0.7 stays 0.7 and
                // doesn't build up to 0.91.
                pixel = pixel + (color * ColorRGBAf{color.a, color.a, color.a, 1} - pixel) * coverage;
            }
        return *this;
    }
    Picture& Fill(const DistanceField& shape, const ColorRGBAf& color) { return Fill(shape, color, color); }
    Picture& Frame(const DistanceField& shape, const ColorRGBAf& edge, const ColorRGBAf& top,
                   const ColorRGBAf& bottom) {
        // Since the second fill replaces the first, a ring of one pixel in the edge colour
        // remains, and a translucent inside isn't tinted by it.
        return Fill(shape, edge).Fill(Inset(shape, 1), top, bottom);
    }

    void AddTo(DefaultResources& resources, const std::string& path) const {
        auto* texture = CreateObjectAsleep<Texture2D>();
        // The texture is named without folder and extension: "GameSkin/button hover.png" becomes
        // "button hover". Without a slash, npos + 1 wraps to 0 and the whole path is kept, as for
        // "WarningSign.psd".
        const std::string file = path.substr(path.find('/') + 1);
        texture->SetName(file.substr(0, file.find('.')).c_str());
        texture->InitTexture(m_Size, m_Size, RGBA32);
        texture->SetWrapMode(kTexWrapClamp);
        texture->SetAnisoLevel(0);
        auto* texel = reinterpret_cast<ColorRGBA32*>(texture->GetImageData());
        for (int y = m_Size - 1; y >= 0; --y) // textures begin with their lowest row
            for (int x = 0; x < m_Size; ++x) {
                const ColorRGBAf& pixel = m_Pixels[size_t(y * m_Size + x)];
                // Texels hold straight alpha, so the premultiplication is undone: 0.4 at alpha 0.5
                // is written as 0.8. Pixels with no alpha become black instead of dividing by 0.
                const float straighten = pixel.a > 0 ? 1 / pixel.a : 0;
                *texel++ = ColorRGBA32::FromColorRGBAf(pixel * ColorRGBAf{straighten, straighten, straighten, 1});
            }
        resources.Add(*texture, path);
    }

private:
    int m_Size;
    std::vector<ColorRGBAf> m_Pixels; // premultiplied by alpha, the top row first
};

Picture Plate(const ColorRGBAf& edge, const ColorRGBAf& top, const ColorRGBAf& bottom) {
    return Picture().Frame(RoundedBox({0, 0, kSkinPictureSize, kSkinPictureSize}, 4), edge, top, bottom);
}

/// The box lies in the upper left corner, which the style's border keeps from stretching.
Picture Toggle(const ColorRGBAf& edge, const ColorRGBAf& inside, bool isTicked) {
    Picture picture(2 * kSkinPictureSize);
    // The box spans pixels 1 to 15, within the 17 that the toggle's border protects.
    picture.Frame(RoundedBox({1, 1, 14, 14}, 3), edge, inside, inside);
    return isTicked ? picture.Fill(Stroke({{4.5f, 8.2f}, {7, 10.7f}, {11.5f, 5.3f}}, 1.9f), kMark) : picture;
}

Picture Knob(const ColorRGBAf& top, const ColorRGBAf& bottom) {
    // A radius of 7 on a side of 14 makes a circle.
    return Picture().Frame(RoundedBox({1, 1, 14, 14}, 7), kOutline, top, bottom);
}

/// `direction` is a unit vector.
Picture Arrow(Vector2f direction) {
    // `side` is the direction after a quarter turn. For {-1, 0} the line runs from (9.75, 4.5)
    // through the tip (6.25, 8) to (9.75, 11.5).
    const Vector2f center = {8, 8}, side = {-direction.y * 3.5f, direction.x * 3.5f};
    const Vector2f tip = center + direction * 1.75f, base = center - direction * 1.75f;
    return Picture().Fill(Stroke({base + side, tip, base - side}, 1.6f), kLightEdge);
}

Picture Window(const ColorRGBAf& edge, const ColorRGBAf& titleTop, const ColorRGBAf& titleBottom) {
    constexpr int kSize = 2 * kSkinPictureSize;
    const DistanceField outline = RoundedBox({0, 0, kSize, kSize}, 6);
    const DistanceField titleBar = [&](Vector2f point) {
        // The larger of two distances is the overlap of two shapes: the outline without its
        // one-pixel frame, and what lies above the title bar's lower edge. The last row of the bar
        // is 16 of 31, so it gets about half of the gradient.
        return std::max(outline(point) + 1, point.y - kSkinTitleBarHeight);
    };
    return Picture(kSize).Frame(outline, edge, kPanel, kPanel).Fill(titleBar, titleTop, titleBottom);
}

Picture WarningSign() {
    const DistanceField triangle = [](Vector2f point) {
        constexpr float kCos30 = 0.866f;
        // 0.866 and 1/2 form a unit normal, so the slanted sides are measured in true pixels. From
        // the tip at (32, 10) they reach y = 52 at 42 / 2 / 0.866 = 24.25 to either side, which
        // gives the corner points below.
        return std::max(std::abs(point.x - 32) * kCos30 - (point.y - 10) / 2, point.y - 52);
    };
    // A closed line, 10 wide, along the triangle's sides. Joined to the triangle by the smaller
    // distance, it adds 5 pixels all round and rounds the corners.
    const DistanceField corners = Stroke({{32, 10}, {56.25f, 52}, {7.75f, 52}, {32, 10}}, 10);
    return Picture(64)
        .Fill([&](Vector2f point) { return std::min(triangle(point), corners(point)); }, Hex(0xffd95a), Hex(0xf2a922))
        .Fill(Stroke({{32, 21}, {32, 37}}, 5.5f), Hex(0x2b2412))
        .Fill(RoundedBox({28.75f, 43.5f, 6.5f, 6.5f}, 3.25f), Hex(0x2b2412));
}
} // namespace

// Adds the pictures one by one. Apart from the warning sign, they get the folder and extension
// that the skin's lookup also puts around a name, so a name changed here must change in the styles
// too.
void AddSkinPictures(DefaultResources& resources) {
    auto add = [&](const char* name, const Picture& picture) {
        picture.AddTo(resources, std::string("GameSkin/") + name + ".png");
    };
    add("box", Plate(Hex(0x566273, 0.7f), Hex(0x12161c, 0.7f), Hex(0x12161c, 0.7f)));
    add("button", Plate(kOutline, Hex(0x566275), Hex(0x3a4351)));
    add("button hover", Plate(kLightEdge, Hex(0x67758b), Hex(0x465162)));
    // Equal top and bottom colours make the pressed button flat.
    add("button active", Plate(kLightAccent, kDarkAccent, kDarkAccent));
    add("button on", Plate(kOutline, kAccent, kDarkAccent));
    add("button on hover", Plate(kLightAccent, kLightAccent, kAccent));
    add("textfield", Plate(kEdge, kWell, kWell));
    add("textfield hover", Plate(kLightEdge, kWell, kWell));
    add("textfield on", Plate(kLightAccent, kWell, kWell));

    add("toggle", Toggle(kEdge, kWell, false));
    add("toggle hover", Toggle(kLightEdge, kWell, false));
    add("toggle active", Toggle(kLightAccent, kWell, false));
    add("toggle on", Toggle(kAccent, kAccent, true));
    add("toggle on hover", Toggle(kLightAccent, kLightAccent, true));
    add("toggle on active", Toggle(kLightAccent, kDarkAccent, true));

    // The trough is 6 pixels thick in the middle of the 16, so the thumb, 14 across, stands out on
    // both sides. Its radius of 3 rounds the ends fully.
    add("horizontalslider", Picture().Frame(RoundedBox({1, 5, 14, 6}, 3), kEdge, kWell, kWell));
    add("verticalslider", Picture().Frame(RoundedBox({5, 1, 6, 14}, 3), kEdge, kWell, kWell));
    add("slider thumb", Knob(Hex(0xe4e9f0), Hex(0xa9b4c4)));
    add("slidert humb hover", Knob(kMark, kMark)); // as the table of built-in resources spells it
    add("slider thumb active", Knob(kLightAccent, kAccent));

    add("horizontal scrollbar", Picture().Fill(RoundedBox({0, 2, 16, 12}, 6), kWell));
    add("vertical scrollbar", Picture().Fill(RoundedBox({2, 0, 12, 16}, 6), kWell));
    // Two pixels thinner than the trough on each side, so the trough stays visible around it.
    add("horizontal scrollbar thumb", Picture().Fill(RoundedBox({2, 4, 12, 8}, 4), kLightEdge));
    add("vertical scrollbar thumb", Picture().Fill(RoundedBox({4, 2, 8, 12}, 4), kLightEdge));
    add("arrow left", Arrow({-1, 0}));
    add("arrow right", Arrow({1, 0}));
    // y runs downwards here, so up is negative.
    add("arrow up", Arrow({0, -1}));
    add("arrow down", Arrow({0, 1}));

    add("window", Window(kOutline, Hex(0x4a5566), Hex(0x2c333e)));
    add("window on", Window(kDarkAccent, kAccent, Hex(0x1f5590)));
    // Added directly, because its name has no "GameSkin/" folder and another extension.
    WarningSign().AddTo(resources, "WarningSign.psd");
}
