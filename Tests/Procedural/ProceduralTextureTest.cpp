/*
 * Checks what a procedural texture has on the device when there is no image, a stored one, a
 * damaged one or a generated one. No materials take part: stored images come through MakeTexture,
 * and generated ones are handed to UploadSubstanceResult directly.
 */
#include "Tests/Procedural/ProceduralWorld.h"

using ProceduralTextures = ProceduralWorld;

TEST_F(ProceduralTextures, ShowOnePixelUntilAnImageIsMade) {
    ProceduralTexture* texture = MakeTexture({});
    EXPECT_EQ(texture->GetDataWidth(), 1);
    EXPECT_FALSE(texture->HasMipMap());
    EXPECT_EQ(GetPixel(*texture), 0xFF0000FF);
    EXPECT_EQ(device.textures.at(texture->GetTextureID()).format, ARGB32);
}

// A 2 by 2 image with two levels has 4 + 1 = 5 pixels of 4 bytes.
TEST_F(ProceduralTextures, ShowTheStoredImageOnce) {
    ProceduralTexture* texture =
        MakeTexture({.baked = std::vector<uint8_t>(4 * 5, 0x77), .parameters = {2, 2, 2, RGBA32}, .usage = 3});
    EXPECT_EQ(texture->GetUploadState(), ProceduralTexture::kBaked);
    EXPECT_EQ(texture->GetDataWidth(), 2);
    EXPECT_EQ(texture->CountMipmaps(), 2);
    EXPECT_EQ(GetPixel(*texture), 0x77777777u);
    EXPECT_EQ(texture->GetUsageMode(), 4);
}

// The 16 bytes would fit a single level of 2 by 2 pixels in RGBA32, and each case departs from
// that in size, number of levels or format. After a reload the placeholder must appear again, not
// the refused data.
TEST_F(ProceduralTextures, RefuseDamagedStoredImages) {
    const TextureParameters damaged[] = {
        {4, 4, 1, RGBA32}, {1 << 20, 1 << 20, 1, RGBA32}, {-1, 2, 1, RGBA32}, {2, 2, 100, RGBA32}, {2, 2, 1, 60}};
    for (const TextureParameters& parameters : damaged) {
        ProceduralTexture* texture = MakeTexture({.baked = std::vector<uint8_t>(16), .parameters = parameters});
        EXPECT_EQ(texture->GetUploadState(), ProceduralTexture::kPlaceholder);
        EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("is damaged")));
        device.textures.clear();
        Texture::ReloadAllToGfxDevice(true, true, false);
        EXPECT_EQ(GetPixel(*texture), 0xFF0000FFu);
    }
}

TEST_F(ProceduralTextures, AreUpdatedInPlaceWhileTheirSizeStaysTheSame) {
    ProceduralTexture* texture = MakeTexture({});
    auto upload = [&](int width, int height, int mipCount) {
        SubstanceOutputImage image;
        image.width = uint16_t(width);
        image.height = uint16_t(height);
        image.mipCount = uint8_t(mipCount);
        // Leaves room for a whole chain, which needs about 5.3 bytes per pixel at 4 bytes each.
        image.pixels.resize(size_t(width * height * 8));
        // Drops earlier calls, so that only deletions by this upload are counted.
        device.TakeCalls();
        texture->UploadSubstanceResult(image);
        int deleted = 0;
        for (const std::string& call : device.TakeCalls()) deleted += call.starts_with("DeleteTexture");
        return deleted;
    };
    EXPECT_EQ(upload(256, 128, 0), 1); // deletes the placeholder
    // From 256 down to 1 there are nine levels.
    EXPECT_EQ(texture->CountMipmaps(), 9);
    EXPECT_EQ(upload(256, 128, 0), 0);
    EXPECT_EQ(upload(128, 128, 1), 1);
    texture->UnloadFromGfxDevice(false);
    // The unloading has already removed the old texture, so there is nothing left to delete.
    EXPECT_EQ(upload(128, 128, 1), 0);
}
