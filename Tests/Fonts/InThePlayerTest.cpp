/*
 * Loads packed fonts through the script API in a running game and checks fallback, the rebuild
 * callback and copying. Each test starts its own game, whose scene setup adds the same three font
 * resources. The script calls then go through the same request and lookup as in the real player.
 */
#include "Packer/Authoring.h"
#include "Packer/PackFont.h"
#include "Runtime/Fonts/SystemFonts/SystemFonts.h"
#include "ScriptApi/Graphics/Font.h"
#include "ScriptApi/Graphics/Material.h"
#include "ScriptApi/Resources/Resources.h"
#include "Tests/Support/PackedGame.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/TestFonts.h"
#include <gmock/gmock.h>

using Script::Ref;
using ScriptFont = UlmarEngine::Font;
using UlmarEngine::FontStyle;
using UlmarEngine::Resources;

static void AddFonts(const Ref<UlmarEngine::Transform>&) {
    AddResource("builtin", GetBuiltin("Font", "Arial.ttf"));
    AddResource("serif", PackFontFile(GetTestFontPath("Serif-Regular"), 32));
    AddResource("bare", PackFontFile(GetTestFontPath("Serif-Regular"), 32, {{"m_FontData", ""}}));
}

TEST(FontInThePlayer, TheBuiltinOneIsTheLastResort) {
    PackedGame game({{"Empty", AddFonts}});
    SetSystemFontSource({}, "9.0");
    auto getAdvance = [](const char* name) {
        const Ref<ScriptFont> font = Resources::Load<ScriptFont>(name);
        font->RequestCharactersInTexture("a", 100, FontStyle::Normal);
        UlmarEngine::CharacterInfo info;
        EXPECT_TRUE(font->GetCharacterInfo('a', info, 100, FontStyle::Normal));
        return info.width;
    };
    // At 100 pixels an 'a' is 44 wide in the serif face and 56 in the builtin one, so the width
    // tells which face was used. The bare font, too, ends up with the builtin face.
    EXPECT_EQ(getAdvance("serif"), 44);
    EXPECT_EQ(getAdvance("bare"), 56);
    EXPECT_EQ(getAdvance("builtin"), 56);
}

TEST(FontInThePlayer, TheCallbackHearsOfEachRebuildOnceAndCannotRecurseForEver) {
    PackedGame game({{"Empty", AddFonts}});
    const Ref<ScriptFont> font = Resources::Load<ScriptFont>("serif");
    int calls = 0, size = 120;
    // The size is captured by reference, so the callback's own request also uses the value set
    // further down.
    auto request = [&] { font->RequestCharactersInTexture("ABCDEFGHIJKLMNOPQRSTUVWXYZ", size, FontStyle::Normal); };
    font->SetTextureRebuildCallback([&] {
        ++calls;
        request();
    });
    request();
    EXPECT_EQ(calls, 1);

    size = 2500;
    // Letters this large do not fit, so the request fails. The callback runs once more, and its
    // own failing request must not call it again.
    request();
    EXPECT_EQ(calls, 2);
    EXPECT_THAT(TakeReports(), testing::SizeIs(2)); // the callback's request failed too
}

TEST(FontInThePlayer, ACopyDrawsWithItsOwnTexture) {
    PackedGame game({{"Empty", AddFonts}});
    const Ref<ScriptFont> font = Resources::Load<ScriptFont>("serif"), copy = UlmarEngine::Object::Instantiate(font);
    EXPECT_EQ(copy->material()->shader(), font->material()->shader());
    EXPECT_NE(copy->material()->mainTexture(), font->material()->mainTexture());
    // Without this check, a copy that had lost its texture would pass the comparison above.
    EXPECT_TRUE(copy->material()->mainTexture());
}
