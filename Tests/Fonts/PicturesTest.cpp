// Text that a script lays out glyph by glyph, drawn by the real player.
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "ScriptApi/Graphics/Font.h"
#include "ScriptApi/Graphics/MeshFilter.h"
#include "ScriptApi/Graphics/MeshRenderer.h"
#include "ScriptApi/Object/GameObject.h"
#include "ScriptApi/Resources/Resources.h"
#include "Tests/Support/FlatScene.h"
#include "Tests/Support/GLTesting.h"
#include "Tests/Support/PackedGame.h"
#include <gtest/gtest.h>

using namespace UlmarEngine;

/// Shows a line of text. The pen starts at the left, on the ascent line of the font's own size.
static void ShowText(const Ref<Font>& font, const String& text, int size, FontStyle style, Vector2 pen) {
    // All glyphs are requested before the first lookup. If one is still not found, the assertion
    // below leaves the function and no label is made.
    font->RequestCharactersInTexture(text, size, style);
    Array<Vector3> vertices;
    Array<Vector2> uvs;
    Array<int32_t> triangles;
    for (char16_t code : text.View()) {
        CharacterInfo glyph;
        ASSERT_TRUE(font->GetCharacterInfo(code, glyph, size, style));
        // The corners are numbered top left, top right, bottom left, bottom right. The base is
        // read before this glyph's vertices are added, so the second glyph gets 4, 5, 6 and 6, 5,
        // 7.
        for (int corner : {0, 1, 2, 2, 1, 3}) triangles.push_back(int32_t(vertices.size()) + corner);
        for (Vector2 corner : {Vector2(0, 0), Vector2(1, 0), Vector2(0, 1), Vector2(1, 1)}) { // from the top left
            const Rect &vert = glyph.vert, &uv = glyph.uv;
            vertices.push_back({pen.x + vert.x + vert.width * corner.x, pen.y + vert.y + vert.height * corner.y, 0});
            // Texture coordinates count upwards, so the top of an upright glyph is at 1. A flipped
            // glyph lies on its side in the texture: its top left corner is read at (1, 0) and its
            // top right one at (1, 1).
            const Vector2 at = glyph.flipped ? Vector2(1 - corner.y, corner.x) : Vector2(corner.x, 1 - corner.y);
            uvs.push_back({uv.x + uv.width * at.x, uv.y + uv.height * at.y});
        }
        pen.x += glyph.width;
    }
    const Ref<Mesh> mesh = Script::New<Mesh>();
    mesh->SetVertices(vertices);
    mesh->SetUv(uvs);
    mesh->SetTriangles(triangles);
    const Ref<GameObject> label = Script::New<GameObject>("Label");
    label->AddComponent<MeshFilter>()->SetMesh(mesh);
    label->AddComponent<MeshRenderer>()->SetSharedMaterials({font->material()});
}

static std::vector<uint32_t> DrawText(int api, bool updatesWhole) {
    PackedGame game({{"Page",
                      [](auto& scene) {
                          AddPixelCamera(scene, 512, 128);
                          AddResource("font", GetBuiltin("Font", "Arial.ttf"));
                      }}},
                    {.api = api, .width = 512, .height = 128});
    // Set before the font is loaded, so that all of its glyphs are uploaded in the chosen way.
    gGraphicsCaps.updatesFontTexturesWhole = updatesWhole;
    const Ref<Font> font = Resources::Load<Font>("font");
    ShowText(font, "L\u00AC", 60, FontStyle::Normal, {0, 20});
    ShowText(font, "Warm winds \u2014 \u03A9mega, gypsy jib!", 28, FontStyle::BoldAndItalic, {90, 30});
    // Size 0 means the font's own size, so the three lines share one font at different sizes and
    // styles.
    ShowText(font, "The quick brown fox jumps over the lazy dog. 0123456789", 0, FontStyle::Normal, {4, 120});
    game.RunFrames(2);

    constexpr uint32_t kWhite = 0xFFFFFF;
    EXPECT_EQ(game.GetPixel(7, 45) & kWhite, kWhite); // the stem and the foot of the L
    EXPECT_EQ(game.GetPixel(28, 10) & kWhite, kWhite);
    // Rows count from the bottom: this point is above the foot and to the right of the stem, so an
    // L drawn upside down would fail.
    EXPECT_EQ(game.GetPixel(28, 45) & kWhite, 0);
    EXPECT_EQ(game.GetPixel(63, 18) & kWhite, kWhite); // the hook of the not sign, whose glyph is stored turned
    // The hook hangs from the right end of the sign only. A glyph turned the wrong way would miss
    // the point above or hit this one.
    EXPECT_EQ(game.GetPixel(38, 18) & kWhite, 0);
    return game.GetScreen().GetPixels();
}

TEST(FontPictures, TextIsTheSameOnEveryDeviceAndUploadPath) {
    const std::vector<uint32_t> picture = DrawText(3, false);
    // The pictures must agree in every bit, including the byte that the mask above ignores.
    EXPECT_TRUE(picture == DrawText(2, false));
    EXPECT_TRUE(picture == DrawText(2, true));
}
