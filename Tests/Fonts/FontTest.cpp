/*
 * Checks what a font makes of its stored fields. Static fonts are built from hand-written glyph
 * records and queried directly, while dynamic ones are written to bytes, read back and asked for
 * glyphs again. In both cases the fields have to be in place before AwakeAfterLoad, which prepares
 * the font from them. Complaints are collected through TakeReports, so the tests also pin down
 * which inputs are reported.
 */
#include "Runtime/Transfer/ObjectBytes.h"
#include "Runtime/Transfer/Transfer.h"
#include "Tests/Fonts/FontWorld.h"

using testing::ElementsAre;

namespace {
struct StoredFont : FontWorld {
    static FieldValue Glyph(double index, float width) { return {index, {0, 0, 1, 1}, {0, 9, 8, -9}, width, false}; }
    static Font& MakeStaticFont(const StoredFields& fields) {
        auto* font = CreateObjectAsleep<Font>();
        SetFields(font, fields);
        font->AwakeAfterLoad(kAwakeFromFile);
        return *font;
    }
};
} // namespace

TEST_F(StoredFont, StaticGlyphsAreFoundByTheirConvertedCode) {
    Font& font = MakeStaticFont({{"m_AsciiStartOffset", 64},
                                 {"m_Kerning", 2},
                                 {"m_FontSize", 12.9},
                                 {"m_LineSpacing", 15},
                                 {"m_ConvertCase", Font::kUpperCase},
                                 {"m_CharacterRects", {Glyph(1, 3), Glyph(1, 4), Glyph(0xFFFFFFFF, 5), Glyph(3, 0)}}});
    // 'a' becomes 'A', 65, and less the start offset of 64 that is index 1. The stored advance 4
    // is multiplied by the kerning of 2.
    EXPECT_EQ(font.GetCharacterWidth('a'), 8); // the later record of two with the same index
    // The low byte of 0x141 is 0x41, so it gets the glyph of 'A'. The size 12.9 counts as 12, so
    // asking for 12 is no override and adds no report.
    EXPECT_EQ(font.GetCharacterWidth(0x141, 12), 8);
    EXPECT_EQ(font.GetCharacterWidth('B'), 10); // a record without an index is found by its place in the list
    EXPECT_FALSE(font.HasCharacter(0xE9));
    EXPECT_FALSE(font.HasCharacter('C')); // a glyph without an advance counts as missing
    EXPECT_EQ(GetGlyph(font, 'C').vert.width, 8);
    // The spacing scales with the whole size: 15 * 24 / 12 = 30.
    EXPECT_EQ(font.GetLineSpacing(24), 30);
    EXPECT_TRUE(font.RequestCharactersInTexture(u"xyz", 40));

    EXPECT_EQ(font.GetCharacterWidth('A', 0, kFontStyleBold), 8);
    EXPECT_THAT(TakeReports(), ElementsAre("Font size and style overrides are only supported for dynamic fonts."));
}

TEST_F(StoredFont, OlderDataIsConvertedToPixelsByTheTextureSize) {
    auto* texture = CreateObject<Texture2D>();
    texture->InitTexture(128, 128, Alpha8);
    Font& font = MakeStaticFont({{"m_PixelScale", -16},
                                 {"m_LineSpacing", 2},
                                 {"m_Texture", texture},
                                 {"m_CharacterRects", {Glyph(1, 0.5f), Glyph(300, 1)}}});
    // One stored unit is 128 / 16 = 8 pixels. The rectangle follows from the 1 by 1 uv area, not
    // from the stored 8 by 9 one, and the line spacing of 2 becomes 16.
    EXPECT_EQ(GetGlyph(font, 1).vert, (Rectf{0, 0, 8, -8}));
    EXPECT_EQ(font.GetCharacterWidth(300), 8);
    EXPECT_EQ(font.GetLineSpacing(), 16);
}

TEST_F(StoredFont, ADynamicFontStoresNoGlyphsAndCanBeReadAgain) {
    Font& font = MakeDynamicFont();
    SerializedBytes before, after;
    WriteObjectToVector(font, before);
    const CharacterInfo glyph = Request(font, 'W');
    WriteObjectToVector(font, after);
    // Requesting a glyph must not change what is stored.
    EXPECT_EQ(before, after);

    ReadObjectFromVector(font, before);
    font.AwakeAfterLoad(kAwakeFromFile);
    // Waking twice must do no harm: the names below are still just two, and glyphs can be
    // requested again.
    font.AwakeAfterLoad(kAwakeFromFile);
    EXPECT_FALSE(font.HasCharacterInTexture('W'));
    EXPECT_EQ(Request(font, 'W').vert, glyph.vert);
    EXPECT_THAT(std::vector(font.GetFontNames().begin(), font.GetFontNames().end()),
                ElementsAre("Liberation Sans", "Test"));
}

TEST_F(StoredFont, MissingNamesAndDataAreReportedOnceAndGiveEmptyGlyphs) {
    Font& font = MakeDynamicFont({{"m_FontNames", {}}, {"m_FontData", "no font"}});
    EXPECT_THAT(TakeReports(), ElementsAre("Font does not contain font names!", "Failed to load font from memory"));
    // Without a usable face the request still succeeds and the glyph is merely empty. Without a
    // texture, as below, the request itself fails.
    EXPECT_EQ(Request(font, 'a').width, 0);
    EXPECT_FALSE(MakeDynamicFont({{"m_Texture", PackedObject()}}).RequestCharactersInTexture(u"a"));
}
