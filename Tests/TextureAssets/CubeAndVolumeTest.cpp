/*
 * Checks cubemaps and volume textures from creation to upload: which sizes and formats are
 * refused, how many bytes reach the test device with all mip levels, and what happens when stored
 * bytes are damaged. Objects are written to a byte vector, single words are overwritten, and the
 * bytes are read back into the same object. Both fixtures are the same type, so they share its
 * device and its list of reports.
 */
#include "Runtime/Textures/Cubemap.h"
#include "Runtime/Textures/Texture3D.h"
#include "Runtime/Transfer/ObjectBytes.h"
#include "Runtime/Transfer/Transfer.h"
#include "Tests/TextureAssets/TextureWorld.h"
#include <cstring>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

using Cubemaps = TextureWorld;
using Volumes = TextureWorld;

TEST_F(Cubemaps, HaveSixSquareFaces) {
    auto* cube = CreateObject<Cubemap>();
    EXPECT_FALSE(cube->InitTexture(64, 32, RGBA32));
    EXPECT_FALSE(cube->InitTexture(48, 48, RGBA32));
    EXPECT_THAT(TakeReports(), ElementsAre("Cubemap faces must be square", "Texture has non-power of two size"));

    ASSERT_TRUE(cube->InitTexture(4, 4, RGBA32, Texture2D::kInitMipMaps, 1));
    // Fills just the first level of each face, 4 * 4 * 4 = 64 bytes. The smaller levels come from
    // the update that follows.
    for (int face = 0; face < 6; ++face) memset(cube->GetImageData(face), face, 64);
    cube->UpdateImageData();
    const auto& image = OnDevice(*cube);
    EXPECT_EQ(image.dimension, kTexDimCube);
    // A face has 16 + 4 + 1 texels of four bytes, which makes 84.
    EXPECT_EQ(image.data.size(), 6 * 84);
    EXPECT_EQ(image.data.back(), 5); // the last level of the last face
    EXPECT_EQ(cube->GetSettings().wrapMode, kTexWrapClamp);
}

TEST_F(Cubemaps, AFileWithAnotherShapeIsNotUploaded) {
    auto* cube = CreateObject<Cubemap>();
    cube->InitTexture(4, 4, RGBA32);
    SerializedBytes bytes;
    WriteObjectToVector(*cube, bytes);
    ReadObjectFromVector(*cube, bytes);
    cube->UploadTexture(false);
    // The intact file uploads normally. Its calls are discarded here so that the check at the end
    // sees just the damaged one.
    device.TakeCalls();
    const int32_t faces = 3;
    // Overwrites the image count at its place in the stored form, so the offset depends on the
    // fields written before it.
    memcpy(&bytes[24], &faces, 4);
    ReadObjectFromVector(*cube, bytes);
    cube->UploadTexture(false);
    EXPECT_THAT(TakeReports(), ElementsAre("GetGLWidth() != GetGLHeight() || m_ImageCount != 6"));
    EXPECT_THAT(TakeCalls({"UploadTextureCube"}), IsEmpty());
}

TEST_F(Volumes, RefuseInvalidSizesAndFormats) {
    auto* volume = CreateObject<Texture3D>();
    EXPECT_FALSE(volume->Init(16, 16, 2048, RGBA32, false));
    EXPECT_FALSE(volume->Init(16, 15, 16, RGBA32, false));
    EXPECT_FALSE(volume->Init(16, 16, 16, DXT5, false));
    EXPECT_THAT(TakeReports(),
                ElementsAre("Texture3D has out of range width / height / depth", "Texture3D has non-power of two size",
                            "Invalid texture format for Texture3D"));
    // The dimensions alone are allowed, but 2^30 texels of four bytes are 2^32 bytes, one more
    // than 32 bits can hold.
    EXPECT_FALSE(volume->Init(1024, 1024, 1024, RGBA32, false)); // 4 GB
    EXPECT_TRUE(volume->Init(16, 16, 1024, Alpha8, false));
    ASSERT_TRUE(volume->Init(2, 4, 2, RGBA32, true));
    memset(volume->GetPixels(), 9, 64);
    volume->Apply(true);
    EXPECT_EQ(OnDevice(*volume).mipCount, 3);
    // The levels are 2x4x2, 1x2x1 and 1x1x1, since a side stops halving at 1. The first is filled
    // by hand and the last byte shows that the others were made from it.
    EXPECT_EQ(OnDevice(*volume).data.size(), 4 * (16 + 2 + 1));
    EXPECT_EQ(OnDevice(*volume).data.back(), 9);
}

TEST_F(Volumes, StayInMemoryWhereTheDeviceLacksThem) {
    gGraphicsCaps.hasTexture3D = false;
    auto* volume = CreateObject<Texture3D>();
    volume->Init(2, 2, 2, Alpha8, false);
    volume->Apply(false);
    EXPECT_FALSE(volume->IsUploaded());
    // Two by two by two texels of one byte, still held in memory because nothing was uploaded.
    EXPECT_EQ(volume->GetExtraMemoryUsed(), 8);
}

TEST_F(Volumes, DamagedOnesAreRefused) {
    auto* volume = CreateObject<Texture3D>();
    volume->Init(2, 2, 2, Alpha8, true);
    SerializedBytes sound, again;
    WriteObjectToVector(*volume, sound);
    // Each pair is a word of the stored form and its bad value. RGBA32 is a valid format, but
    // needs four times the bytes that are stored.
    for (auto [word, value] : {std::pair(1, 4), {2, -2}, {3, 1 << 30}, {4, int(DXT1)}, {4, int(RGBA32)}}) {
        SerializedBytes bytes = sound;
        memcpy(&bytes[4 * size_t(word)], &value, 4);
        ReadObjectFromVector(*volume, bytes);
        EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("is damaged"))) << word << ' ' << value;
        // A refused volume must still tolerate being applied.
        volume->Apply(true);
    }
    ReadObjectFromVector(*volume, sound);
    WriteObjectToVector(*volume, again);
    // Reading the intact bytes brings back the whole state, so no refused attempt leaves a trace.
    EXPECT_EQ(sound, again);
}
