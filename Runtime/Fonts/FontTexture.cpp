// A dynamic font's texture: its size, and how a glyph gets into it. Glyphs go to the device one by one; on a device
// that updates font textures whole they go into the image in memory, which the request then uploads.
#include "Runtime/Core/Report.h"
#include "Runtime/Fonts/Faces/GlyphBitmap.h"
#include "Runtime/Fonts/Font.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/Modules/PlayerLoopCallbacks.h"
#include "Runtime/Textures/Texture2D.h"
#include <bit>
#include <cstring>

static constexpr int kLargestTexture = 4096;
static constexpr int64_t kEmsPerCell = 8;        // least side of a packing cell, in ems at the font's own size
static constexpr int64_t kLargestEmsPerCell = 4; // the same for a texture that grew, at the largest requested size

static int GetTextureSizeLimit() {
    return int(std::bit_floor(unsigned(std::min(gGraphicsCaps.maxTextureSize, kLargestTexture))));
}

static void ReportSizeLimit(const Font& font) {
    ReportErrorAbout(font.GetInstanceID(),
                     "Failed to generate dynamic font texture, because all the needed characters do not fit onto a "
                     "single texture. Try using less text or a smaller font size.");
}

Texture2D* Font::GetDynamicTexture() const {
    Texture* texture = m_Texture;
    return texture && texture->GetClassID() == Texture2D::kClassID ? static_cast<Texture2D*>(texture) : nullptr;
}

bool Font::HasWantedImage(const Texture2D& texture) const {
    return texture.IsUploaded() && texture.GetDataWidth() == m_TexWidth && texture.GetDataHeight() == m_TexHeight &&
           texture.GetTextureFormat() == Alpha8 && !texture.HasMipMap() &&
           (texture.HasPixels() || !gGraphicsCaps.updatesFontTexturesWhole);
}

bool Font::ResetDynamicTexture() {
    m_IsTextureReady = false;
    m_CharacterRects.clear();
    RebuildCharacterLookup();

    if (const int limit = GetTextureSizeLimit(); m_TexWidth > limit || m_TexHeight > limit) {
        ReportSizeLimit(*this);
        m_TexWidth = m_TexHeight = limit;
        return false;
    }
    Texture2D* texture = GetDynamicTexture();
    if (!texture) return false;
    if (gGraphicsCaps.updatesFontTexturesWhole)
        texture->KeepPixelsInMemory();
    else
        texture->KeepContentOnDeviceOnly();

    if (!HasWantedImage(*texture) || !texture->HasPixels())
        if (!texture->InitTexture(m_TexWidth, m_TexHeight, Alpha8)) return false;
    memset(texture->GetImageData(), 0, size_t(m_TexWidth) * size_t(m_TexHeight));
    texture->UpdateImageData();

    RaiseCellSize(kEmsPerCell * m_FontSize);
    m_Packer.Reset(m_TexWidth, m_TexHeight, m_PackCellSize);
    m_IsTextureReady = true;
    return true;
}

void Font::GrowDynamicTexture(int largestSize) {
    int& shorterSide = m_TexWidth < m_TexHeight ? m_TexWidth : m_TexHeight;
    shorterSide *= 2;
    RaiseCellSize(kLargestEmsPerCell * largestSize);
}

void Font::RaiseCellSize(int64_t wanted) {
    const int64_t size = std::min<int64_t>(std::max<int64_t>(wanted, m_PackCellSize), m_TexWidth);
    m_PackCellSize = int(std::bit_ceil(uint64_t(size)));
}

// ---- Glyphs

/// Copies the pixels without padding between the rows. A turned glyph has its rows as columns, as CharacterInfo says.
static TempVector<uint8_t> PackPixels(const GlyphBitmap& glyph, bool turn) {
    TempVector<uint8_t> pixels(size_t(glyph.width) * size_t(glyph.rows));
    uint8_t* out = pixels.data();
    if (turn) {
        for (int column = glyph.width - 1; column >= 0; --column)
            for (int row = glyph.rows - 1; row >= 0; --row) *out++ = glyph.GetRow(row)[column];
    } else {
        for (int row = 0; row < glyph.rows; ++row) out = std::copy_n(glyph.GetRow(row), glyph.width, out);
    }
    return pixels;
}

static void WritePixels(Texture2D& texture, const RectInt& area, std::span<const uint8_t> pixels) {
    if (ImageView image; gGraphicsCaps.updatesFontTexturesWhole && texture.GetImageView(image))
        image.BlitImageAt(area.x, area.y, ImageView(area.width, area.height, area.width, Alpha8, pixels.data()));
    else
        GetGfxDevice().UploadTextureSubData2D(texture.GetTextureID(), pixels.data(), int(pixels.size()), 0, area.x,
                                              area.y, area.width, area.height, Alpha8, texture.GetDeviceColorSpace());
}

Font::Placement Font::AddCharacterToTexture(uint32_t code, int size, int style) {
    const int limit = GetTextureSizeLimit();
    const int spacing = std::clamp(m_CharacterSpacing, 0, limit + 1), pad = std::clamp(m_CharacterPadding, 0, limit);
    const int margin = spacing + 2 * pad;
    GlyphBitmap glyph;
    if (margin > limit || !RenderGlyphBitmap(code, size, style | int(m_DefaultStyle), limit - margin, glyph)) {
        ReportSizeLimit(*this);
        return Placement::Impossible;
    }

    // Rectangles pack better when they all stand upright.
    const bool flipped = glyph.width > glyph.rows;
    const int width = flipped ? glyph.rows : glyph.width, height = flipped ? glyph.width : glyph.rows;
    RectInt place = {0, 0, width + margin, height + margin};
    // A glyph without advance counts as absent, so every request brings it here. One that takes no room would never
    // fill the texture, and its records would pile up.
    if (!place.width && !place.height && FindGlyph(code, size, style)) return Placement::Done;
    if (!m_Packer.Place(place)) return Placement::TextureFull;
    if (glyph.pixels)
        WritePixels(*GetDynamicTexture(), {place.x + pad, place.y + pad, width, height}, PackPixels(glyph, flipped));

    const int paddedWidth = width + 2 * pad, paddedHeight = height + 2 * pad;
    const Rectf uv = {float(place.x) / float(m_TexWidth), float(place.y + paddedHeight) / float(m_TexHeight),
                      float(paddedWidth) / float(m_TexWidth), float(-paddedHeight) / float(m_TexHeight)};
    const Rectf vert = {glyph.vert.x - float(pad), glyph.vert.y + float(pad), glyph.vert.width + float(2 * pad),
                        glyph.vert.height - float(2 * pad)};
    AddGlyphRecord({.uv = uv, .vert = vert, .width = glyph.advance, .flipped = flipped}, code, size, style);
    return Placement::Done;
}

void Font::AddGlyphRecord(CharacterInfo glyph, uint32_t code, int size, int style) {
    glyph.index = ConvertCharacter(code);
    glyph.size = size == m_FontSize ? 0 : size;
    glyph.style = style;
    glyph.addedFrame = gPlayerFrameCounter;
    m_CharacterRects.push_back(glyph);
    SetGlyphLookup(glyph);
}
