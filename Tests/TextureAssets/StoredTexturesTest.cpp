#include "Runtime/Images/Codecs/PNG.h"
#include "Runtime/Objects/Loading/Duplicate.h"
#include "Runtime/Serialize/File/SerializedFileWriter.h"
#include "Runtime/Textures/LoadImage.h"
#include "Runtime/Textures/Texture2D.h"
#include "Runtime/Transfer/ObjectBytes.h"
#include "Tests/Support/FilesInMemory.h"
#include "Tests/TextureAssets/TextureWorld.h"

/// A blue texture from a file. It isn't readable, so only the device and that file have its pixels.
struct StoredTexture : TextureWorld {
    StoredTexture() {
        auto* painted = CreateObjectAsleep<Texture2D>();
        painted->InitTexture(1, 1, RGBA32);
        painted->SetPixel(0, 0, 0, {0, 0, 1, 1});
        SerializedBytes bytes;
        WriteObjectToVector(*painted, bytes);
        constexpr size_t kIsReadable = 21; // offset of m_IsReadable, after the empty name, four numbers and a flag
        bytes[kIsReadable] = 0;
        ReadObjectFromVector(*painted, bytes);
        SerializedFileWriter writer;
        writer.Add("assets", *painted);
        files.Add("assets", writer.Write("assets"));
        DeleteObjectUnlocked(*painted);
        texture = PPtr<Texture2D>(files.IDOf("assets", 1));
        EXPECT_FALSE(texture->HasPixels());
    }
    ~StoredTexture() override { Texture::SetGlobalMipLimit(0, false); }

    static void ChangeQuality() { Texture::SetGlobalMipLimit(Texture::GetGlobalMipLimit() + 1, true); }
    std::vector<uint8_t> GetPixel(const Texture& shown) { return OnDevice(shown).data; }

    FilesInMemory files;
    Texture2D* texture = nullptr;
};
static const std::vector<uint8_t> kBlue = {0, 0, 255, 255}, kRedARGB = {255, 255, 0, 0};

TEST_F(StoredTexture, IsCopiedWithItsPixels) {
    Texture2D* copy = DuplicateObject(*texture);
    EXPECT_EQ(GetPixel(*copy), kBlue);
    EXPECT_FALSE(texture->HasPixels() || copy->HasPixels());
    ChangeQuality();
    EXPECT_EQ(GetPixel(*copy), kBlue);
    EXPECT_EQ(GetPixel(*texture), kBlue);

    DuplicateObject(*copy); // a copy has no file to read its pixels from
    EXPECT_THAT(TakeReports(), testing::ElementsAre(testing::HasSubstr("is not readable")));
}

TEST_F(StoredTexture, KeepsANewImageWhenAllAreLoadedAgain) {
    const uint8_t red[] = {255, 0, 0, 255};
    LoadImageIntoTexture(*texture, EncodePNG({1, 1, sizeof red, RGBA32, red}));
    ChangeQuality();
    EXPECT_EQ(GetPixel(*texture), kRedARGB);
}

TEST_F(StoredTexture, OutlivesItsFile) {
    files.manager.ForgetFileInstanceIDs("assets"); // as when an asset bundle is unloaded
    ChangeQuality();
    EXPECT_EQ(GetPixel(*texture), kBlue);
}
