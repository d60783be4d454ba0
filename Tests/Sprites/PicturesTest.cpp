// Sprites as scripts make them, through the real player.
#include "Packer/Shaders/PackShader.h"
#include "ScriptApi/Graphics/DataUtility.h"
#include "ScriptApi/Graphics/SpriteRenderer.h"
#include "ScriptApi/Object/GameObject.h"
#include "Tests/Support/FlatScene.h"
#include "Tests/Support/GLTesting.h"
#include "Tests/Support/PackedGame.h"
#include <gtest/gtest.h>

using namespace UlmarEngine;

namespace {
/// 64 x 64: a ring, white below and green above.
Ref<Sprite> MakeRing() {
    const Ref<Texture2D> texture = Script::New<Texture2D>(64, 64, UlmarEngine::TextureFormat::RGBA32, false);
    for (int y = 0; y < 64; ++y) {
        for (int x = 0; x < 64; ++x) {
            const float radius = std::hypot(float(x) - 31.5f, float(y) - 31.5f), rest = y < 32 ? 1 : 0;
            texture->SetPixel(x, y, Color(rest, 1, rest, radius > 16 && radius < 28 ? 1 : 0));
        }
    }
    texture->Apply();
    return Sprite::Create(texture, {0, 0, 64, 64}, {0.5f, 0.5f}, 1);
}

Ref<Sprite> MakeRedQuad() {
    const Ref<Texture2D> texture = Script::New<Texture2D>(1, 1, UlmarEngine::TextureFormat::RGBA32, false);
    texture->SetPixel(0, 0, Color(1, 0, 0, 1));
    texture->Apply();
    return Sprite::Create(texture, {0, 0, 1, 1}, {0.5f, 0.5f}, 0.125f);
}

Ref<SpriteRenderer> Show(const Ref<Transform>& scene, const Ref<Sprite>& sprite, const Vector3& position) {
    const Ref<SpriteRenderer> renderer = Place(scene, "Sprite", position)->gameObject()->AddComponent<SpriteRenderer>();
    renderer->SetSprite(sprite);
    return renderer;
}

void MakeGallery(const Ref<Transform>& scene) {
    AddPixelCamera(scene, 256, 64);
    const Ref<Sprite> ring = MakeRing(), red = MakeRedQuad();
    Show(scene, ring, {32, 32, 0});
    Show(scene, ring, {96, 32, 0})->SetColor({0, 0.5f, 1, 1});
    Show(scene, ring, {192, 32, 0})->transform()->SetLocalScale({2, -1, 1});
    Show(scene, red, {32, 32, 0})->SetSortingOrder(-1);
    Show(scene, red, {54, 32, 5})->SetSortingOrder(1);
}
} // namespace

TEST(SpritePictures, TintedMirroredAndSorted) {
    for (int api : {2, 3}) {
        PackedGame game({{"Gallery", MakeGallery}}, {.api = api, .width = 256});
        game.RunFrames(2);
        EXPECT_EQ(game.GetPixel(32, 10), 0xFFFFFFFF);
        EXPECT_EQ(game.GetPixel(32, 54), 0xFF00FF00);
        EXPECT_EQ(game.GetPixel(96, 10), 0xFFFF8000);
        EXPECT_EQ(game.GetPixel(192, 10), 0xFF00FF00);
        EXPECT_EQ(game.GetPixel(236, 36), 0xFFFFFFFF);
        EXPECT_EQ(game.GetPixel(32, 32), 0xFF0000FF); // through the hole
        EXPECT_EQ(game.GetPixel(54, 32), 0xFF0000FF); // farther away, but later in order
        EXPECT_EQ(game.GetPixel(96, 32), 0xFF000000);
    }
}

TEST(SpritePictures, MirroredSpritesFaceTheCameraAlsoInABatch) {
    PackedGame game(
        {{"Mirrors", [](auto& scene) {
              AddPixelCamera(scene, 64, 64);
              const PackedObject oneSided =
                  PackShader(R"(Shader "One-sided" { SubShader { Pass { Color (1, 0, 0, 1) } } })");
              const auto material = As<Material>(MakeAsset("Material", "One-sided", {{"m_Shader", oneSided}}));
              const Ref<Sprite> quad = MakeRedQuad();
              for (float x : {16.f, 48.f}) {
                  const Ref<SpriteRenderer> renderer = Show(scene, quad, {x, 32, 0});
                  renderer->SetSharedMaterials({material});
                  renderer->transform()->SetLocalScale({-1, 1, 1});
              }
          }}});
    game.RunFrames(2);
    EXPECT_EQ(game.GetPixel(16, 32), 0xFF0000FF);
    EXPECT_EQ(game.GetPixel(48, 32), 0xFF0000FF);
}

TEST(SpritePictures, EqualOnesKeepTheirOrderWhenOthersGo) {
    PackedGame game({{"Crowd", [](auto& scene) {
                          AddPixelCamera(scene, 64, 64);
                          AddComponent(Place(scene, "First"), "SpriteRenderer");
                          for (float shade : {0.f, 1.f})
                              Show(scene, MakeRedQuad(), {32, 32, 0})->SetColor({shade, 0, 0, 1});
                          AddComponent(Place(scene, "Last"), "SpriteRenderer");
                      }}});
    game.RunFrames();
    const uint32_t front = game.GetPixel(32, 32);
    for (const char* name : {"First", "Last"}) {
        Object::Destroy(GameObject::Find(name));
        game.RunFrames(2);
        EXPECT_EQ(game.GetPixel(32, 32), front) << name;
    }
}

TEST(SpritePictures, AThousandQuadsOfOneTextureAreThreeDrawCalls) {
    PackedGame game({{"Crowd", [](auto& scene) {
                          AddPixelCamera(scene, 64, 64);
                          const Ref<Sprite> quad = MakeRedQuad();
                          for (int i = 0; i < 1000; ++i) Show(scene, quad, {float(i % 50), float(i / 50), 0});
                      }}});
    game.RunFrames(2);
    GLCallCounter calls;
    game.RunFrames();
    EXPECT_EQ(calls.Count("DrawElements"), 3) << calls.Describe();
}

TEST(ScriptSprites, InvalidRectanglesAndTheTextureRectOfATightlyPackedSpriteThrow) {
    PackedGame game({{"Empty", [](auto&) {}}});
    const Ref<Sprite> sprite = MakeRing();
    EXPECT_GT(Sprites::DataUtility::GetPadding(sprite).x, 1);
    EXPECT_THROW(Sprite::Create(sprite->texture(), {-1, 0, 40, 40}, {}, 1), ArgumentException);
    EXPECT_THROW(Sprite::Create(sprite->texture(), {50, 0, -40, 40}, {}, 1), ArgumentException);
    SetFields(sprite, {{"m_RD.settingsRaw", 1}});
    EXPECT_THROW(sprite->textureRect(), Exception);
}
