#include "Runtime/Fonts/TextFormat.h"
#include "Runtime/Modules/PlayerLoopCallbacks.h"
#include "Runtime/Objects/Loading/Duplicate.h"
#include "Tests/Fonts/FontWorld.h"
#include <dlfcn.h>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::SizeIs;

// Replaces FreeType's function to count its calls: every lookup of a glyph starts with it.
static int s_CharacterLookups;
extern "C" unsigned FT_Get_Char_Index(FT_FaceRec_* face, unsigned long code) {
    static const auto s_Real = reinterpret_cast<decltype(&FT_Get_Char_Index)>(dlsym(RTLD_NEXT, "FT_Get_Char_Index"));
    ++s_CharacterLookups;
    return s_Real(face, code);
}

namespace {
int s_Flushes;
constexpr std::u16string_view kCapitals = u"ABCDEFGHIJKLMNOPQRSTUVWXYZ";

struct DynamicFont : FontWorld {
    DynamicFont() {
        s_Flushes = 0;
        Font::flushTextMeshGeneratorCache = [] { ++s_Flushes; };
    }
    static std::pair<int, int> GetSize(const Font& font) {
        return {GetTexture(font).GetDataWidth(), GetTexture(font).GetDataHeight()};
    }
    /// Returns the glyph's pixels on the device, in the order in which they are stored.
    std::vector<uint8_t> GetCoverage(const Font& font, const CharacterInfo& glyph) {
        const TestGfxDevice::Texture& image = OnDevice(GetTexture(font));
        const float width = float(image.width), height = float(image.height);
        std::vector<uint8_t> pixels;
        for (int y = int(glyph.uv.GetYMax() * height); y < int(glyph.uv.y * height); ++y)
            for (int x = int(glyph.uv.x * width); x < int(glyph.uv.GetXMax() * width); ++x)
                pixels.push_back(image.data.at(size_t(y * image.width + x)));
        return pixels;
    }
};
} // namespace

TEST(GlyphPacker, FillsCornersDiagonalByDiagonalAndThenTheNextCell) {
    GlyphPacker packer;
    packer.Reset(16, 16, 8);
    auto place = [&](int width, int height) {
        RectInt rect = {0, 0, width, height};
        return packer.Place(rect) ? std::pair(rect.x, rect.y) : std::pair(-1, -1);
    };
    EXPECT_EQ(place(3, 3), std::pair(0, 0));
    EXPECT_EQ(place(3, 5), std::pair(0, 3)); // (0, 3) is tried before (3, 0)
    EXPECT_EQ(place(2, 2), std::pair(3, 0));
    EXPECT_EQ(place(2, 2), std::pair(3, 2)); // fits at (3, 3), which lies before the cursor, then slides up
    EXPECT_EQ(place(8, 8), std::pair(8, 0));
    EXPECT_EQ(place(9, 1), std::pair(-1, -1));
    EXPECT_EQ(place(8, 7), std::pair(0, 8));
    EXPECT_EQ(place(8, 8), std::pair(8, 8));
    EXPECT_EQ(place(1, 1), std::pair(-1, -1));
}

TEST_F(DynamicFont, GlyphsInTheTextureCostNeitherFreeTypeNorTheDeviceAnything) {
    Font& font = MakeDynamicFont();
    device.TakeCalls();
    s_CharacterLookups = 0;
    font.RequestCharactersInTexture(u"tide \u03A9\n");
    font.RequestCharactersInTexture(u"tide", 30, kFontStyleItalic);
    EXPECT_GT(s_CharacterLookups, 0);
    EXPECT_THAT(TakeCalls({"UploadTextureSubData2D"}), SizeIs(9));

    s_CharacterLookups = 0;
    font.RequestCharactersInTexture(u"edit \u03A9\n", 16);
    font.RequestCharactersInTexture(u"diet", 30, kFontStyleItalic);
    EXPECT_EQ(s_CharacterLookups, 0);
    EXPECT_THAT(device.TakeCalls(), SizeIs(0));
}

TEST_F(DynamicFont, DevicesThatUpdateFontTexturesWholeGetOneUploadPerRequest) {
    gGraphicsCaps.updatesFontTexturesWhole = true;
    Font& font = MakeDynamicFont({{"m_FontRenderingMode", 2}});
    device.TakeCalls();
    font.RequestCharactersInTexture(u"L\u00AC", 32);
    EXPECT_THAT(TakeCalls({"UploadTexture"}), ElementsAre(HasSubstr("UploadTexture2D")));

    const CharacterInfo upright = GetGlyph(font, 'L', 32), turned = GetGlyph(font, 0xAC, 32);
    EXPECT_FALSE(upright.flipped);
    EXPECT_TRUE(turned.flipped);
    EXPECT_EQ(turned.uv.width * 256, -turned.vert.height);
    // Corner pixels of an L, and of a not sign, which is a bar with a hook down at its right end.
    auto getCorners = [&](const CharacterInfo& glyph) {
        const std::vector<uint8_t> pixels = GetCoverage(font, glyph);
        EXPECT_THAT(pixels, testing::Each(testing::AnyOf(0, 255)));
        const auto width = size_t(glyph.uv.width * 256);
        return std::vector{pixels.front(), pixels[width - 1], pixels[pixels.size() - width], pixels.back()};
    };
    EXPECT_THAT(getCorners(upright), ElementsAre(255, 0, 255, 255));
    EXPECT_THAT(getCorners(turned), ElementsAre(255, 255, 0, 255));
}

TEST_F(DynamicFont, AFullTextureIsRebuiltBeforeItGrowsAndKeepsThisFramesGlyphs) {
    Font& font = MakeDynamicFont({{"m_AsciiStartOffset", 32}});
    for (int size = 30; s_Flushes == 0; ++size) {
        ++gPlayerFrameCounter;
        Request(font, 'x', size, kFontStyleBold);
        ASSERT_TRUE(font.RequestCharactersInTexture(kCapitals, size));
        EXPECT_TRUE(font.HasCharacterInTexture('x', size, kFontStyleBold));
    }
    EXPECT_EQ(GetSize(font), std::pair(256, 256));
    EXPECT_FALSE(font.HasCharacterInTexture('A', 30));

    ASSERT_TRUE(font.RequestCharactersInTexture(kCapitals, 100));
    EXPECT_EQ(GetSize(font), std::pair(512, 512));
    EXPECT_EQ(s_Flushes, 2);

    Font& sizeless = MakeDynamicFont({{"m_FontSize", 0}}); // starts with packing cells of one pixel
    EXPECT_GT(Request(sizeless, 'a', 20).width, 0);
    EXPECT_EQ(GetSize(sizeless), std::pair(256, 512));
}

TEST_F(DynamicFont, TagsDecideSizeAndStyle) {
    using enum TextFormatChange::Flags;
    Font& font = MakeDynamicFont();
    // The first closing tag matches no opening tag.
    const TextFormatChange changes[] = {{.position = 0, .tagLength = 1, .flags = kClosingTag},
                                        {.position = 2, .tagLength = 1, .flags = kBold},
                                        {.position = 3, .tagLength = 1, .size = 40, .flags = kHasSize},
                                        {.position = 5, .tagLength = 1, .flags = kClosingTag},
                                        {.position = 7, .tagLength = 9, .flags = kClosingTag}};
    EXPECT_TRUE(font.RequestCharactersInTexture(u"#a##b#c#", 20, kFontStyleItalic, changes));
    EXPECT_TRUE(font.HasCharacterInTexture('a', 20, 2));
    EXPECT_TRUE(font.HasCharacterInTexture('b', 40, 3));
    EXPECT_TRUE(font.HasCharacterInTexture('c', 20, 3));
    EXPECT_THAT(TakeCalls({"UploadTextureSubData2D"}), SizeIs(3));
}

TEST_F(DynamicFont, RequestsThatCannotFitFailAndLeaveTheFontUsable) {
    Font& font = MakeDynamicFont();
    Request(font, 'a');
    for (int size : {2000, 60000, INT32_MAX}) {
        EXPECT_FALSE(font.RequestCharactersInTexture(u"W", size));
        EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("do not fit onto a single texture")));
    }
    EXPECT_EQ(Request(font, 'W', -5).vert, Rectf());
    EXPECT_TRUE(font.HasCharacterInTexture('a')); // the failed requests cleared no glyphs
    EXPECT_EQ(s_Flushes, 0);

    EXPECT_FALSE(font.RequestCharactersInTexture(kCapitals, 600));
    EXPECT_THAT(TakeReports(), SizeIs(1));
    EXPECT_EQ(s_Flushes, 1);
    EXPECT_EQ(Request(font, 'a').uv.x, 0);

    EXPECT_EQ(Request(MakeDynamicFont({{"m_CharacterSpacing", -9}, {"m_CharacterPadding", -9}}), 'a').uv.x, 0);
    EXPECT_FALSE(MakeDynamicFont({{"m_CharacterPadding", INT32_MAX}}).RequestCharactersInTexture(u"a"));
    EXPECT_THAT(TakeReports(), SizeIs(1));
}

TEST_F(DynamicFont, AGlyphThatTakesNoRoomIsRecordedOnce) {
    constexpr std::u16string_view kMissing = u"\x80"; // no font has a glyph for it
    Font& font = MakeDynamicFont({{"m_CharacterSpacing", 0}, {"m_CharacterPadding", 0}});
    font.RequestCharactersInTexture(kMissing);
    const size_t used = font.GetExtraMemoryUsed();
    font.RequestCharactersInTexture(kMissing);
    EXPECT_EQ(font.GetExtraMemoryUsed(), used);
}

TEST_F(DynamicFont, ATextureThatWasResizedFromOutsideIsRebuilt) {
    Font& font = MakeDynamicFont();
    Request(font, 'a');
    GetTexture(font).Resize(4, 4, RGBA32, false);
    Request(font, 'b');
    EXPECT_EQ(GetSize(font), std::pair(256, 256));
    EXPECT_FALSE(font.HasCharacterInTexture('a'));
    EXPECT_EQ(s_Flushes, 1);
}

TEST_F(DynamicFont, ACopyLeavesTheGlyphsOfItsSourceAlone) {
    Font& font = MakeDynamicFont();
    const std::vector<uint8_t> before = GetCoverage(font, Request(font, 'a'));
    Request(*DuplicateObject(font), 'W');
    EXPECT_EQ(GetCoverage(font, GetGlyph(font, 'a')), before);
}
