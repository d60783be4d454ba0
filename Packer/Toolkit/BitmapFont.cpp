/*
 * Rasterises font files into glyph tables and images, and makes font prefabs from them.
 * RasteriseFont works in a fixed order: the base line comes first, since measuring uses it;
 * placing needs the measured sizes, and drawing needs the places. The result can become a texture
 * of its own, or an atlas image that PackAtlas takes in before the font refers to its sprite.
 * Dynamic fonts skip all this and pack the file. Coverage has its top row first, so both ways to a
 * texture flip it.
 */
#include "Packer/Toolkit/BitmapFont.h"
#include "Packer/Authoring.h"
#include "Packer/PackFont.h"
#include "Packer/Toolkit/Shelves.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Fonts/Faces/FontFace.h"
#include "Runtime/Fonts/Faces/GlyphBitmap.h"
#include "Toolkit/Core/FixedTexts.h"
#include "Toolkit/Images/UIAtlas.h"
#include <algorithm>
#include <bit>
#include <cmath>
#include <tuple>

using Script::New;
using Script::Ref;
using namespace UlmarEngine::Brix;

static constexpr int kLargestSize = 512;
/// Clear pixels on every side of a glyph, which its quad covers too: filtering then neither cuts its edge off nor
/// reaches a neighbour.
static constexpr int kMargin = 1;

// Leaves out U+007F to U+009F, which are control characters. That makes 95 + 96 = 191 characters.
std::u16string GetLatin1Characters() {
    std::u16string characters;
    for (auto [first, last] : {std::pair(u' ', u'~'), std::pair(u'\u00A0', u'\u00FF')})
        for (char16_t code = first; code <= last; ++code) characters += code;
    return characters;
}

// Glyphs are rendered once to be measured and again to be drawn. DrawGlyphs passes another ascent
// and relies on a bitmap of the same size, since the space was reserved from the first one.
static GlyphBitmap Render(FontFace& face, char16_t code, int size, float ascent) {
    GlyphBitmap bitmap;
    face.RenderGlyph(code, {size, 0, FontRenderingMode::Smooth, ascent, 4 * size}, bitmap);
    return bitmap;
}

/// The distance from the top of a line down to its base line.
static float FindAscent(FontFace& face, int size) {
    const char16_t tall = face.HasCharacter(u')') ? u')' : u'A';
    if (!face.HasCharacter(tall)) // a font of icons or ideographs, which fill their lines
        return std::round(float(size) * (face.GetAscent() + (1 - face.GetLineHeight()) / 2));
    // With an ascent of 0, vert.y is the height of the bracket's top above the base line. Half of
    // the line's spare rows go above it: at size 32, a bracket of 30 rows whose top is at 24 gives
    // 24 + 1 = 25.
    const GlyphBitmap bracket = Render(face, tall, size, 0);
    return std::round(bracket.vert.y + float(size - bracket.rows) / 2);
}

static void MeasureGlyphs(FontFace& face, std::u16string_view characters, BMFont& table) {
    for (char16_t code : characters) {
        if (!face.HasCharacter(code)) continue;
        const GlyphBitmap bitmap = Render(face, code, table.charSize(), float(table.baseOffset()));
        BMGlyph& glyph = *table.GetGlyph(code, true);
        glyph.advance = int(bitmap.advance);
        // A space, for example, has an advance but nothing to draw, so it gets no size or margins.
        if (!bitmap.pixels) continue;
        glyph.width = bitmap.width + 2 * kMargin;
        glyph.height = bitmap.rows + 2 * kMargin;
        // The quad grows by the margin on each side, so it starts one pixel earlier and the glyph
        // itself stays put. A bitmap 10 wide at 2 becomes a quad 12 wide at 1.
        glyph.offsetX = int(bitmap.vert.x) - kMargin;
        glyph.offsetY = int(-bitmap.vert.y) - kMargin;
    }
}

// Asks for every ordered pair, so the work grows with the square of the number of glyphs: 36,481
// pairs for 191.
static void AddKerning(const FontFace& face, BMFont& table) {
    for (BMGlyph& glyph : table.glyphs())
        for (const BMGlyph& before : table.glyphs()) {
            // The glyph that comes second stores the pair, under the index of the one before it.
            // Pairs that round to 0 pixels are left out: at size 32, -0.04 em becomes -1, and
            // -0.01 em is dropped.
            const float ems = face.GetKerning(uint32_t(before.index), uint32_t(glyph.index));
            if (const int pixels = int(std::lround(ems * float(table.charSize()))))
                glyph.SetKerning(before.index, pixels);
        }
}

/// Packs the glyphs into an image that is about square.
static void PlaceGlyphs(BMFont& table) {
    std::vector<BMGlyph*> glyphs;
    int area = 0, widest = 1;
    for (BMGlyph& glyph : table.glyphs()) {
        glyphs.push_back(&glyph);
        area += glyph.width * glyph.height;
        widest = std::max(widest, glyph.width);
    }
    std::ranges::stable_sort(glyphs, std::greater(), &BMGlyph::height);
    // At least as wide as the widest glyph, and a power of two: an area of 40,000 pixels gives
    // 200, which becomes 256. The height is whatever the shelves need, so it may be no power of
    // two.
    const int width = int(std::bit_ceil(unsigned(std::max(int(std::sqrt(area)), widest))));

    Shelves shelves(width);
    for (BMGlyph* glyph : glyphs) std::tie(glyph->x, glyph->y) = shelves.Place(glyph->width, glyph->height);
    table.SetTexWidth(width);
    table.SetTexHeight(std::max(shelves.GetHeight(), 1));
}

static void DrawGlyphs(FontFace& face, RasterisedFont& font) {
    // Resizing fills the new bytes with 0, which keeps the margins clear, as only the bitmaps are
    // copied in.
    font.coverage.resize(size_t(font.width * font.height));
    for (const BMGlyph& glyph : font.glyphs->glyphs()) {
        const GlyphBitmap bitmap = Render(face, char16_t(glyph.index), font.glyphs->charSize(), 0);
        for (int row = 0; bitmap.pixels && row < bitmap.rows; ++row)
            std::copy_n(bitmap.GetRow(row), bitmap.width,
                        &font.coverage[size_t((glyph.y + kMargin + row) * font.width + glyph.x + kMargin)]);
    }
}

RasterisedFont RasteriseFont(const std::string& path, int size, std::u16string_view characters) {
    FontFace face = FontFace::OpenFile(path, 0);
    if (!face || !(face.GetInfo().faceFlags & FontFaceInfo::kFaceScalable)) {
        ReportError("\"%s\" can't be read as a TrueType or OpenType font.", path.c_str());
        return {};
    }
    if (size < 1 || size > kLargestSize) {
        ReportError("A bitmap font's size is from 1 to %d pixels, not %d.", kLargestSize, size);
        return {};
    }

    const Ref<BMFont> table = New<BMFont>();
    table->SetCharSize(size);
    // Has to be set before MeasureGlyphs, which renders with this base line to find the vertical
    // offsets.
    table->SetBaseOffset(int(FindAscent(face, size)));
    MeasureGlyphs(face, characters, *table);
    AddKerning(face, *table);
    PlaceGlyphs(*table);
    RasterisedFont font{table, table->texWidth(), table->texHeight(), {}};
    DrawGlyphs(face, font);
    return font;
}

// ---- Assets

AtlasImage ToAtlasImage(const char* name, const RasterisedFont& font) {
    // Atlas images start with the bottom row, so the last row of coverage goes in first. An empty
    // font gives an image without pixels, which PackAtlas refuses.
    AtlasImage image{name, font.width, font.height, {}};
    image.trim = false; // the glyphs at its edges need their margins, too
    for (int y = font.height - 1; y >= 0; --y)
        for (int x = 0; x < font.width; ++x) image.pixels.push_back(font.GetPixel(x, y));
    return image;
}

static Ref<UIFont> MakeFontPrefab(const char* name) { return MakePrefab(name)->gameObject()->AddComponent<UIFont>(); }

/// Each font gets a table of its own: an atlas may trim it.
static Ref<UIFont> MakeFontPrefab(const char* name, const RasterisedFont& font) {
    const Ref<UIFont> packed = MakeFontPrefab(name);
    if (font.glyphs) packed->SetBmFont(New<BMFont>(*font.glyphs));
    return packed;
}

Ref<UIFont> PackBitmapFont(const char* name, const RasterisedFont& font) {
    const Ref<UIFont> packed = MakeFontPrefab(name, font);
    // Only the height needs rounding up, as PlaceGlyphs chose a power of two for the width. An
    // empty font gets a texture of one pixel.
    const int width = std::max(font.width, 1), height = int(std::bit_ceil(unsigned(font.height)));
    packed->SetTexHeight(height);

    const auto texture = New<UlmarEngine::Texture2D>(width, height, UlmarEngine::TextureFormat::Alpha8, false);
    Script::Array<UlmarEngine::Color> pixels(size_t(width * height));
    // Fills the texture from its top row down, so places counted from the top stay right. With 100
    // rows in a height of 128, the 28 spare ones are at the bottom.
    for (int y = 0; y < font.height; ++y)
        for (int x = 0; x < font.width; ++x) pixels[(height - 1 - y) * width + x] = font.GetPixel(x, y);
    texture->SetName(name);
    texture->SetWrapMode(UlmarEngine::TextureWrapMode::Clamp);
    texture->SetPixels(pixels);
    texture->Apply();

    const auto material = New<UlmarEngine::Material>(UlmarEngine::Shader::Find(FixedTexts::kTextShader));
    material->SetName(name);
    material->SetMainTexture(texture);
    packed->SetMaterial(material);
    return packed;
}

Ref<UIFont> PackBitmapFont(const char* name, const RasterisedFont& font, const Ref<UIAtlas>& atlas) {
    // The name must be the one that the image had in the atlas. If it is missing, the font is
    // still made and returned.
    if (!atlas->GetSprite(name)) ReportError("The atlas has no sprite \"%s\" with the image of that font.", name);
    const Ref<UIFont> packed = MakeFontPrefab(name, font);
    packed->SetSpriteName(name);
    packed->SetAtlas(atlas);
    return packed;
}

Ref<UIFont> PackDynamicFont(const char* name, const std::string& path, int defaultSize) {
    const Ref<UIFont> packed = MakeFontPrefab(name);
    packed->SetDynamicFont(As<UlmarEngine::Font>(PackFontFile(path, defaultSize)));
    packed->SetDefaultSize(defaultSize);
    return packed;
}
