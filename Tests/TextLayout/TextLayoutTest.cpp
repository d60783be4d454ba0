/*
 * Checks text layout in three stages: the parser that turns markup into a list of format changes,
 * the layout that places characters into lines, vertices and indices, and the generator and cache
 * built on it. The parser tests go through Parse. The others share a fixture whose Lay fills one
 * result that each call overwrites, so values for comparison must be copied first. Expected
 * positions follow from the fixture's font, with a line height of 20 and an ascent of 14 at the
 * default size.
 */
#include "Runtime/TextLayout/TextLayout.h"
#include "Runtime/Fonts/Font.h"
#include "Runtime/Fonts/RegisterFonts.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/Modules/PlayerLoopCallbacks.h"
#include "Runtime/Objects/ObjectModel.h"
#include "Runtime/Objects/RegisterObjects.h"
#include "Runtime/TextLayout/RegisterTextLayout.h"
#include "Runtime/TextLayout/RichText.h"
#include "Runtime/TextLayout/TextGenerator.h"
#include "Runtime/TextLayout/TextMeshGenerator.h"
#include "Runtime/Textures/RegisterTextures.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/TestFonts.h"
#include "Tests/Support/TestGfxDevice.h"
#include <gmock/gmock.h>

using testing::ElementsAre;
using Change = TextFormatChange;

// ---- Markup

static std::vector<Change> Parse(std::u16string_view text) {
    TempVector<Change> changes;
    ParseTextFormat(text, changes);
    return {changes.begin(), changes.end()};
}

// Positions count code units of the raw text, tags included. Names ignore case and values may be
// quoted. The lone < near the end is plain text, which leaves four changes.
TEST(RichText, FindsTagsInAnyCase) {
    const std::vector<Change> changes = Parse(u"a<B>b<size='20'>c</SIZE></b> < 3");
    ASSERT_EQ(changes.size(), 4u);
    EXPECT_EQ(std::tuple(changes[0].position, changes[0].tagLength, changes[0].flags), std::tuple(1, 3, Change::kBold));
    EXPECT_EQ(changes[1].size, 20);
    EXPECT_EQ(changes[3].flags, Change::kBold | Change::kClosingTag);
    EXPECT_EQ(Parse(u"<i>\u0162<\u0162></i>").size(), 2u) << "a letter whose low byte is a b is no tag";
}

// A single mistake makes the parser return nothing, even for pairs that were correct before it, as
// in the cases that begin with a complete <b></b>.
TEST(RichText, BadNestingVoidsAllMarkup) {
    for (const char16_t* text : {u"<b>a", u"a</b>", u"<b><i></b></i>", u"<b></b><width>", u"<b></b><color=red",
                                 u"</quad>", u"<color>a</color>"})
        EXPECT_TRUE(Parse(text).empty());
}

TEST(RichText, ReadsColors) {
    const std::pair<std::u16string, ColorRGBA32> cases[] = {
        {u"#f00", {255, 0, 0, 255}},        {u"#1238", {0x11, 0x22, 0x33, 0x88}}, {u"#0A0b0C", {10, 11, 12, 255}},
        {u"#01020304", {1, 2, 3, 4}},       {u"\"TEAL\"", {0, 128, 128, 255}},    {u"#12345", {255, 255, 255, 255}},
        {u"reddish", {255, 255, 255, 255}}, {u"#", {255, 255, 255, 255}}};
    // Short forms double each digit, so 1 becomes 0x11, and a missing alpha is 255. A value that
    // cannot be read gives white but still counts as a tag, or at(0) would throw.
    for (const auto& [value, color] : cases) EXPECT_EQ(Parse(u"<color=" + value + u"></color>").at(0).color, color);
}

// A quad has no closing tag, so the parser adds a closing change of length 0. The missing > is
// tolerated at the end of the text, the stray ? is skipped, and the height that is not given
// defaults to 1.
TEST(RichText, AQuadClosesItselfAndEndsWithTheText) {
    const std::u16string_view text = u"<quad material=2 size=20 ? x=0.25 width=0.5";
    const std::vector<Change> changes = Parse(text);
    ASSERT_EQ(changes.size(), 2u);
    EXPECT_EQ(changes[0].flags, Change::kQuad | Change::kHasMaterial | Change::kHasSize);
    EXPECT_EQ(changes[0].tagLength, int(text.size()));
    EXPECT_EQ(std::tuple(changes[0].material, changes[0].x, changes[0].width, changes[0].height),
              std::tuple(2, 0.25f, 0.5f, 1.f));
    EXPECT_EQ(changes[1].tagLength, 0);
}

// ---- Layout, in a font whose characters are all 10 pixels wide

class Layout : public testing::Test {
protected:
    Layout() { gGraphicsCaps.maxTextureSize = 1024; }

    // Prepare must come before Layout, and the bounds are read after both. Returns whether the
    // whole text fitted into the extents.
    bool Lay(std::u16string_view text, const TextLayoutSettings& settings = {}) {
        TextLayout layout(font, text, settings, result);
        layout.Prepare();
        const bool fits = layout.Layout();
        bounds = layout.GetBounds();
        return fits;
    }
    std::vector<int> GetLineStarts() const {
        std::vector<int> starts;
        for (const LaidOutText::Line& line : result.lines) starts.push_back(line.startIndex);
        return starts;
    }
    Vector2f CursorAt(size_t index) const { return result.characters.at(index).cursorPos; }
    // Each character owns four vertices, drawn or not, so its first corner is at four times its
    // index. An index past the end throws instead of reading stray memory.
    Vector3f CornerOf(size_t index) const { return result.vertices.at(4 * index).position; }

    // The order of the members matters: the font is created last because it needs the registered
    // types of the object model, and destruction runs the other way round.
    TestGfxDevice device;
    ObjectModel model{{RegisterObjects, RegisterTextures, RegisterFonts, RegisterTextLayout}};
    Font& font = MakeDynamicFont({{"m_LineSpacing", 20.f}, {"m_Ascent", 14.f}}, "Mono-Regular");
    LaidOutText result;
    Rectf bounds;
};

TEST_F(Layout, EveryCodeUnitHasAQuadAndMarkupTakesNoRoom) {
    Lay(u"");
    // Even empty text has one entry, for the cursor at its end, and is one line high.
    EXPECT_EQ(result.vertices.size(), 4u);
    EXPECT_EQ(bounds, (Rectf{0, 0, 0, 20}));

    Lay(u"a<color=red>b</color>\tc", {.richText = true});
    // The text has 23 code units, and the end adds one. Only a, b and c get triangles, six indices
    // each.
    EXPECT_EQ(result.vertices.size(), 4u * 24);
    EXPECT_EQ(result.indices[0].size(), 6u * 3);
    EXPECT_EQ(CursorAt(12).x, 10);
    EXPECT_EQ(result.vertices[4 * 12].color, (ColorRGBA32{255, 0, 0, 255}));
    EXPECT_EQ(CursorAt(22).x, 40) << "the character after the tab should start at the next tab stop";
}

TEST_F(Layout, WrapsAtSpacesAndInsideLongWords) {
    Lay(u"aa bb");
    // This is a copy, as the next Lay overwrites the result.
    const Vector3f unwrapped = CornerOf(3);
    Lay(u"aa bb ccccccc", {.extents = {45, 1000}});
    // The phrase "aa bb" needs 50 of the 45 available, so bb moves down. Four of the seven c fit
    // on a line, which breaks the word at 6 + 4 = 10.
    EXPECT_THAT(GetLineStarts(), ElementsAre(0, 3, 6, 10));
    EXPECT_EQ(CursorAt(3), (Vector2f{0, 20}));
    EXPECT_EQ(CornerOf(3), unwrapped + (Vector3f{-30, 20, 0}))
        << "a glyph that was already laid out should move with its word";
    EXPECT_EQ(bounds.height, 80);

    Lay(u"ab", {.extents = {3, 1000}});
    EXPECT_THAT(GetLineStarts(), ElementsAre(0, 1)) << "a glyph that never fits leaves no empty line";
}

TEST_F(Layout, AlignsLinesWithoutTheirTrailingSpaces) {
    Lay(u"aa  bbb", {.lineAlignment = LineAlignment::Right, .extents = {55, 1000}});
    // The lines end at x = 0. Two letters put the start at -20; counting the two spaces before the
    // break would give -40.
    EXPECT_EQ(CursorAt(0).x, -20);
    EXPECT_EQ(CursorAt(7).x, 0);
    Lay(u"aa\nb", {.lineAlignment = LineAlignment::Center});
    // Centered lines lie around x = 0: b starts at -5, while the wider aa spans -10 to 10 and sets
    // the bounds.
    EXPECT_EQ(CursorAt(3).x, -5);
    EXPECT_EQ(bounds, (Rectf{-10, 0, 20, 40}));
}

TEST_F(Layout, StopsAtTheLastLineThatFits) {
    EXPECT_TRUE(Lay(u"a\nb", {.extents = {0, 40}}));
    EXPECT_FALSE(Lay(u"a\nb\nc", {.extents = {0, 45}}));
    // A third line would need 60 of 45, so the characters end with the second line break.
    EXPECT_EQ(result.characters.size(), 4u);
    EXPECT_FALSE(Lay(u"aaaaaa", {.extents = {35, 25}}));
    // Three letters fit into the width of 35, and a second line would need 40 of 25, so three
    // glyphs are drawn.
    EXPECT_EQ(result.indices[0].size(), 6u * 3);
    EXPECT_FALSE(Lay(u"a\nb\nc", {.extents = {0, 45}, .generateOutOfBounds = true}));
    // With this option the layout still reports that the text does not fit, but lays out the rest
    // too.
    EXPECT_EQ(result.lines.size(), 3u);
}

TEST_F(Layout, LargerGlyphsLowerTheBaselineOfTheirLine) {
    Lay(u"a");
    const float top = CornerOf(0).y;
    Lay(u"a<size=32>a</size>\na", {.richText = true});
    EXPECT_EQ(result.lines[0].height, 40);
    // Size 32 doubles the ascent from 14 to 28, which moves the shared baseline, and the small
    // letter with it, down by 14. The next line starts 40 lower and has its usual baseline again.
    EXPECT_EQ(CornerOf(0).y, top + 14);
    EXPECT_EQ(CornerOf(19).y, top + 40);
}

TEST_F(Layout, AppliesKerning) {
    SetFields(&font, {{"m_KerningValues", {FieldValue{{int('A'), int('V')}, -3.f}}}});
    Lay(u"AVA V");
    // Five characters take 50, less 3 for the single A followed directly by V. The pair V, A has
    // no entry, and the space keeps the last two letters apart.
    EXPECT_EQ(bounds.width, 47);
}

TEST_F(Layout, ToleratesExtremeMarkupValues) {
    Lay(u"<material=-3>a</material><size=2000000000> </size><quad height=0 width=2 material=1>\t",
        {.tabSize = 0, .richText = true});
    // A negative material counts as 0, so the letter lands in the first index list and the quad in
    // the second. Zero tab size and zero height must not lead to a division that spoils the
    // bounds.
    EXPECT_EQ(result.indices[0].size(), 6u);
    EXPECT_EQ(result.indices[1].size(), 6u);
    EXPECT_TRUE(std::isfinite(bounds.width));
    TakeReports(); // the font may report the huge size

    Lay(u"<material=8>a</material>", {.richText = true});
    EXPECT_THAT(TakeReports(), ElementsAre("Only 8 materials are allowed per TextMesh."));
    // The character limit falls right after the < of the tag, so the cut leaves half a tag. The
    // extra entry in the count is the end of the text.
    Lay(std::u16string(TextLayout::kMaxCharacters - 1, 'a') + u"<b>b</b>", {.richText = true});
    EXPECT_EQ(result.characters.size(), size_t(TextLayout::kMaxCharacters) + 1);
}

TEST_F(Layout, BestFitFindsTheLargestSizeThatFits) {
    TextGenerator generator;
    auto fit = [&](float height, int startSize) {
        generator.Populate(u"a", &font,
                           {.fontSize = startSize,
                            .resizeTextForBestFit = true,
                            .resizeTextMinSize = 10,
                            .resizeTextMaxSize = 40,
                            .extents = {100, height}});
        return generator.fontSizeUsedForBestFit;
    };
    for (int startSize : {0, 14, 27, 99}) {
        // A line is 1.25 times the font size high: size 27 needs 33.75 of the 34 available and
        // size 28 would need 35. The starting size must not affect the result.
        EXPECT_EQ(fit(34, startSize), 27);
        EXPECT_EQ(fit(500, startSize), 40);
        // Size 10 needs 12.5 and does not fit into 2 either, but the search stops at the minimum.
        EXPECT_EQ(fit(2, startSize), 10);
    }
}

TEST_F(Layout, TheGeneratorPlacesByAnchorAndPivot) {
    TextGenerator generator;
    auto cursor = [&](TextAnchor anchor, float height) {
        generator.Populate(u"ab", &font, {.anchor = anchor, .extents = {100, height}, .pivot = {0.5f, 0.5f}});
        const Vector2f position = generator.result.characters[0].cursorPos;
        return std::pair(std::round(position.x), std::round(position.y));
    };
    // Here y points up, unlike in the layout above. The pivot puts the box at -50 to 50 by -30 to
    // 30, and the text is 20 by 20, so at the lower right it starts at 50 - 20 = 30 and -30 + 20 =
    // -10.
    EXPECT_EQ(cursor(TextAnchor::UpperLeft, 60), std::pair(-50.f, 30.f));
    EXPECT_EQ(cursor(TextAnchor::MiddleCenter, 60), std::pair(-10.f, 10.f));
    EXPECT_EQ(cursor(TextAnchor::LowerRight, 60), std::pair(30.f, -10.f));
    EXPECT_EQ(cursor(TextAnchor::LowerCenter, 10), std::pair(-10.f, 5.f))
        << "a text higher than its box should keep its top in view";
    EXPECT_FALSE(generator.Populate(u"ab", nullptr, {}));
}

TEST_F(Layout, TheCacheKeepsWhatWasUsedInTheLastFiveFrames) {
    const TextMeshGenerator* kept = GetTextMeshGenerator(u"a", &font, {.anchor = TextAnchor::LowerRight});
    // Any accepts an entry with whatever anchor is cached, so it finds the first one instead of
    // making another. The default anchor on the next line makes a second.
    EXPECT_EQ(GetTextMeshGenerator(u"a", &font, {.anchor = TextAnchor::Any}), kept);
    EXPECT_NE(GetTextMeshGenerator(u"a", &font, {}), kept);
    for (int frame = 1; frame <= 6; ++frame) {
        ++gPlayerFrameCounter;
        gPlayerLoopCallbacks.freeUnusedGUIObjects();
        EXPECT_EQ(GetTextMeshGenerator(u"a", &font, {.anchor = TextAnchor::LowerRight}), kept);
        // The entry used in each frame stays. The other was last used before the loop, so it
        // outlives five frames and is freed in the sixth.
        EXPECT_EQ(CountCachedTextMeshes(), frame <= 5 ? 2u : 1u);
    }
    GetTextMeshGenerator(u"ABCDEFGH", &font, {.fontSize = 200}); // rebuilds the font's texture
    // Cached meshes point into the old texture, so a rebuild drops them and leaves just the one
    // made by this call.
    EXPECT_EQ(CountCachedTextMeshes(), 1u);
}
