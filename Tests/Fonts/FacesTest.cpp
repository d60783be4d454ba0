/*
 * Checks which face a font ends up drawing with and what it measures there. The fixture points the
 * system font source at a temporary folder, tests put font files into it, and fonts made by name
 * are compared with fonts made straight from a test file. The comparison goes by the advance of
 * one letter, so it relies on the faces differing in it. The last two tests need no installed
 * files: one fills a font table, the other edits the bytes of a font.
 */
#include "Runtime/Core/Files/Files.h"
#include "Runtime/Fonts/Faces/FontFace.h"
#include "Runtime/Fonts/SystemFonts/SystemFontTable.h"
#include "Tests/Fonts/FontWorld.h"
#include "Tests/Support/TemporaryFolder.h"
#include <filesystem>
#include <fstream>

using testing::ElementsAre;
using testing::SizeIs;

namespace {
struct FontFaces : FontWorld {
    // Replaces the empty source that FontWorld has just set. The first folder does not exist, so
    // lookups also have to pass over a missing one.
    FontFaces() { SetSystemFontSource({folder / "missing", folder.path}, "9.0"); }

    void Install(const std::string& face, const std::string& fileName) {
        std::filesystem::create_symlink(GetTestFontPath(face), folder / fileName);
    }
    /// Installs a copy of Liberation Sans with another style name, which can't be longer than "Regular".
    void InstallStyle(std::string_view name, const std::string& fileName) {
        // A shorter name is padded with zeros to these seven letters, so "Book" gets three of
        // them. The file keeps its length, and the offsets stored in it stay right.
        constexpr std::string_view kOwnName = "Regular";
        std::string file, bytes[2]; // the old and the new name in UTF-16, big-endian
        ReadTextFile(file, GetTestFontPath("Sans-Regular"));
        for (size_t i = 0; i < kOwnName.size(); ++i) {
            bytes[0] += {0, kOwnName[i]};
            bytes[1] += {0, i < name.size() ? name[i] : '\0'};
        }
        // The search resumes at the place just overwritten, so the loop ends only if the new name
        // differs from the old one.
        for (size_t at = 0; (at = file.find(bytes[0], at)) != std::string::npos;)
            file.replace(at, bytes[0].size(), bytes[1]);
        std::ofstream(folder / fileName, std::ios::binary) << file;
    }
    /// Returns the advance of an i, by which the tests tell faces apart.
    static float Measure(Font& font, int style = 0) { return Request(font, 'i', 200, style).width; }
    static float Measure(const std::string& face) { return Measure(MakeDynamicFont({}, face)); }
    static Font& MakeNamed(const std::vector<std::string>& names, const std::vector<Font*>& fallbacks = {}) {
        return MakeDynamicFont({{"m_FontData", ""}, {"m_FontNames", names}, {"m_FallbackFonts", fallbacks}});
    }

    const TemporaryFolder folder;
};
} // namespace

TEST_F(FontFaces, NamesAreTriedInOrderAndThenTheFallbacks) {
    Install("Mono-Regular", "a.TTF");
    Install("Sans-Bold", "b.otf");
    Install("Sans-Regular", "c.ttf");
    Install("Serif-Italic", "d.ttf.bak");
    Install("Serif-Italic", ".e.ttf");
    // The case of the extension does not matter, while a hidden file and one that merely contains
    // ".ttf" are left out.
    EXPECT_THAT(CollectSystemFontFiles(), ElementsAre(folder / "a.TTF", folder / "b.otf", folder / "c.ttf"));

    EXPECT_EQ(Measure(MakeNamed({"Nothing", "Liberation Mono", "Liberation Sans"})), Measure("Mono-Regular"));
    EXPECT_EQ(Measure(MakeNamed({"Liberation Sans Bold"})), Measure("Sans-Bold"));
    EXPECT_EQ(Measure(MakeDynamicFont(), kFontStyleBold), Measure("Sans-Bold"));
    // Found by the system's fallback names.
    EXPECT_EQ(Measure(MakeNamed({"Liberation Serif"})), Measure("Sans-Regular"));
    Font& serif = MakeDynamicFont({}, "Serif-Bold");
    Font* bitmapFont = CreateObject<Font>();
    // The null entry and the font without a face are passed over. A font's own fallbacks come
    // before the system's: "Liberation Serif" gave the Sans face above and gives this one here.
    for (const char* name : {"Liberation Serif", "Nothing"})
        EXPECT_EQ(Measure(MakeNamed({name}, {nullptr, bitmapFont, &serif})), Measure(serif));
    EXPECT_THAT(GetFallbackFontNames(), SizeIs(13));
}

TEST_F(FontFaces, AKnownFileIsNotOpenedUntilItIsUsedAndAFailureIsRemembered) {
    // The link leads nowhere yet, and still the face is found, so the file's name alone must be
    // enough.
    std::filesystem::create_symlink(folder / "later", folder / "CourierNew.ttf");
    EXPECT_TRUE(FindSystemFontFace({"Courier New", 0}));
    Font& font = MakeNamed({"Courier New"});
    EXPECT_EQ(Request(font, 'a', 20).width, 0);
    // The link now leads to a real font. The font that failed stays without glyphs, even for a new
    // letter, but a new font tries again and gets 12, which is 0.6 of 20 pixels.
    Install("Mono-Regular", "later");
    EXPECT_EQ(Request(font, 'b', 20).width, 0);
    EXPECT_EQ(Request(MakeNamed({"Courier New"}), 'b', 20).width, 12);
}

TEST_F(FontFaces, AFaceThatTheTableLacksIsReadFromItsFile) {
    Install("Serif-Regular", "Helvetica.ttc");
    EXPECT_TRUE(FindSystemFontFace({"Liberation Serif", 0}));
}

TEST_F(FontFaces, ALightFaceDoesNotStandForItsFamily) {
    for (auto [style, fileName] : {std::pair("Light", "a.ttf"), {"Book", "b.ttf"}, {"Thin", "c.ttf"}})
        InstallStyle(style, fileName);
    // Book is neither the first nor the last file, so the order in the folder cannot explain the
    // choice.
    EXPECT_EQ(FindSystemFontFace({"Liberation Sans", 0})->path, folder / "b.ttf");
}

TEST_F(FontFaces, MissingStylesAreSynthesisedInEveryMode) {
    for (int mode : {0, 1, 2, 3}) {
        // Nothing is installed in the folder here, so bold and italic have to be made from the
        // regular face.
        Font& font = MakeDynamicFont({{"m_FontRenderingMode", mode}, {"m_Ascent", 10}});
        const CharacterInfo plain = Request(font, 'H', 100);
        const CharacterInfo bold = Request(font, 'H', 100, kFontStyleBold);
        // The H is about 69 pixels high at this size. Its top is measured from the ascent line,
        // which is 10 above the baseline, and that leaves 59.
        EXPECT_NEAR(plain.vert.y, 69 - 10, 1);
        EXPECT_NEAR(bold.vert.width, plain.vert.width * 1.25f, 2);
        EXPECT_EQ(bold.width, plain.width);
        // A dash fills its cell, as Chinese characters do.
        EXPECT_NEAR(Request(font, u'\u2014', 100, kFontStyleBold).vert.width, 100 + 3, 1);
        // The slant moves the top sideways by a quarter of the height, about 17 pixels for an H.
        EXPECT_NEAR(Request(font, 'H', 100, kFontStyleItalic).vert.width, plain.vert.width + 69 / 4.f, 2);
        EXPECT_NEAR(Request(font, ' ', 100).width, 28, 1);
    }
    EXPECT_GT(Request(MakeDynamicFont({{"m_FontRenderingMode", 4}}), 'H').width, 0);
    EXPECT_THAT(TakeReports(), ElementsAre("Unknown font rendering mode."));
}

TEST(SystemFontTable, FollowsTheSystemsVersion) {
    const struct {
        const char* version;
        size_t files;
        int heitiFaces;
    } cases[] = {{"5.1", 95, 5},    {"6.0", 96, 5},  {"7.1.2", 119, 10},
                 {"8.0.2", 123, 5}, {"8.1", 121, 5}, {"10.0", 165, 5}};
    for (auto [version, files, heitiFaces] : cases) {
        SystemFontTable table;
        table.FillSystemFontTable(version);
        // A second call must leave a filled table alone, or the counts below would not follow the
        // first version.
        table.FillSystemFontTable("8.2");
        EXPECT_EQ(table.GetFileCount(), files) << version;
        EXPECT_EQ(table.FindFile("STHeiti-Light")->GetFaceCount(), heitiFaces) << version;
        EXPECT_FALSE(table.FindFile("arial"));
    }
}

TEST_F(FontFaces, TheGapBetweenLinesIsAboveTheLetters) {
    std::string file;
    ReadTextFile(file, GetTestFontPath("Sans-Regular"));
    const auto measure = [&] {
        const FontFace face = FontFace::OpenBytes(file);
        return Vector2f(face.GetLineHeight(), face.GetAscent());
    };
    const Vector2f before = measure();
    constexpr int kOffsetInRecord = 8, kGapInTable = 8; // both are big-endian
    size_t table = 0;
    // The first "hhea" in the file is its entry in the table directory, where the table's offset
    // follows 8 bytes after the start of the tag. The cast keeps a byte of 0x80 or more from being
    // sign-extended over the bits already gathered.
    for (int i = 0; i < 4; ++i) table = table << 8 | uint8_t(file[file.find("hhea") + kOffsetInRecord + i]);
    // This is the high byte, so 2 stands for 2 * 256 = 512 units, or 0.25 of the em. Line height
    // and ascent both grow by that much, which puts the whole gap above the letters.
    file[table + kGapInTable] += 2; // by 512 of 2048 units
    const Vector2f grown = measure() - before;
    EXPECT_FLOAT_EQ(grown.x, 0.25f);
    EXPECT_FLOAT_EQ(grown.y, 0.25f);
}
