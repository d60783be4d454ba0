#include "Runtime/Textures/TextureAtlas.h"
#include "Runtime/Textures/Texture2D.h"
#include "Tests/TextureAssets/TextureWorld.h"
#include <cstring>

using testing::ElementsAre;
using testing::ElementsAreArray;
using testing::HasSubstr;

namespace {
struct TextureAtlases : TextureWorld {
    TextureAtlases() { gGraphicsCaps.maxTextureSize = 2048; }

    /// Creates a texture and sets all its bytes to one value.
    Texture2D* Make(int width, int height, TextureFormat format, int byte, bool hasMipMap = false) {
        auto* texture = CreateObjectAsleep<Texture2D>();
        texture->InitTexture(width, height, format, hasMipMap ? Texture2D::kInitMipMaps : 0);
        memset(texture->GetImageData(), byte, texture->GetExtraMemoryUsed());
        return texture;
    }
    bool Pack(const std::vector<Texture2D*>& textures, int padding = 0, int maximum = 4096) {
        rectangles.assign(textures.size(), {9, 9, 9, 9});
        return PackTexturesIntoAtlas(atlas, maximum, textures, rectangles, padding, true, false);
    }
    const uint8_t* GetPixel(int x, int y, int mip = 0) {
        ImageView view;
        atlas.GetImageView(view, 0, mip);
        return view.GetPixel(x, y);
    }
    void ExpectNoOverlap() {
        for (size_t i = 0; i < rectangles.size(); ++i)
            for (size_t j = 0; j < i; ++j) {
                const Rectf &a = rectangles[i], &b = rectangles[j];
                EXPECT_TRUE(a.GetXMax() <= b.x || b.GetXMax() <= a.x || a.GetYMax() <= b.y || b.GetYMax() <= a.y);
            }
    }

    Texture2D& atlas = *CreateObjectAsleep<Texture2D>();
    std::vector<Rectf> rectangles;
};
} // namespace

TEST_F(TextureAtlases, TexturesLieSideBySide) {
    Texture2D* first = Make(64, 64, RGBA32, 1);
    ASSERT_TRUE(
        Pack({first, Make(64, 64, RGBA32, 2), nullptr, first, Make(64, 64, RGB24, 3), Make(64, 64, Alpha8, 4)}));
    EXPECT_EQ(atlas.GetDataWidth(), 128);
    EXPECT_EQ(atlas.GetDataHeight(), 128);
    EXPECT_EQ(atlas.GetTextureFormat(), ARGB32);
    EXPECT_EQ(rectangles[2], Rectf());
    EXPECT_EQ(rectangles[3], rectangles[0]); // a texture that is given twice is packed once
    rectangles.erase(rectangles.begin() + 2, rectangles.begin() + 4);
    ExpectNoOverlap();
    const uint8_t expected[][4] = {{1, 1, 1, 1}, {2, 2, 2, 2}, {255, 3, 3, 3}, {4, 0, 0, 0}};
    for (size_t i = 0; i < 4; ++i) {
        const Rectf& rectangle = rectangles[i];
        EXPECT_EQ(rectangle.width, 0.5f);
        EXPECT_EQ(rectangle.height, 0.5f);
        for (int corner : {0, 63})
            EXPECT_EQ(
                memcmp(GetPixel(int(rectangle.x * 128) + corner, int(rectangle.y * 128) + corner), expected[i], 4), 0);
    }
    EXPECT_EQ(OnDevice(atlas).width, 128);
}

TEST_F(TextureAtlases, LargeTexturesShrink) {
    ASSERT_TRUE(Pack({Make(3000, 10, RGBA32, 1)}));
    EXPECT_EQ(rectangles[0].width * float(atlas.GetDataWidth()), 1500);
    EXPECT_EQ(rectangles[0].height * float(atlas.GetDataHeight()), 10);

    // Five of these fit into 64 x 64 neither at full size nor at 3/4 of it.
    const std::vector<Texture2D*> textures = {Make(32, 32, RGBA32, 1), Make(32, 32, RGBA32, 2), Make(32, 32, RGBA32, 3),
                                              Make(32, 32, RGBA32, 4), Make(32, 32, RGBA32, 5)};
    ASSERT_TRUE(Pack(textures, 0, 64));
    EXPECT_EQ(rectangles[4].width, 18 / 64.f);
    ExpectNoOverlap();

    // The atlas grows by doubling its sides, which must not exceed a maximum in between.
    ASSERT_TRUE(Pack(textures, 0, 100));
    EXPECT_LE(atlas.GetDataWidth(), 100);
    EXPECT_LE(atlas.GetDataHeight(), 100);
}

TEST_F(TextureAtlases, WhatCannotFitChangesNothing) {
    atlas.InitTexture(2, 2, RGB24);
    EXPECT_FALSE(Pack({Make(4, 64, RGBA32, 1), nullptr, Make(4, 64, RGBA32, 2), Make(4, 64, RGBA32, 3)}, 0, 8));
    EXPECT_EQ(rectangles[0], Rectf(9, 9, 9, 9));
    EXPECT_EQ(rectangles[1], Rectf());
    EXPECT_EQ(atlas.GetDataWidth(), 2);
}

TEST_F(TextureAtlases, PaddingStaysEmptyOnAllLevels) {
    ASSERT_TRUE(Pack({Make(16, 16, RGBA32, 7, true), Make(16, 16, ARGB32, 8)}, 4));
    ExpectNoOverlap();
    EXPECT_TRUE(atlas.HasMipMap());
    EXPECT_EQ(*GetPixel(15, 15), 7);
    EXPECT_EQ(*GetPixel(16, 0), 0);
    EXPECT_EQ(*GetPixel(0, 16), 0);
}

TEST_F(TextureAtlases, CompressedTexturesStayCompressed) {
    Texture2D *one = Make(8, 8, DXT1, 1), *other = Make(6, 4, DXT1, 2);
    ASSERT_TRUE(Pack({one, other}));
    EXPECT_EQ(atlas.GetTextureFormat(), DXT1);
    EXPECT_EQ(rectangles[1].width * float(atlas.GetDataWidth()), 6);
    const int row = atlas.GetDataWidth() / 4 * 8;
    EXPECT_EQ(atlas.GetImageData()[row + 15], 1);
    const int x = int(rectangles[1].x * float(atlas.GetDataWidth())),
              y = int(rectangles[1].y * float(atlas.GetDataHeight()));
    EXPECT_EQ(atlas.GetImageData()[y / 4 * row + x / 4 * 8 + 15], 2);

    ASSERT_TRUE(Pack({one, Make(4, 4, DXT5, 3)}));
    EXPECT_EQ(atlas.GetTextureFormat(), DXT5);
    EXPECT_THAT(std::vector<uint8_t>(atlas.GetImageData(), atlas.GetImageData() + 16),
                ElementsAre(255, 255, 255, 255, 255, 255, 255, 255, 1, 1, 1, 1, 1, 1, 1, 1));

    // Blocks can't be copied if only some textures have mip maps, or if one must be scaled.
    ASSERT_TRUE(Pack({one, Make(8, 8, DXT1, 3, true)}));
    EXPECT_EQ(atlas.GetTextureFormat(), ARGB32);
    ASSERT_TRUE(Pack({one, Make(16, 4, DXT1, 3)}, 0, 8));
    EXPECT_EQ(atlas.GetTextureFormat(), ARGB32);
}

TEST_F(TextureAtlases, BlocksAreCopiedOnEachLevelThatHasWholeOnes) {
    Texture2D *large = Make(16, 16, DXT1, 0, true), *small = Make(8, 8, DXT1, 9, true);
    for (int mip = 0; mip < 5; ++mip) memset(large->GetImageData(0, mip), mip + 1, 8);
    ASSERT_TRUE(Pack({large, small}));
    EXPECT_EQ(atlas.GetTextureFormat(), DXT1);
    for (int mip = 0; mip < 3; ++mip) EXPECT_EQ(*atlas.GetImageData(0, mip), mip + 1);
}

TEST_F(TextureAtlases, UnreadableTexturesLeaveAGap) {
    Texture2D* unreadable = Make(8, 8, DXT1, 1);
    unreadable->SetName("Wall");
    unreadable->Apply(false, true);
    ASSERT_TRUE(Pack({unreadable, Make(4, 4, DXT1, 2)}));
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("Could not read texture data for texture 'Wall'.")));
    EXPECT_EQ(*atlas.GetImageData(), 0);
}

TEST_F(TextureAtlases, TexturesOfSixteenBitsMakeAnAtlasOfSixteenBits) {
    gGraphicsCaps.supportsTextureFormat[ARGB4444] = false;
    gGraphicsCaps.supportsTextureFormat[RGBA4444] = true;
    const std::vector<Texture2D*> textures = {Make(8, 8, ARGB4444, 1), Make(8, 8, RGBA4444, 2)};
    ASSERT_TRUE(Pack(textures));
    EXPECT_EQ(atlas.GetTextureFormat(), RGBA4444);
    gGraphicsCaps.supportsTextureFormat[RGBA4444] = false;
    ASSERT_TRUE(Pack(textures));
    EXPECT_EQ(atlas.GetTextureFormat(), ARGB32);
}

TEST_F(TextureAtlases, AnAtlasWithoutPixelsStaysOnTheDevice) {
    const std::vector<Texture2D*> textures = {Make(8, 8, RGBA32, 1)};
    rectangles.resize(1);
    ASSERT_TRUE(PackTexturesIntoAtlas(atlas, 64, textures, rectangles, 0, true, true));
    EXPECT_FALSE(atlas.HasPixels());
    Texture::ReloadAllToGfxDevice(true, true, false);
    EXPECT_EQ(OnDevice(atlas).width, 8);
}
