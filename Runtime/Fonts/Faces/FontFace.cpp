#include "Runtime/Fonts/Faces/FontFace.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Fonts/Faces/FontLibrary.h"
#include "Runtime/Fonts/Faces/GlyphBitmap.h"
#include <cmath>
#include <ft2build.h>
#include FT_BITMAP_H
#include FT_OUTLINE_H

static_assert(FontFaceInfo::kStyleItalic == FT_STYLE_FLAG_ITALIC && FontFaceInfo::kStyleBold == FT_STYLE_FLAG_BOLD &&
              FontFaceInfo::kFaceScalable == FT_FACE_FLAG_SCALABLE);

static constexpr FT_Pos kPixel = 64;           // one pixel in 26.6 fixed point
static constexpr FT_Fixed kFixedOne = 0x10000; // 1 in 16.16 fixed point
static constexpr FT_Fixed kBoldWidth = kFixedOne * 5 / 4, kItalicShear = kFixedOne / 4;
static constexpr FT_Pos kBoldStrokesPerEm = 32;           // how much thicker the strokes of square characters get
static constexpr uint32_t kFirstSquareCharacter = 0x2E80; // ideographs, kana and Hangul follow
static constexpr FT_UInt kPixelPerPointDPI = 72;
static constexpr int kGrayLevels = 256;

void FontFace::Closer::operator()(FT_Face face) const { FT_Done_Face(face); }

FontFace FontFace::OpenBytes(std::span<const char> file) {
    FontFace opened;
    FT_Face face;
    const auto* bytes = reinterpret_cast<const FT_Byte*>(file.data());
    if (!FT_New_Memory_Face(FontLibrary::Get(), bytes, FT_Long(file.size()), 0, &face)) opened.m_Face.reset(face);
    return opened;
}

FontFace FontFace::OpenFile(const std::string& path, int faceIndex) {
    FontFace opened;
    FT_Face face;
    if (!FT_New_Face(FontLibrary::Get(), path.c_str(), faceIndex, &face)) opened.m_Face.reset(face);
    return opened;
}

FontFaceInfo FontFace::GetInfo() const {
    return {m_Face->family_name ? m_Face->family_name : "", m_Face->style_name ? m_Face->style_name : "",
            uint32_t(m_Face->style_flags), uint32_t(m_Face->face_flags)};
}

int FontFace::GetFaceCount() const { return int(m_Face->num_faces); }

static float ToEms(const FT_FaceRec& face, FT_Short units) {
    return face.units_per_EM ? float(units) / float(face.units_per_EM) : 0;
}
float FontFace::GetAscent() const { return ToEms(*m_Face, FT_Short(m_Face->height + m_Face->descender)); }
float FontFace::GetLineHeight() const { return ToEms(*m_Face, m_Face->height); }

bool FontFace::HasCharacter(uint32_t code) const { return FT_Get_Char_Index(m_Face.get(), code) != 0; }

float FontFace::GetKerning(uint32_t left, uint32_t right) const {
    const FT_Face face = m_Face.get();
    FT_Vector kerning = {};
    FT_Get_Kerning(face, FT_Get_Char_Index(face, left), FT_Get_Char_Index(face, right), FT_KERNING_UNSCALED, &kerning);
    return ToEms(*face, FT_Short(kerning.x));
}

// ---- Rasterising

static FT_Int32 GetFreeTypeLoadFlags(FontRenderingMode mode) {
    switch (mode) {
    case FontRenderingMode::Smooth:
    case FontRenderingMode::SystemDefault: return FT_LOAD_NO_HINTING;
    case FontRenderingMode::HintedSmooth: return FT_LOAD_DEFAULT;
    case FontRenderingMode::HintedRaster: return FT_LOAD_TARGET_MONO;
    }
    ReportError("Unknown font rendering mode.");
    return FT_LOAD_NO_HINTING;
}

static void ThickenStrokes(FT_Outline& outline, int size) {
    const FT_Pos growth = size * kPixel / kBoldStrokesPerEm;
    FT_Outline_Embolden(&outline, growth);
    FT_Outline_Translate(&outline, -growth / 2, -growth / 2); // it grew to the upper right
}

/// Imitates what the face lacks. Bold letters are widened, but ideographs and the punctuation between them fill their
/// cells, and would run into each other: their strokes are thickened.
static void ImitateStyle(FT_GlyphSlot slot, uint32_t code, int size, int style) {
    const FT_Long ownStyle = slot->face->style_flags;
    const bool isBold = style & kFontStyleBold && !(ownStyle & FT_STYLE_FLAG_BOLD);
    const bool isItalic = style & kFontStyleItalic && !(ownStyle & FT_STYLE_FLAG_ITALIC);
    const bool fillsCell = code >= kFirstSquareCharacter || slot->metrics.horiAdvance >= size * kPixel;
    const FT_Matrix matrix = {isBold && !fillsCell ? kBoldWidth : kFixedOne, isItalic ? kItalicShear : 0, 0, kFixedOne};
    FT_Outline_Transform(&slot->outline, &matrix);
    if (isBold && fillsCell) ThickenStrokes(slot->outline, size);
}

static bool IsOutlineLargerThan(const FT_Outline& outline, int limit) {
    FT_BBox box;
    FT_Outline_Get_CBox(&outline, &box);
    return std::max(double(box.xMax) - double(box.xMin), double(box.yMax) - double(box.yMin)) > double(limit * kPixel);
}

/// Gives a glyph's bitmap one byte a pixel, from 0 to 255. Returns null if FreeType can't convert it.
static const FT_Bitmap* ConvertToCoverage(const FT_Bitmap& bitmap) {
    if (bitmap.pixel_mode == FT_PIXEL_MODE_GRAY) return &bitmap;
    constexpr FT_Int kRowAlignment = 4;
    FT_Bitmap& converted = FontLibrary::GetConvertedBitmap();
    if (FT_Bitmap_Convert(FontLibrary::Get(), &bitmap, &converted, kRowAlignment)) return nullptr;
    if (converted.num_grays > 1 && converted.num_grays != kGrayLevels) {
        const int step = (kGrayLevels - 1) / (converted.num_grays - 1);
        for (uint8_t& value : std::span(converted.buffer, size_t(converted.rows) * size_t(std::abs(converted.pitch))))
            value = uint8_t(value * step);
    }
    return &converted;
}

bool FontFace::RenderGlyph(uint32_t code, const GlyphSettings& settings, GlyphBitmap& glyph) {
    const FT_Face face = m_Face.get();
    const FT_UInt index = FT_Get_Char_Index(face, code);
    if (!index) return true;
    const FT_Int32 flags = GetFreeTypeLoadFlags(settings.mode);
    if (FT_Set_Char_Size(face, 0, settings.size * kPixel, kPixelPerPointDPI, kPixelPerPointDPI) ||
        FT_Load_Glyph(face, index, flags))
        return settings.size <= settings.sizeLimit; // FreeType refuses huge sizes, all of them above the limit

    const FT_GlyphSlot slot = face->glyph;
    if (slot->format != FT_GLYPH_FORMAT_BITMAP) {
        ImitateStyle(slot, code, settings.size, settings.style);
        if (IsOutlineLargerThan(slot->outline, settings.sizeLimit)) return false;
        if (FT_Render_Glyph(slot, FT_LOAD_TARGET_MODE(flags))) return true;
    }
    if (std::max(slot->bitmap.width, slot->bitmap.rows) > unsigned(settings.sizeLimit)) return false;
    const FT_Bitmap* bitmap = ConvertToCoverage(slot->bitmap);
    const bool isBlank = !bitmap || !bitmap->width || !bitmap->rows;
    if (!isBlank && (!bitmap->buffer || bitmap->pitch < int(bitmap->width))) return true;

    if (!isBlank) glyph = {bitmap->buffer, int(bitmap->width), int(bitmap->rows), bitmap->pitch, {}, 0};
    glyph.vert = {float(slot->bitmap_left), float(slot->bitmap_top) - settings.ascent, float(glyph.width),
                  float(-glyph.rows)};
    // Imitated bold letters keep the narrow advance: games' texts would be wrapped elsewhere otherwise.
    glyph.advance = float(std::floor(double(slot->metrics.horiAdvance) / kPixel + 0.5));
    return true;
}
