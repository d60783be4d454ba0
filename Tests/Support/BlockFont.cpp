/*
 * Builds a bitmap font by code and points the static text engine at it. MakeBlockFont fills the
 * glyph table, then joins it to an atlas whose sprites name the regions for glyphs and for the
 * symbol. LoadTextEngine is called afterwards with the finished font, and its settings hold for
 * all later use of BrixText until they are changed.
 */
#include "Tests/Support/BlockFont.h"
#include "Toolkit/Core/FixedTexts.h"
#include "Toolkit/Images/UIAtlas.h"
#include "Toolkit/Text/BrixText.h"

using namespace UlmarEngine;
using namespace UlmarEngine::Brix;

static Ref<UIAtlas> MakeWhiteAtlas() {
    constexpr int kSize = 128;
    const auto texture = New<Texture2D>(kSize, kSize, TextureFormat::RGBA32, false);
    texture->SetPixels(Array<Color>(kSize * kSize, Color::white()));
    texture->Apply();
    const auto material = New<Material>(Shader::Find(FixedTexts::kDefaultShader));
    material->SetMainTexture(texture);

    const auto glyphs = New<UISpriteData>(), smile = New<UISpriteData>();
    glyphs->name = "Glyphs";
    glyphs->SetRect(0, 0, 64, 64);
    smile->name = "Smile";
    smile->SetRect(64, 0, 16, 16);
    // The padding makes the symbol advance by 2 + 16 + 2 = 20.
    smile->SetPadding(2, 2, 2, 2);
    const auto atlas = New<GameObject>("Atlas")->AddComponent<UIAtlas>();
    atlas->SetSpriteMaterial(material);
    atlas->SetSpriteList({glyphs, smile});
    return atlas;
}

Ref<UIFont> MakeBlockFont() {
    const auto font = New<GameObject>("Blocks")->AddComponent<UIFont>();
    BMFont& table = *font->bmFont();
    table.SetCharSize(20);
    table.SetTexWidth(64);
    table.SetTexHeight(64);
    // The glyphs share one patch of the sheet, which is enough because the whole texture is white.
    const auto add = [&](int code) { table.glyphs().Add({code, 8, 16, 8, 16, 1, 2, code == '.' ? 4 : 10, 0, {}}); };
    for (int code = ' '; code < '~'; ++code) add(code);
    add(0x4E00);
    // Kerning is kept with the second character: "AV" advances by 10 - 2 + 10 = 18.
    table.GetGlyph('V')->SetKerning('A', -2);

    font->SetSpriteName("Glyphs");
    font->SetAtlas(MakeWhiteAtlas());
    font->AddSymbol(":)", "Smile");
    return font;
}

void LoadTextEngine(const Ref<UIFont>& font, int width) {
    // Must come first, or it would undo the settings below; Update comes last, to work from them.
    TypeOf<BrixText>().resetStatics();
    BrixText::bitmapFont = font;
    BrixText::fontSize = font->defaultSize();
    BrixText::rectWidth = BrixText::regionWidth = width;
    BrixText::encoding = true;
    BrixText::symbolStyle = BrixText::SymbolStyle::Normal;
    BrixText::Update();
}
