/*
 * Follows 2D textures from their creation through pixel access and upload to storage in files.
 * Tests write into the image data, let the texture upload it, and look at what the test device
 * then holds. The ability flags in gGraphicsCaps decide whether a size is taken as it is,
 * stretched or padded. Textures loaded from a level are uploaded in a separate step, and
 * unreadable ones lose their pixels afterwards, so a reload has to go back to the file.
 */
#include "Runtime/Textures/Texture2D.h"
#include "Runtime/Objects/PPtr.h"
#include "Runtime/Screen/ScreenManagerIPhone.h"
#include "Runtime/Serialize/File/SerializedFileWriter.h"
#include "Runtime/Serialize/Load/LoadingCallbacks.h"
#include "Runtime/Transfer/ObjectBytes.h"
#include "Runtime/Transfer/Transfer.h"
#include "Tests/Support/FilesInMemory.h"
#include "Tests/TextureAssets/TextureWorld.h"
#include <cstring>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

struct Textures2D : TextureWorld {
    static Texture2D* Create(int width, int height, TextureFormat format = RGBA32, uint32_t flags = 0) {
        auto* texture = CreateObject<Texture2D>();
        EXPECT_TRUE(texture->InitTexture(width, height, format, flags));
        return texture;
    }
    // Red holds a pixel's column and green its row, so a byte tells where its pixel came from.
    // Pixel 9 of an 8 wide texture is {1, 1, 7, 255}. Only the largest mip level is filled.
    static Texture2D* CreateGradient(int width, int height, uint32_t flags = 0) {
        Texture2D* texture = Create(width, height, RGBA32, flags);
        for (int i = 0; i < width * height; ++i) {
            const uint8_t pixel[] = {uint8_t(i % width), uint8_t(i / width), 7, 255};
            memcpy(texture->GetImageData() + 4 * i, pixel, 4);
        }
        return texture;
    }
};

TEST_F(Textures2D, RefuseInvalidSizesAndFormats) {
    auto* texture = CreateObject<Texture2D>();
    // 10000 is the longest side allowed.
    EXPECT_TRUE(texture->InitTexture(10000, 2, Alpha8));
    EXPECT_FALSE(texture->InitTexture(10001, 2, Alpha8));
    EXPECT_FALSE(texture->InitTexture(2, -1, Alpha8));
    EXPECT_FALSE(texture->InitTexture(2, 2, TextureFormat(29)));
    EXPECT_THAT(TakeReports(), ElementsAre("Texture has out of range width / height",
                                           "Texture has out of range width / height", "TextureFormat is invalid!"));
    // 10000 * 10000 pixels of 16 bytes, three times. In 32 bits the size would wrap around to
    // about 0.5 GB and seem acceptable.
    EXPECT_FALSE(texture->InitTexture(10000, 10000, ARGBFloat, 0, 3)); // 4.8 GB
    // The refused calls leave the first image in place: 10000 * 2 pixels of one byte.
    EXPECT_EQ(texture->GetDataWidth(), 10000);
    EXPECT_EQ(texture->GetExtraMemoryUsed(), 20000);
}

TEST_F(Textures2D, AreStretchedAndPaddedToSizesThatTheDeviceTakes) {
    gGraphicsCaps.npotSupport = NPOTSupport::None;
    Texture2D* texture = CreateGradient(100, 60, Texture2D::kInitMipMaps);
    texture->UpdateImageData();
    EXPECT_EQ(texture->GetTexelSize(), Vector2f(1 / 128.f, 1 / 64.f));
    // One upload makes two images. The main ID has the stretched one, the unscaled ID the padded
    // one. Both grow to the next powers of two, and 128 needs 8 levels to get down to 1.
    const auto &stretched = OnDevice(*texture), &padded = OnDevice(texture->GetUnscaledTextureID());
    for (const auto* image : {&stretched, &padded}) {
        EXPECT_EQ(image->width, 128);
        EXPECT_EQ(image->height, 64);
        EXPECT_EQ(image->mipCount, 8);
        EXPECT_EQ(int64_t(image->data.size()), CalculateFullMipChainSize(128, 64, RGBA32));
    }
    // Offsets of the red bytes in the first row, which hold the source column. Stretched, column
    // 99 shows source column 99 * 99 / 127 = 77. Padded, the columns stay where they were.
    const size_t lastColumn = 4 * 127, column99 = 4 * 99;
    EXPECT_NEAR(stretched.data[lastColumn], 99, 1);
    EXPECT_NEAR(stretched.data[column99], 99 * 99 / 127, 1);
    EXPECT_EQ(padded.data[column99], 99);
    EXPECT_EQ(padded.data[lastColumn], 99); // the padding repeats the edge

    texture->SetUsageMode(Texture::kPaddedUsage);
    // The usage mode takes effect in a fresh upload. Padded usage makes no stretched image, so
    // both IDs name the same texture.
    texture->UnloadFromGfxDevice(false);
    texture->UploadToGfxDevice();
    EXPECT_EQ(texture->GetUnscaledTextureID(), texture->GetTextureID());
    EXPECT_EQ(OnDevice(*texture).data[column99], 99);
}

TEST_F(Textures2D, AreStretchedUncompressedAndPaddedCompressed) {
    Texture2D* texture = Create(6, 4, DXT1);   // the second block ends in the middle
    memset(texture->GetImageData(), 0xFF, 16); // white, with transparent black at index 3
    texture->UploadTexture(false);
    // Stretching mixes single pixels, so the blocks are decoded first. Padding can add to whole
    // blocks, which keeps DXT1 and takes the width from 6 to 8.
    EXPECT_EQ(OnDevice(*texture).format, RGBA32);
    EXPECT_EQ(OnDevice(texture->GetUnscaledTextureID()).format, DXT1);
    EXPECT_EQ(OnDevice(texture->GetUnscaledTextureID()).width, 8);

    gGraphicsCaps.npotSupport = NPOTSupport::None;
    texture = Create(12, 4, ATC_RGB4); // nothing here decodes these
    texture->UploadTexture(false);
    // The stretched image is still made, but filled with zeros.
    EXPECT_THAT(OnDevice(*texture).data, testing::Each(0));
}

TEST_F(Textures2D, AreClampedUnderRestrictedSupportForOddSizes) {
    // As in OpenGL ES 2, sizes that aren't powers of two then work only with clamping and without
    // mipmaps. A 3 by 4 texture without mipmaps is therefore clamped at creation. Clamping
    // wouldn't be enough for the one with mipmaps, which keeps repeating.
    gGraphicsCaps.npotSupport = NPOTSupport::Restricted;
    EXPECT_EQ(Create(3, 4)->GetSettings().wrapMode, kTexWrapClamp);
    EXPECT_EQ(Create(3, 4, RGBA32, Texture2D::kInitMipMaps)->GetSettings().wrapMode, kTexWrapRepeat);
    EXPECT_EQ(Create(8, 4)->GetSettings().wrapMode, kTexWrapRepeat);
}

TEST_F(Textures2D, StayUnreadableOnceTheirPixelsAreFreed) {
    Texture2D* texture = CreateGradient(4, 4);
    texture->SetName("lawn");
    texture->Apply(false, true);
    EXPECT_EQ(OnDevice(*texture).data.size(), 64);
    EXPECT_FALSE(texture->HasPixels());
    Texture::ReloadAllToGfxDevice(true, true, false);
    EXPECT_EQ(device.textures.count(texture->GetTextureID()), 1); // a reload keeps what can't be uploaded again
    // Without pixels the answer is white, along with a report.
    EXPECT_EQ(texture->GetPixelBilinear(0, 0.5f, 0.5f), ColorRGBAf(1, 1, 1, 1));
    EXPECT_FALSE(texture->Resize(2, 2, RGBA32, false));
    EXPECT_THAT(TakeReports(), ElementsAre("Texture 'lawn' is not readable, the texture memory can not be accessed "
                                           "from scripts. You can make the texture readable in the Texture Import "
                                           "Settings.",
                                           "Texture is not readable."));
}

TEST_F(Textures2D, PixelsCanBeSetAndRead) {
    Texture2D* texture = CreateGradient(8, 4, Texture2D::kInitMipMaps);
    const ColorRGBAf red(1, 0, 0, 1);
    texture->SetPixel(0, 9, 1, red); // the texture repeats, so this is column 1
    EXPECT_EQ(texture->GetImageData()[4 * 9], 255);
    // Level 1 of an 8 by 4 texture is 4 by 2. This sets column 2 in both of its rows, so the
    // upper-level array below has red at index 2.
    texture->SetPixels(2, 0, 1, 2, std::vector(2, red), 1);
    ColorRGBAf colors[2];
    EXPECT_TRUE(texture->GetPixels(2, 0, 1, 2, 1, colors));
    EXPECT_EQ(colors[1], red);
    // An empty rectangle is done before the mip level or the pointer is looked at, so neither 99
    // nor nullptr matters.
    texture->SetPixels(0, 0, 0, 3, {}, 99);
    EXPECT_TRUE(texture->GetPixels(0, 0, 3, 0, 99, nullptr));
    ColorRGBA32 level[8];
    EXPECT_TRUE(texture->GetPixels32(1, level));
    EXPECT_EQ(level[2], ColorRGBA32(255, 0, 0, 255));
    EXPECT_THAT(TakeReports(), IsEmpty());

    texture->SetPixel(1, 0, 0, red);
    // 8 by 4 has the levels 0 to 3, so 4 is the first invalid one.
    texture->SetPixels(0, 0, 1, 1, {&red, 1}, 4);
    // The column plus the width would overflow an int, and the bounds check must withstand that.
    EXPECT_FALSE(texture->GetPixels(INT32_MAX, 0, 2, 1, 0, colors));
    EXPECT_FALSE(texture->Resize(4, 4, DXT1, false));
    EXPECT_THAT(TakeReports(), ElementsAre("SetPixel called on an undefined image (valid values are 0 - 0",
                                           "Invalid mip level", HasSubstr("Texture rectangle is out of bounds"),
                                           "Can't resize to a compressed texture format"));
}

TEST_F(Textures2D, ReadPixelsClipsItsRectangle) {
    SetRenderingSize(80, 40); // beyond it, OpenGL ES leaves what the memory held
    Texture2D* texture = Create(64, 32, ARGB32);
    device.BeginFrame();
    // The rectangle is clipped by the 80 by 40 screen and by the room left in the 64 by 32
    // texture. From -10, a width of 50 leaves 40. At 60, 30 only 64 - 60 = 4 columns and 32 - 30 =
    // 2 rows fit. From 70, 10 the screen has 10 by 30 left. A null read means that no call is
    // expected.
    struct {
        int x, y, width, height, destX, destY;
        const char* read;
    } cases[] = {
        {-10, 0, 50, 8, 0, 0, "0 0 40 8 0 0"},     {5, 6, 100, 100, 60, 30, "5 6 4 2 60 30"},
        {70, 10, 20, 50, 0, 0, "70 10 10 30 0 0"}, {INT32_MAX, 1, INT32_MAX, 1, 0, 0, nullptr},
        {-20, 0, 10, 10, 0, 0, nullptr},
    };
    for (const auto& c : cases) {
        texture->ReadPixels(0, c.x, c.y, c.width, c.height, c.destX, c.destY, false, false);
        const auto calls = TakeCalls({"ReadbackImage"});
        EXPECT_EQ(calls, c.read ? std::vector{"ReadbackImage " + std::string(c.read)} : std::vector<std::string>());
    }
    // Column 64 is the first one past the texture's edge.
    texture->ReadPixels(0, 0, 0, 1, 1, 64, 0, false, false);
    texture->ReadPixels(0, 0, 0, -1, 1, 0, 0, false, false);
    texture->ReadPixels(1, 0, 0, 1, 1, 0, 0, false, false);
    Create(4, 4)->ReadPixels(0, 0, 0, 1, 1, 0, 0, false, false);
    EXPECT_THAT(TakeReports(),
                ElementsAre("Trying to read pixels out of bounds", "Negative read pixels rectangle width|height",
                            "ReadPixels called on undefined image 1 (valid values are 0 - 0",
                            "Unsupported image format - the texture needs to be ARGB32 or RGB24"));
    device.EndFrame();
    // Outside a frame the read is reported but still carried out.
    texture->ReadPixels(0, 0, 0, 1, 1, 0, 0, true, true);
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("while not inside drawing frame")));
    EXPECT_EQ(TakeCalls({"ReadbackImage"}).size(), 1);
}

// Files

TEST_F(Textures2D, AreStoredInAFixedLayout) {
    Texture2D* texture = CreateGradient(3, 1);
    texture->SetName("");
    SerializedBytes bytes;
    WriteObjectToVector(*texture, bytes);
    // The words in stored order. The sixth packs flags: byte 20 is 0 and byte 21, m_IsReadable, is
    // 1. The last is the number of pixel bytes that follow, 3 * 4 = 12. Files already written
    // depend on this order, as do the tests that patch single bytes.
    const int32_t header[] = {0 /* name */, 3, 1, 12, RGBA32, 0x010100, 1, 2, 1, 1, 0, 0, 0, 0, 12};
    ASSERT_EQ(bytes.size(), sizeof header + 12);
    for (size_t i = 0; i < std::size(header); ++i) {
        int32_t word;
        memcpy(&word, &bytes[4 * i], 4);
        EXPECT_EQ(word, header[i]) << i;
    }
}

TEST_F(Textures2D, DamagedOnesAreRefused) {
    Texture2D* texture = CreateGradient(4, 4, Texture2D::kInitMipMaps);
    SerializedBytes sound;
    WriteObjectToVector(*texture, sound);
    // Each case changes one word of a sound copy, counted as in AreStoredInAFixedLayout. The 4 by
    // 4 texture has 16 + 4 + 1 pixels, or 84 bytes. With a width of 5 it would need 20 + 2 + 1
    // pixels, or 92 bytes, which doesn't match the stored size.
    struct {
        size_t word;
        int32_t value;
    } cases[] = {{1, 5}, {1, -4}, {1, INT32_MAX}, {2, 10001}, {3, 0}, {3, INT32_MAX}, {4, RGBAHalf}, {4, 99}, {6, 2}};
    for (auto [word, value] : cases) {
        SerializedBytes bytes = sound;
        memcpy(&bytes[4 * word], &value, 4);
        ReadObjectFromVector(*texture, bytes);
        EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("is damaged"))) << word << ' ' << value;
        EXPECT_FALSE(texture->HasPixels());
    }
    // A wrong dimension alone is no reason to refuse the texture, which is loaded as a 2D one.
    sound[4 * 7] = 70; // no such dimension
    ReadObjectFromVector(*texture, sound);
    EXPECT_TRUE(texture->HasPixels());
    EXPECT_EQ(texture->GetDimension(), kTexDim2D);

    // Without pixels there is no data to contradict the width, so the width has to be checked by
    // itself.
    SerializedBytes withoutPixels;
    WriteObjectToVector(*CreateObject<Texture2D>(), withoutPixels);
    for (int32_t width : {-5, INT32_MAX}) {
        memcpy(&withoutPixels[4], &width, 4);
        ReadObjectFromVector(*texture, withoutPixels);
        EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("is damaged")));
        EXPECT_EQ(texture->GetDataWidth(), 0);
    }
}

struct LoadedTextures : Textures2D {
    LoadedTextures() {
        Texture2D* texture = CreateGradient(4, 4);
        SerializedBytes bytes;
        WriteObjectToVector(*texture, bytes);
        // The offset holds only for an empty name, since a longer one would move the flag.
        bytes[21] = 0; // m_IsReadable
        ReadObjectFromVector(*texture, bytes);
        Object* objects[] = {texture};
        files.Add("level", WriteSerializedFile(objects));
        // From here on only the file has the texture. Dropping the calls made so far lets the
        // tests count their own uploads.
        DeleteSingleObject(texture);
        device.TakeCalls();
    }
    FilesInMemory files;
    LoadedObjectQueue queue;
};

TEST_F(LoadedTextures, AreUploadedByTheMainThread) {
    // Reading a level must not touch the device, and the upload waits for the flush. Neither the
    // second flush nor AddToScene may repeat it.
    files.ReadLevel("level", queue);
    EXPECT_THAT(device.TakeCalls(), IsEmpty());
    gLoadingCallbacks.flushPendingUploads();
    gLoadingCallbacks.flushPendingUploads();
    LoadingCallbacks::AddToScene(queue);
    EXPECT_EQ(TakeCalls({"UploadTexture2D"}).size(), 1);

    Texture* texture = FindObjectsOfClass<Texture>()[0];
    EXPECT_FALSE(static_cast<Texture2D*>(texture)->HasPixels());
}

TEST_F(LoadedTextures, AreReadAgainFromTheirFileOnAReload) {
    auto* texture = PPtr<Texture2D>(files.IDOf("level", 1)).Deref();
    ASSERT_TRUE(texture);
    // The filter mode is changed after loading, so it shows that a reload fetches the pixels but
    // keeps the current settings.
    texture->SetFilterMode(2);
    Texture::ReloadAllToGfxDevice(true, true, false);
    EXPECT_EQ(OnDevice(*texture).data.size(), 64);
    EXPECT_EQ(texture->GetSettings().filterMode, 2);
}

TEST_F(LoadedTextures, AreNotUploadedOnceDestroyed) {
    files.ReadLevel("level", queue);
    queue.RegisterAll();
    DeleteObjectUnlocked(*FindObjectsOfClass<Texture>()[0]);
    FreeDestroyedObjects();
    // The pending upload must vanish with its texture, or the flush would use a freed object.
    gLoadingCallbacks.flushPendingUploads();
    EXPECT_THAT(TakeCalls({"UploadTexture2D"}), IsEmpty());
}
