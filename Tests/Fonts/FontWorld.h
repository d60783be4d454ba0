/*
 * Gives font tests a world with fonts registered and no system fonts to fall back on. The
 * constructor rebuilds the object model, so objects must be created after it has run. Glyphs are
 * read in two steps, a request that puts them in the texture and a lookup with the same size and
 * style. Static fonts can skip the first step.
 */
#pragma once
#include "Runtime/Fonts/Font.h"
#include "Runtime/Fonts/RegisterFonts.h"
#include "Runtime/Fonts/SystemFonts/SystemFonts.h"
#include "Runtime/Textures/Texture2D.h"
#include "Tests/Support/TestFonts.h"
#include "Tests/TextureAssets/TextureWorld.h"

/// A world for font tests, on a machine without installed fonts.
struct FontWorld : TextureWorld {
    FontWorld() {
        gGraphicsCaps.maxTextureSize = 1024;
        model.reset();
        model.emplace(std::vector<ObjectModel::Area>{RegisterObjects, RegisterTextures, RegisterFonts});
        SetSystemFontSource({}, "9.0");
    }

    static Texture2D& GetTexture(const Font& font) { return static_cast<Texture2D&>(*font.GetTexture().Deref()); }
    static CharacterInfo GetGlyph(const Font& font, char16_t code, int size = 0, int style = 0) {
        CharacterInfo glyph;
        font.GetCharacterRenderInfo(code, size, style, glyph.vert, glyph.uv, glyph.flipped);
        glyph.width = font.GetCharacterWidth(code, size, style);
        return glyph;
    }
    static CharacterInfo Request(Font& font, char16_t code, int size = 0, int style = 0) {
        EXPECT_TRUE(font.RequestCharactersInTexture({&code, 1}, size, style));
        return GetGlyph(font, code, size, style);
    }
};
