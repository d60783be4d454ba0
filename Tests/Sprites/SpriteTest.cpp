/*
 * Checks a sprite's geometry against numbers worked out by hand: stored bytes, repair of bad
 * indices, texture coordinates and padding. The fixture supplies masked textures, from which
 * Initialize or MakeSprite builds the mesh. Reports and graphics capabilities are shared outside
 * the sprite, so tests take the first and set the second before making textures.
 */
#include "Packer/StoredFields.h"
#include "Runtime/Transfer/ObjectBytes.h"
#include "Runtime/Transfer/Transfer.h"
#include "Tests/Sprites/SpriteWorld.h"

using testing::ElementsAre;
using testing::HasSubstr;
using SpriteAsset = SpriteWorld;

TEST_F(SpriteAsset, AQuadSurvivesBeingStored) {
    auto* made = CreateObjectAsleep<Sprite>();
    made->Initialize(MakeOpaque(256, 128), {128, 0, 128, 16}, {0.5f, 0}, 128, 0, SpriteMeshType::Tight, {});
    SerializedBytes bytes;
    WriteObjectToVector(*made, bytes);
    // The vertices take 4 + 4 * 12 bytes and the indices 4 + 6 * 2, each array after its count.
    // Twelve bytes hold a position alone, so the coordinates checked below are worked out after
    // loading.
    EXPECT_EQ(bytes.size(), 4 + 48 + 8 + (4 + 4 * 12) + (4 + 6 * 2) + 44);

    auto* sprite = CreateObjectAsleep<Sprite>();
    ReadObjectFromVector(*sprite, bytes);
    sprite->AwakeAfterLoad(kAwakeFromFile);
    const SpriteRenderData& data = sprite->GetRenderData();
    EXPECT_THAT(data.indices, ElementsAre(0, 1, 2, 2, 1, 3));
    EXPECT_EQ(data.vertices[0].position, (Vector3f{-0.5f, 0.125f, 0}));
    EXPECT_EQ(data.vertices[0].uv, (Vector2f{0.5f, 0.125f}));
    EXPECT_EQ(data.vertices[3].uv, (Vector2f{1, 0}));
    EXPECT_EQ(sprite->GetBounds().center, (Vector3f{0, 0.0625f, 0}));
    EXPECT_EQ(sprite->GetBounds().extent, (Vector3f{0.5f, 0.0625f, 0.1f}));
}

TEST_F(SpriteAsset, DamagedTrianglesAreReportedAndDropped) {
    // Index 4 is past a quad's last vertex, 3, and two indices make no whole triangle.
    for (const FieldValue& indices : {FieldValue{0, 1, 4}, FieldValue{0, 1}}) {
        Sprite& sprite = MakeSprite(MakeOpaque(4, 4));
        SetFields(&sprite, {{"m_RD.indices", indices}});
        EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("is damaged")));
        EXPECT_TRUE(sprite.GetRenderData().indices.empty());
    }
}

TEST_F(SpriteAsset, TextureCoordinatesFollowTheSizeOnTheDevice) {
    gGraphicsCaps.npotSupport = NPOTSupport::None;
    Texture2D& texture = MakeOpaque(12, 8);
    Sprite& sprite = MakeSprite(texture);
    EXPECT_EQ(sprite.GetRenderData().vertices[1].uv, (Vector2f{0.75f, 1}));
    texture.Resize(24, 16, RGBA32, false);
    InvalidateSpriteUVs();
    // The device rounds 24 x 16 up to 32 x 16, while the sprite still covers 12 x 8: 12 / 32 and 8
    // / 16.
    EXPECT_EQ(sprite.GetRenderDataForDrawing().vertices[1].uv, (Vector2f{0.375f, 0.5f}));
}

TEST_F(SpriteAsset, PaddingAndBorderOfATightSprite) {
    Texture2D& texture = MakeMaskTexture(128, 64, [](int x, int y) { return x >= 80 && x < 112 && y >= 20; });
    auto* sprite = CreateObjectAsleep<Sprite>();
    sprite->Initialize(texture, {64, 0, 64, 64}, {}, 1, 2, SpriteMeshType::Tight, {16, 32, 32, 16});
    const Vector4f padding = sprite->GetPadding(); // the extrude, and up to a pixel more
    // The opaque part starts 80 - 64 = 16 pixels in; the extrude of 2 leaves 14, and rounding
    // outwards about 13.
    EXPECT_NEAR(padding.x, 13, 0.5);
    EXPECT_NEAR(padding.y, 17, 0.5);
    EXPECT_NEAR(padding.z, 13, 0.5);
    EXPECT_EQ(padding.w, 0);
    EXPECT_NEAR(sprite->GetOuterUV().x * 128, 64 + padding.x, 1e-3);
    EXPECT_LT(Magnitude(sprite->GetInnerUV() - Vector4f{0.625f, 0.5f, 0.75f, 0.75f}), 1e-5);
    DeleteSingleObject(&texture);
    EXPECT_EQ(sprite->GetInnerUV(), (Vector4f{0, 0, 1, 1}));
}
