// Markup, measuring, wrapping and printing, in a font whose characters advance by 10 and whose lines are 20 high.
#include "Packer/Toolkit/BitmapFont.h"
#include "Runtime/Core/Files/Files.h"
#include "Tests/Support/TemporaryFolder.h"
#include "Tests/Support/TestFonts.h"
#include "Tests/ToolkitText/TextWorld.h"
#include <fstream>

namespace {
using Alignment = BrixText::Alignment;

// Print checks that each vertex has a texture coordinate and a colour, so the tests below may
// index the three lists alike.
struct TextEngine : TextWorld {
    void SetUp() override { LoadTextEngine(font, 1000); }
    UIGeometry Print(const String& text) {
        UIGeometry printed;
        BrixText::Print(text, printed.verts, &printed.uvs, &printed.cols);
        EXPECT_EQ(printed.uvs.size, printed.verts.size);
        EXPECT_EQ(printed.cols.size, printed.verts.size);
        return printed;
    }
};

/// Each quad's left, bottom, right and top.
std::vector<Vector4> Boxes(const BetterList<Vector3>& verts) {
    // A quad has four vertices in a row. The first is its bottom left and the third its top right,
    // so these two give the whole box of an upright quad.
    std::vector<Vector4> boxes;
    for (int i = 0; i < verts.size; i += 4) boxes.push_back({verts[i].x, verts[i].y, verts[i + 2].x, verts[i + 2].y});
    return boxes;
}
std::vector<float> LeftEdges(const BetterList<Vector3>& verts) {
    std::vector<float> edges;
    for (const Vector4& box : Boxes(verts)) edges.push_back(box.x);
    return edges;
}
std::vector<std::string> QuadColors(const UIGeometry& printed) {
    std::vector<std::string> colors;
    // Only the first vertex of each quad is read, which is enough where a quad has one colour. The
    // test of gradients looks at single vertices instead.
    for (int i = 0; i < printed.cols.size; i += 4) colors.push_back(printed.cols[i].ToString().Utf8());
    return colors;
}
} // namespace

TEST_F(TextEngine, OnlyWellFormedCodesAreStripped) {
    // Codes are lower case, and colours have two, six or eight hexadecimal digits; others, such as
    // [B] or [ff88], stay as text. An unclosed url with an address takes the rest of the text with
    // it, while a bare "[url=" at the end stays.
    const std::pair<const char*, const char*> cases[] = {
        {"[b][i][u][s][c]a[/c][/s][/u][/i][/b]", "a"},
        {"[sub]a[/sub][sup]b[/sup]", "ab"},
        {"[ff8800]a[FF880080]b[80]c[-][-][-]", "abc"},
        {"[url=x y]a[/url]", "a"},
        {"a[url=never closed", "a"},
        {"[gg8800][B][ff88][ff880][][x]", "[gg8800][B][ff88][ff880][][x]"},
        {"[[b]b]", "[b]"}, // the result is not stripped again
        {":) [url=", ":) [url="},
        {"[ff8800", "[ff8800"},
    };
    for (auto [marked, plain] : cases) EXPECT_EQ(BrixText::StripSymbols(marked), plain) << marked;
    // Null stays null and does not become an empty string.
    EXPECT_EQ(BrixText::StripSymbols(nullptr), nullptr);
    // The alpha of 0.2 is not written, and the green of 0.5 is rounded up to 80.
    EXPECT_EQ(BrixText::EncodeColor("a", Color(1, 0.5f, 0, 0.2f)), "[c][FF8000]a[-][/c]");
    // Parsing starts at index 1, behind the number sign. Digits of either case are read, and
    // capitals are written.
    EXPECT_EQ(BrixText::EncodeColor32(BrixText::ParseColor32("#0a1B2c3D", 1)), "0A1B2C3D");
    // An alpha above 1 is clamped before it is written.
    EXPECT_EQ(BrixText::EncodeAlpha(7), "FF");
}

TEST_F(TextEngine, AColorInheritsTheAlphaBelowItAndMayBePremultiplied) {
    BetterList<Color> colors;
    colors.Add(Color(1, 1, 1, 0.5f));
    BrixText::Style style;
    int index = 0;
    const String text = "[ff0000][-][-]";
    ASSERT_TRUE(BrixText::ParseSymbol(text, index, &colors, true, style));
    // The code names no alpha, so it takes the 0.5 below it. Premultiplying then scales all four
    // channels by that alpha: red goes from 1 to 0.5 and alpha from 0.5 to 0.25.
    EXPECT_EQ(colors[1], Color(0.5f, 0, 0, 0.25f));
    // The loop reads both closing codes, up to index 8 + 3 + 3 = 14. The second finds only the
    // base colour, which must stay in the list, as later text still needs a colour.
    while (BrixText::ParseSymbol(text, index, &colors, true, style)) {}
    EXPECT_EQ(index, 14);
    EXPECT_EQ(colors.size, 1);
}

TEST_F(TextEngine, Measures) {
    BrixText::spacingX = 2;
    BrixText::regionWidth = 50;
    BrixText::Update();
    // Spacing stands between characters: "abc" is 3 * 10 + 2 * 2 = 34 wide. The pair "AV" is
    // kerned by -2 and so comes to 20. Missing characters, tabs and codes add nothing, a symbol is
    // 20 wide, and a thin space is 5. "abcdef" breaks after four characters, since 46 fits in 50
    // and 58 does not.
    const std::pair<const char*, Vector2> cases[] = {
        {"", {0, 0}},     {"abc", {34, 20}},          {"abc\n", {36, 40}}, // the spacing before a line feed counts
        {"AV", {20, 20}}, {"a~\t[b]b[/b]", {22, 20}}, {"a:)", {32, 20}},   {"abcdef", {46, 40}}, {"a\u2009", {17, 20}},
    };
    for (auto [text, size] : cases) EXPECT_EQ(BrixText::CalculatePrintedSize(text), size) << text;
}

TEST_F(TextEngine, TheOffsetToFitIsAnIndexEvenPastMissingCharacters) {
    // Three characters of 10 fit in 35, counted from the end of the text.
    BrixText::regionWidth = 35;
    EXPECT_EQ(BrixText::CalculateOffsetToFit("abc"), 0);
    EXPECT_EQ(BrixText::GetEndOfLineThatFits("abcdef"), "def");
    // The missing characters have no width but still count in the index. An offset counted in
    // glyphs would be 3 too small here and cut in the wrong place.
    EXPECT_EQ(BrixText::GetEndOfLineThatFits("~~~abcdef"), "def");
    // A symbol is kept whole: 20 for it and 10 for the "f" make 30.
    EXPECT_EQ(BrixText::GetEndOfLineThatFits("abc:)f"), ":)f");
}

TEST_F(TextEngine, Wraps) {
    enum Flags { kPlain, kKeepCount = 1, kEllipsis = 2 };
    // A maxLines of 0 sets no limit. The height is large by default, so that only the cases that
    // name one are cut by it.
    const struct {
        const char *text, *wrapped;
        bool fits;
        int maxLines = 0, flags = kPlain, height = 1000;
    } cases[] = {
        {"", " ", true},
        {"one two three", "one\ntwo\nthree", true},
        {"ab cd ef", "ab cd\nef", true},
        {"ab\n\ncd", "ab\n\ncd", true},
        {"[ff0000]ab[-] c~d", "[ff0000]ab[-] c~d", true},
        {"ab :):)", "ab\n:):)", true},
        {"abcdefgh", "abcde\nfgh", false},
        {"abcdefgh ij", "abcdefgh\nij", false, 0, kKeepCount}, // printing breaks the word
        {"一一一一一一一", "一一一一一\n一一", true},
        {"一一一一一 一一", "一一一一一\n一一", true, 0, kKeepCount},
        {"a\U0001F600 b cde", "a\U0001F600 b\ncde", true}, // words stay whole behind an emoji
        {"ab cdefg", "ab cd", false, 1},
        {"ab cdefg", "ab...", false, 1, kEllipsis},
        {"abcdefg", "abc...", false, 1, kEllipsis},
        {"[b]abcd[/b]efg", "[b]abc...", false, 1, kEllipsis},
        {"ab[b]cd[/b] efg", "ab[b]c...", false, 1, kEllipsis},
        {"ab\ncd\nef", "ab\ncd", true, 2},
        {"ab\ncd\nef", "ab\ncd", false, 5, kPlain, 40}, // the height cuts it off
        {"ab\ncd\n", "ab\ncd", true, 5, kPlain, 40},
        {"ab\ncd\nef", "ab\ncd", false, 0, kPlain, 40},
        {"ab", "", false, 0, kPlain, 19},
    };
    // Five characters fit on a line, so "ab cd" fills it exactly. A word that has to be broken
    // makes the result false, but a break between Chinese characters does not. When the count is
    // kept, a line feed may replace a space but is not added inside a word. With an ellipsis, a
    // space before the dots is dropped and codes that are open at the cut stay open.
    BrixText::regionWidth = 50;
    for (const auto& c : cases) {
        SCOPED_TRACE(c.text);
        // The two limits differ in their result: "ab\ncd\nef" cut to two lines by maxLines still
        // fits, while the same cut made by a height of 40 does not.
        BrixText::maxLines = c.maxLines;
        BrixText::regionHeight = c.height;
        String wrapped;
        EXPECT_EQ(BrixText::WrapText(c.text, wrapped, c.flags & kKeepCount, false, c.flags & kEllipsis), c.fits);
        EXPECT_EQ(wrapped, c.wrapped);
    }

    BrixText::regionHeight = 1000;
    BrixText::maxLines = 1;
    BrixText::spacingX = 2;
    // Update has to follow the change of spacing, as in the tests of measuring and of positions.
    BrixText::Update();
    String wrapped;
    BrixText::WrapText("abcdefg", wrapped, false, false, true);
    // Without spacing the same text kept three letters before its dots.
    EXPECT_EQ(wrapped, "ab...") << "the dots are spaced as well";
}

TEST_F(TextEngine, EachWrappedLineClosesAndReopensItsColors) {
    BrixText::regionWidth = 50;
    String wrapped;
    BrixText::WrapText("[ff0000]abc def[-] g", wrapped, true);
    // A line opens with the base colour, then with the colours still open from the line before,
    // and closes them all at its end. The first line has two open colours and so ends in two
    // closing codes. The reopened code is in capitals because it is written anew from the colour,
    // not copied from the text.
    EXPECT_EQ(wrapped, "[FFFFFF][ff0000]abc[-][-]\n[FFFFFF][FF0000]def[-] g[-]");

    // The code of a word that moves to the next line counts once.
    BrixText::WrapText("abc [ff0000]def[-] ghi", wrapped, true);
    EXPECT_EQ(wrapped, "[FFFFFF]abc[-]\n[FFFFFF][ff0000]def[-][-]\n[FFFFFF]ghi[-]");

    // To keep the character count, a broken word gets no line feed.
    BrixText::WrapText("[ff0000]abcdefg", wrapped, true, true, false);
    EXPECT_EQ(wrapped, "[FFFFFF][ff0000]abcde[-][-][-][FFFFFF][FF0000]fg[-]");

    BrixText::WrapText("[ff000080]abc def", wrapped, true);
    // A reopened code keeps its alpha and so has eight digits when the colour is not opaque.
    EXPECT_EQ(wrapped, "[FFFFFF][ff000080]abc[-][-]\n[FFFFFF][FF000080]def[-]");

    // With codes switched off, any that were added would be printed as text, so the lines come out
    // bare even though colours are asked for.
    BrixText::encoding = false;
    BrixText::WrapText("abc def", wrapped, true);
    EXPECT_EQ(wrapped, "abc\ndef");
}

TEST_F(TextEngine, PrintsGlyphsAndSymbolsAndBreaksLinesAgain) {
    // "AV " takes 28 after kerning and "a" ends at 38, so the symbol of 20 does not fit in 45 and
    // moves to the second line. The line feed then puts "b" on the third. A glyph is 8 by 16 and
    // stands 1 from the left and 2 from the top of its cell, which gives "a" the box from 29 to
    // 37.
    BrixText::regionWidth = 45;
    const UIGeometry printed = Print("AV ~a:)\nb");
    EXPECT_THAT(Boxes(printed.verts),
                ElementsAre(Vector4{1, -18, 9, -2}, Vector4{9, -18, 17, -2}, Vector4{29, -18, 37, -2},
                            Vector4{2, -38, 18, -22}, Vector4{1, -58, 9, -42}));
    // Rows of the atlas are counted from the top but v grows upwards, so the bottom edge at row 32
    // becomes 1 - 32 / 128.
    EXPECT_EQ(printed.uvs[0], (Vector2{8 / 128.0f, 1 - 32 / 128.0f}));
    EXPECT_EQ(printed.uvs[2], (Vector2{16 / 128.0f, 1 - 16 / 128.0f}));
    // Vertex 14 is the top right corner of the fourth quad, the symbol.
    EXPECT_EQ(printed.uvs[14], (Vector2{80 / 128.0f, 1}));

    BrixText::regionWidth = 15;
    // The four vertices are those of "a"; the "b" behind the symbol is lost as well.
    EXPECT_EQ(Print("a\n:)b").verts.size, 4); // printing stops at a symbol that is wider than a line
}

TEST_F(TextEngine, PrintsStyles) {
    // Bold draws a glyph four times, and the line of a bold character is repeated too, which makes
    // 4 + 4 = 8 quads. A plain space has no quad but an underlined one does, hence 6 for "a b".
    // Symbols ignore styles and keep their single quad.
    const std::pair<const char*, int> quads[] = {
        {"a b", 2}, {"[b]a", 4}, {"[u]a b", 6}, {"[b][s]a", 8}, {"[b][u]:)", 1}};
    for (auto [text, count] : quads) EXPECT_EQ(Print(text).verts.size, 4 * count) << text;

    // The line spans the full advance from 10 to 20, not just the glyph from 11 to 19, so the
    // lines of neighbours join up.
    EXPECT_EQ(Boxes(Print("a[u]b").verts)[2], (Vector4{10, -18, 20, -2}));
    // Both styles scale by 0.75: the glyph shrinks from 8 by 16 to 6 by 12 and the advance to 7.5,
    // so the second one starts at 7.5 + 0.75 = 8.25. The raised glyph stands 9 above the lowered
    // one.
    EXPECT_THAT(Boxes(Print("[sub]a[/sub][sup]a").verts),
                ElementsAre(Vector4{0.75f, -21.5f, 6.75f, -9.5f}, Vector4{8.25f, -12.5f, 14.25f, -0.5f}));
    const UIGeometry italic = Print("[i]a");
    // The top edge leans to the right by a fifth of the glyph's height of 16.
    EXPECT_FLOAT_EQ(italic.verts[1].x - italic.verts[0].x, 3.2f);
}

TEST_F(TextEngine, PrintsColors) {
    BrixText::tint = Color(1, 0, 1);
    // A colour code is multiplied by the tint, so 00ffff under magenta leaves blue, except inside
    // [c], where it is used as it is. A symbol keeps its own colours and takes only the alpha of
    // the text: [00] hides it and [ff] shows it again.
    EXPECT_THAT(QuadColors(Print("a[00ffff]b[c]c[/c][-][-][00]d:)[ff]:)")),
                ElementsAre("#FF00FFFF", "#0000FFFF", "#00FFFFFF", "#FF00FF00", "#FFFFFF00", "#FFFFFFFF"));
    BrixText::symbolStyle = BrixText::SymbolStyle::Colored;
    // In this style the symbol takes the tint like a letter.
    EXPECT_THAT(QuadColors(Print(":)")), ElementsAre("#FF00FFFF"));

    // This glyph lies in a single channel of the texture, and the vertex colour has to tell which.
    // The component of that channel stays at 255 while the others drop to 124, or 7C.
    font->bmFont()->GetGlyph('p')->channel = 2;
    BrixText::tint = Color::white();
    EXPECT_THAT(QuadColors(Print("p")), ElementsAre("#7CFF7C7C"));
}

TEST_F(TextEngine, OuterAlphasReachOnlyGradients) {
    // The code with alpha 0 lies directly below the colour of "a" and "c", but two levels below
    // that of "b". Once a gradient is on, only "b" takes the 0.
    const String nested = "[ffffff00][ffffffff]a[ffffffff]b[-]c";
    EXPECT_THAT(QuadColors(Print(nested)), ElementsAre("#FFFFFFFF", "#FFFFFFFF", "#FFFFFFFF"));
    BrixText::gradient = true;
    EXPECT_THAT(QuadColors(Print(nested)), ElementsAre("#FFFFFFFF", "#FFFFFF00", "#FFFFFFFF"));

    BrixText::gradientBottom = Color::black();
    const UIGeometry shaded = Print("a"); // the glyph covers pixels 2 to 18 of a line of 20
    // The bottom edge is 2 of 20 up the line, so it gets a tenth of the way from black to white,
    // 25. The top edge at 18 of 20 gets nine tenths, 229.
    EXPECT_EQ(shaded.cols[0].r, 25);
    EXPECT_EQ(shaded.cols[1].r, 229);
}

TEST_F(TextEngine, AlignsEachLine) {
    // An edge is the start of the line plus the glyph's inset of 1. Aligned right, "ab" starts at
    // 100 - 20 = 80 and so shows 81. Justified in 40, "abc" has 10 to spare, shared as 5 for each
    // of two gaps; in 50 the 20 to spare are too much and the line stays at the left.
    const struct {
        Alignment alignment;
        int width;
        const char* text;
        std::vector<float> leftEdges;
    } cases[] = {
        {Alignment::Automatic, 100, "ab", {1, 11}},
        {Alignment::Right, 100, "ab\nc", {81, 91, 91}},
        {Alignment::Center, 100, "ab\nc", {41, 51, 46}},
        {Alignment::Center, 100, "a\u2009", {44}}, // 42.5 would lie between pixels
        {Alignment::Justified, 40, "abc", {1, 16, 31}},
        {Alignment::Justified, 50, "abc", {1, 11, 21}},
    };
    for (const auto& c : cases) {
        BrixText::alignment = c.alignment;
        BrixText::rectWidth = c.width;
        EXPECT_EQ(LeftEdges(Print(c.text).verts), c.leftEdges) << c.text << " in " << c.width;
    }
}

TEST_F(TextEngine, FindsCharactersByPosition) {
    // Lines are now 30 apart but still 20 high, which leaves a gap from -20 to -30. Three
    // characters fit on a line, so "d" stands alone on the second.
    BrixText::spacingY = 10;
    BrixText::regionWidth = 30;
    BrixText::Update();
    const String text = "a[b]bcd";
    BetterList<Vector3> verts;
    BetterList<int> indices;
    BrixText::PrintExactCharacterPositions(text, verts, indices);
    // Indices count the code: "b" is character 4 of the text, although it is the second one
    // printed.
    EXPECT_EQ(BrixText::GetExactCharacterIndex(verts, indices, {15, -10}), 4);
    EXPECT_EQ(BrixText::GetExactCharacterIndex(verts, indices, {5, -35}), 6);
    EXPECT_EQ(BrixText::GetExactCharacterIndex(verts, indices, {15, -25}), 0); // between the lines

    verts.Clear();
    indices.Clear();
    BrixText::PrintApproximateCharacterPositions(text, verts, indices);
    // The approximate search takes a point anywhere. 18 is nearer to the end of "b" at 20 than to
    // its start at 10, so the answer is the place behind it, 5. A point far to the right on the
    // last line gives the end of the text, 7.
    EXPECT_EQ(BrixText::GetApproximateCharacterIndex(verts, indices, {18, 50}), 5);
    EXPECT_EQ(BrixText::GetApproximateCharacterIndex(verts, indices, {500, -30}), 7);
}

TEST_F(TextEngine, PrintsCaretAndSelection) {
    // The caret is 2 wide, centred on its place, and belongs to the end of the selection, which
    // may lie before the start. The highlight has one box for each line; an empty line gets one 2
    // wide, so that a selected line feed can be seen.
    const struct {
        int start, end;
        Vector4 caret;
        std::vector<Vector4> highlight;
    } cases[] = {
        {1, 1, {9, -20, 11, 0}, {}},
        {2, 0, {-1, -20, 1, 0}, {{0, -20, 20, 0}}},
        {1, 5, {9, -60, 11, -40}, {{10, -20, 20, 0}, {0, -40, 2, -20}, {0, -60, 10, -40}}},
        {4, 7, {-1, -80, 1, -60}, {{0, -60, 20, -40}, {0, -80, 2, -60}}},
    };
    for (const auto& c : cases) {
        BetterList<Vector3> caret, highlight;
        BrixText::PrintCaretAndSelection("ab\n\ncd\n", c.start, c.end, &caret, &highlight);
        EXPECT_THAT(Boxes(caret), ElementsAre(c.caret)) << c.start << " to " << c.end;
        EXPECT_EQ(Boxes(highlight), c.highlight) << c.start << " to " << c.end;
    }
}

// ---- Fonts

TEST(BitmapGlyph, IsTrimmedAndKerned) {
    BMGlyph glyph{'a', -2, 90, 10, 15, 1, 1, 10, 0, {0, 5, 'b', -1, 'c'}};
    glyph.Trim(0, 0, 100, 100);
    // Two columns stick out on the left: they come off the width and are added to the offset, so
    // the rest stays where it was drawn. The bottom edge at 105 is cut to 100, which leaves a
    // height of 10.
    EXPECT_EQ(std::tuple(glyph.x, glyph.width, glyph.offsetX, glyph.height), std::tuple(0, 8, 3, 10));
    glyph.Trim(50, 0, 100, 50);
    // Nothing of the glyph lies inside this area, and its size stops at 0 instead of turning
    // negative.
    EXPECT_EQ(std::tuple(glyph.width, glyph.height), std::tuple(0, 0));

    // A previous character of 0 means there is none, so the pair stored for it is ignored.
    EXPECT_EQ(glyph.GetKerning(0), 0);
    EXPECT_EQ(glyph.GetKerning('c'), 0); // the last pair is incomplete
    glyph.SetKerning('d', 3);
    glyph.SetKerning('b', 2);
    // A known character is changed in place and a new one is appended. The incomplete pair goes,
    // or it would shift all pairs behind it.
    EXPECT_THAT(glyph.kerning, ElementsAre(0, 5, 'b', 2, 'd', 3));
}

using ToolkitFont = TextWorld;

TEST_F(ToolkitFont, AReplacementReachesLabelsAndNeverLoops) {
    const Ref<UIFont> a = MakeBlockFont(), b = MakeBlockFont();
    const Ref<UILabel> label = AddLabel("abc");
    label->SetBitmapFont(a);
    font->bmFont()->GetGlyph('a')->advance = 30;
    a->SetReplacement(b);
    b->SetReplacement(font);
    // The label still names the first font but measures with the last one of the chain: 30 + 10 +
    // 10.
    EXPECT_EQ(label->printedSize().x, 50);
    EXPECT_FALSE(a->isValid());

    font->SetReplacement(a);
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("lead back")));
    // The refused link leaves the chain usable, and looking up a size still comes to an end.
    EXPECT_EQ(a->defaultSize(), 20);

    font->SetReplacement(b); // a loop of two is opened
    // The older link from b to font gives way to the new one from font to b.
    EXPECT_FALSE(b->replacement());
    b->SetReplacement(b);
    EXPECT_FALSE(b->replacement());

    // Reflection writes past the check in SetReplacement and leaves a and b pointing at each
    // other. The calls below, and the frames, have to end in spite of that.
    TypeOf<UIFont>().FindField("mReplacement")->Set(&*b, a); // a file may contain this loop
    a->MarkAsChanged();
    EXPECT_TRUE(font->References(a));
    RunFrames(2);
}

TEST_F(ToolkitFont, TheFirstSymbolThatHasASpriteWins) {
    font->AddSymbol(":))", "Smile");
    font->AddSymbol(":(", "No such sprite");
    // ":)" was there before ":))" and so wins, although the longer one would match too.
    EXPECT_EQ(font->MatchSymbol("a:))", 1, 4)->sequence, ":)");
    // The last argument is where the text ends, not a count from the offset: the symbol would
    // reach index 3, beyond 2.
    EXPECT_FALSE(font->MatchSymbol("a:)", 1, 2));
    EXPECT_FALSE(font->MatchSymbol(":(", 0, 2));
    font->RenameSymbol(":)", ";-)");
    // The renamed symbol no longer matches here, which lets the longer one through.
    EXPECT_EQ(font->MatchSymbol(":))", 0, 3)->length(), 3);
    font->RemoveSymbol(":))");
    EXPECT_FALSE(font->MatchSymbol(":))", 0, 3));
    // The renamed symbol still uses this sprite.
    EXPECT_TRUE(font->UsesSprite("Smile"));
}

TEST_F(ToolkitFont, FollowsItsSpriteInTheAtlas) {
    const Ref<UISpriteData> image = font->atlas()->GetSprite("Glyphs");
    image->SetRect(74, 64, 54, 64); // ten empty columns on the left were trimmed off
    image->SetPadding(10, 0, 0, 0);
    font->MarkAsChanged();
    // The padding is added back, 74 - 10 = 64 of 128, so the glyphs keep their coordinates. Only
    // those that reach into the trimmed columns shrink, as "a" does by 2.
    EXPECT_EQ(font->uvRect(), (Rect{0.5f, 0, 0.5f, 0.5f}));
    EXPECT_EQ(font->bmFont()->GetGlyph('a')->width, 6);

    font->SetSpriteName("No such sprite");
    // Without a sprite the font falls back to the whole texture and forgets the name.
    EXPECT_EQ(font->uvRect(), (Rect{0, 0, 1, 1}));
    EXPECT_EQ(font->spriteName(), nullptr);
}

TEST_F(ToolkitFont, WithoutLettersStandsInTheMiddleOfItsLines) {
    std::string file;
    ReadTextFile(file, GetTestFontPath("Sans-Regular"));
    // The length is given because the text begins with a zero byte, at which a C string would end.
    constexpr std::string_view kLastCodesOfRanges("\x00\x7E\x01\x7F\x01\x92", 6);
    file[file.find(kLastCodesOfRanges) + 1] = '('; // all from ')' to '~' are gone
    const TemporaryFolder folder;
    std::ofstream(folder / "Icons.ttf", std::ios::binary) << file;
    const RasterisedFont face = RasteriseFont(folder / "Icons.ttf", 32, u"()A");
    // Of the three characters asked for, only the opening bracket is left in the changed file.
    ASSERT_EQ(face.glyphs->glyphCount(), 1);
    const BMGlyph icon = *face.glyphs->GetGlyph('(');
    EXPECT_NEAR(icon.offsetY + icon.height / 2, 16, 4);
}

TEST_F(ToolkitFont, IsRasterisedFromAFile) {
    const RasterisedFont face = RasteriseFont(GetTestFontPath("Sans-Regular"), 32, u"AV |)\u4E00");
    // Six characters are asked for. The Chinese one is not in the font and gets no glyph, while
    // the space does get one.
    ASSERT_EQ(face.glyphs->glyphCount(), 5);
    // The pair is stored with its right-hand glyph, under the character before it.
    EXPECT_LT(face.glyphs->GetGlyph('V')->GetKerning('A'), 0);
    const BMGlyph bar = *face.glyphs->GetGlyph('|'), bracket = *face.glyphs->GetGlyph(')');
    EXPECT_EQ(face.GetPixel(bar.x + bar.width / 2, bar.y + bar.height / 2).a, 1);
    // The first column of a glyph's area is empty, and the ink begins further in.
    EXPECT_EQ(face.GetPixel(bar.x, bar.y + bar.height / 2).a, 0);
    EXPECT_NEAR(bracket.offsetY + bracket.height / 2, 16, 1);

    // A file that is no font gives a result without glyphs and a report that names the file, not a
    // crash.
    EXPECT_FALSE(RasteriseFont("README.md", 32).glyphs);
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("README.md")));
}
