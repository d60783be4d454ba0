#pragma once
#include "Packer/Toolkit/AtlasBuilder.h"
#include "Toolkit/Text/UIFont.h"
#include <string>
#include <vector>

// The toolkit's fonts, while a game is packed. A bitmap font is rasterised from a TrueType or OpenType file:
//
//     const RasterisedFont face = RasteriseFont("Fonts/Title.ttf", 32);
//     label->SetBitmapFont(PackBitmapFont("Title", face));
//
// With its image in an atlas, its text shares draw calls with that atlas's sprites, and it can have symbols.

/// White glyphs on one image, and their table with kerning. A line is as high as the font's size, and a bracket stands
/// in the middle of it, as in the toolkit's dynamic fonts.
struct RasterisedFont {
    Script::Ref<UlmarEngine::Brix::BMFont> glyphs; // null, with a report, when the file is no scalable font
    int width = 0, height = 0;
    std::vector<uint8_t> coverage; // a byte for each pixel, the top row first

    UlmarEngine::Color GetPixel(int x, int y) const { return {1, 1, 1, coverage[size_t(y * width + x)] / 255.0f}; }
};

std::u16string GetLatin1Characters(); // the printable ones

/// The size is in pixels per em. Characters that the file lacks are left out.
RasterisedFont RasteriseFont(const std::string& path, int size, std::u16string_view characters = GetLatin1Characters());

AtlasImage ToAtlasImage(const char* name, const RasterisedFont& font);

// Each of these makes a prefab.

/// Makes a font with a texture and a material of its own.
Script::Ref<UlmarEngine::Brix::UIFont> PackBitmapFont(const char* name, const RasterisedFont& font);
/// Makes a font whose image is the atlas's sprite of that name.
Script::Ref<UlmarEngine::Brix::UIFont> PackBitmapFont(const char* name, const RasterisedFont& font,
                                                      const Script::Ref<UlmarEngine::Brix::UIAtlas>& atlas);
/// Makes a font that contains the file itself, which the player rasterises in the sizes that labels ask for.
Script::Ref<UlmarEngine::Brix::UIFont> PackDynamicFont(const char* name, const std::string& path, int defaultSize);
