#include "Runtime/Images/Codecs/JPEG.h"
#include "Runtime/Images/Codecs/PNG.h"
#include "Runtime/Textures/LoadImage.h"
#include "Runtime/Textures/Texture2D.h"
#include "Tests/Support/TemporaryFolder.h"
#include "Tests/TextureAssets/TextureWorld.h"
#include <cstdio>
#include <fstream>
#include <jpeglib.h>
#include <random>
#include <zlib.h>

using testing::Each;
using testing::ElementsAre;
using testing::ElementsAreArray;
using testing::IsEmpty;

namespace {
using Bytes = std::vector<uint8_t>;

Bytes BigEndian(uint32_t value) {
    return {uint8_t(value >> 24), uint8_t(value >> 16), uint8_t(value >> 8), uint8_t(value)};
}

/// A PNG file of any kind, also of those that the engine's encoder doesn't write.
struct PNGFile {
    uint32_t width, height;
    uint8_t depth, colorType;
    Bytes rows; // each row begins with the type of its filter
    std::vector<std::pair<std::string, Bytes>> chunks = {};
    bool isInterlaced = false;

    Bytes Write() const {
        Bytes header = BigEndian(width);
        for (uint8_t byte : BigEndian(height)) header.push_back(byte);
        for (int byte : {int(depth), int(colorType), 0, 0, int(isInterlaced)}) header.push_back(uint8_t(byte));
        Bytes file = {137, 'P', 'N', 'G', '\r', '\n', 26, '\n'};
        WriteChunk(file, "IHDR", header);
        for (const auto& [name, data] : chunks) WriteChunk(file, name, data);
        uLongf size = compressBound(rows.size());
        Bytes data(size);
        compress(data.data(), &size, rows.data(), rows.size());
        data.resize(size);
        WriteChunk(file, "IDAT", data);
        WriteChunk(file, "IEND", {});
        return file;
    }

private:
    static void WriteChunk(Bytes& file, const std::string& name, const Bytes& data) {
        auto append = [&](const auto& bytes) { file.insert(file.end(), bytes.begin(), bytes.end()); };
        append(BigEndian(uint32_t(data.size())));
        const size_t start = file.size();
        append(name);
        append(data);
        append(BigEndian(uint32_t(crc32(0, &file[start], uInt(file.size() - start)))));
    }
};

Bytes WriteJPEG(int componentCount, J_COLOR_SPACE colorSpace, const Bytes& pixels, int width) {
    jpeg_compress_struct jpeg;
    jpeg_error_mgr errors;
    jpeg.err = jpeg_std_error(&errors);
    jpeg_create_compress(&jpeg);
    unsigned char* bytes = nullptr;
    unsigned long size = 0;
    jpeg_mem_dest(&jpeg, &bytes, &size);
    jpeg.image_width = JDIMENSION(width);
    jpeg.image_height = JDIMENSION(int(pixels.size()) / componentCount / width);
    jpeg.input_components = componentCount;
    jpeg.in_color_space = colorSpace;
    jpeg_set_defaults(&jpeg);
    jpeg_set_quality(&jpeg, 100, true);
    jpeg_start_compress(&jpeg, true);
    for (size_t row = 0; row < pixels.size(); row += size_t(width * componentCount)) {
        auto* start = const_cast<JSAMPROW>(&pixels[row]);
        jpeg_write_scanlines(&jpeg, &start, 1);
    }
    jpeg_finish_compress(&jpeg);
    jpeg_destroy_compress(&jpeg);
    const Bytes file(bytes, bytes + size);
    free(bytes);
    return file;
}

struct ImageFiles : TextureWorld {
    ImageFiles() { testing::internal::CaptureStderr(); } // the libraries print errors there
    ~ImageFiles() override { testing::internal::GetCapturedStderr(); }
    Texture2D& texture = *CreateObjectAsleep<Texture2D>();

    Bytes GetPixels() {
        ImageView view;
        if (!texture.GetImageView(view)) return {};
        return {view.pixels, view.pixels + view.rowBytes * view.height};
    }
    void ExpectQuestionMark() {
        EXPECT_EQ(texture.GetTextureFormat(), RGB24);
        EXPECT_EQ(texture.GetDataWidth(), 8);
        EXPECT_EQ(texture.GetDataHeight(), 8);
        const Bytes pixels = GetPixels();
        ASSERT_EQ(pixels.size(), 192u);
        EXPECT_THAT(Bytes(pixels.begin() + 6, pixels.begin() + 12), ElementsAre(255, 255, 255, 255, 0, 0));
        EXPECT_EQ(OnDevice(texture).data, pixels);
    }
};
} // namespace

TEST_F(ImageFiles, PNGOfEveryKindBecomesARGB) {
    const struct {
        const char* name;
        PNGFile file;
        Bytes pixels; // from the lowest row up
    } cases[] = {
        {"RGB", {1, 2, 8, 2, {0, 1, 2, 3, 0, 4, 5, 6}}, {255, 4, 5, 6, 255, 1, 2, 3}},
        {"RGBA", {1, 1, 8, 6, {0, 1, 2, 3, 4}}, {4, 1, 2, 3}},
        {"16 bits", {1, 1, 16, 6, {0, 1, 99, 2, 99, 3, 99, 4, 99}}, {4, 1, 2, 3}},
        {"palette with alpha",
         {2, 1, 1, 3, {0, 0x40}, {{"PLTE", {1, 2, 3, 4, 5, 6}}, {"tRNS", {7}}}},
         {7, 1, 2, 3, 255, 4, 5, 6}},
        {"grey of 2 bits",
         {4, 1, 2, 0, {0, 0x1B}},
         {255, 0, 0, 0, 255, 85, 85, 85, 255, 170, 170, 170, 255, 255, 255, 255}},
        {"grey with alpha", {1, 1, 8, 4, {0, 50, 60}}, {60, 50, 50, 50}},
        {"a transparent colour",
         {2, 1, 8, 2, {0, 1, 2, 3, 4, 5, 6}, {{"tRNS", {0, 1, 0, 2, 0, 3}}}},
         {0, 1, 2, 3, 255, 4, 5, 6}},
        {"interlaced",
         {2, 2, 8, 0, {0, 1, 0, 2, 0, 3, 4}, {}, true},
         {255, 3, 3, 3, 255, 4, 4, 4, 255, 1, 1, 1, 255, 2, 2, 2}},
        {"a gamma of 1", {1, 1, 8, 2, {0, 0, 64, 255}, {{"gAMA", BigEndian(100000)}}}, {255, 0, 128, 255}},
        {"an invalid gamma", {1, 1, 8, 2, {0, 0, 64, 255}, {{"gAMA", BigEndian(0)}}}, {255, 0, 64, 255}},
        {"sRGB colours", {1, 1, 8, 2, {0, 0, 64, 255}, {{"sRGB", {0}}}}, {255, 0, 64, 255}},
    };
    for (const auto& [name, file, pixels] : cases) {
        SCOPED_TRACE(name);
        EXPECT_TRUE(DecodePNGIntoTexture(texture, file.Write()));
        EXPECT_EQ(texture.GetTextureFormat(), ARGB32);
        EXPECT_THAT(GetPixels(), ElementsAreArray(pixels));
    }
}

TEST_F(ImageFiles, LoadingReplacesTheTexture) {
    texture.InitTexture(2, 2, DXT1, Texture2D::kInitMipMaps);
    LoadImageIntoTexture(texture, PNGFile{2, 1, 8, 2, {0, 10, 20, 30, 20, 30, 40}}.Write(), true);
    EXPECT_FALSE(texture.IsReadable());
    EXPECT_FALSE(texture.HasPixels());
    EXPECT_EQ(OnDevice(texture).mipCount, 2);
    EXPECT_THAT(OnDevice(texture).data, ElementsAre(255, 10, 20, 30, 255, 20, 30, 40, 255, 15, 25, 35));
}

TEST_F(ImageFiles, WhatIsNoImageBecomesAQuestionMark) {
    Bytes whole = PNGFile{2, 2, 8, 2, {0, 1, 2, 3, 4, 5, 6, 0, 1, 2, 3, 4, 5, 6}}.Write();
    for (size_t size = 0; size < whole.size(); size += 7) {
        LoadImageIntoTexture(texture, std::span(whole).first(size));
        ExpectQuestionMark();
    }
    whole[whole.size() - 20] ^= 1;
    LoadImageIntoTexture(texture, whole);
    ExpectQuestionMark();

    // Images larger than any texture, and one with CMYK colours.
    for (const Bytes& file : {PNGFile{100000, 100000, 8, 6, {0}}.Write(),
                              WriteJPEG(1, JCS_GRAYSCALE, Bytes(10001), 10001), WriteJPEG(4, JCS_CMYK, Bytes(4), 1)}) {
        LoadImageIntoTexture(texture, file);
        ExpectQuestionMark();
        for (const std::string& report : TakeReports()) EXPECT_EQ(report, "Texture has out of range width / height");
    }
}

TEST_F(ImageFiles, DamagedFilesDoNoHarm) {
    std::minstd_rand random(1);
    Bytes noise(32 * 32 * 3);
    for (uint8_t& byte : noise) byte = uint8_t(random());
    const ImageView image(32, 32, 96, RGB24, noise.data());
    for (const auto& file : {EncodePNG(image), EncodeJPEG(image, 50)})
        for (int i = 0; i < 200; ++i) {
            Bytes damaged(file.begin(), file.end());
            for (int n = 0; n < 3; ++n) damaged[random() % damaged.size()] = uint8_t(random());
            LoadImageIntoTexture(texture, damaged);
            EXPECT_TRUE(texture.IsUploaded());
        }
    TakeReports();
}

TEST_F(ImageFiles, JPEGKeepsColoursAndRows) {
    Bytes pixels; // red below, blue above
    for (int i = 0; i < 16 * 16; ++i)
        for (int byte : {i < 128 ? 250 : 0, 0, i < 128 ? 0 : 250}) pixels.push_back(uint8_t(byte));
    Bytes swapped = pixels;
    for (size_t i = 0; i < swapped.size(); i += 3) std::swap(swapped[i], swapped[i + 2]);
    const auto file = EncodeJPEG({16, 16, 48, RGB24, pixels.data()}, 100);
    EXPECT_EQ(file, EncodeJPEG({16, 16, 48, BGR24, swapped.data()}, 100));
    ASSERT_TRUE(DecodeJPEGIntoTexture(texture, file));
    EXPECT_EQ(texture.GetTextureFormat(), RGB24);
    const Bytes decoded = GetPixels();
    for (size_t i : {0, 1, 2, 765, 766, 767}) EXPECT_NEAR(decoded[i], pixels[i], 3);

    ASSERT_TRUE(DecodeJPEGIntoTexture(texture, WriteJPEG(1, JCS_GRAYSCALE, Bytes(6, 77), 3)));
    EXPECT_EQ(texture.GetDataWidth(), 3);
    EXPECT_THAT(GetPixels(), Each(77));
}

TEST_F(ImageFiles, LargeJPEGsAreComplete) {
    std::minstd_rand random(1);
    Bytes noise(300 * 300 * 3);
    for (uint8_t& byte : noise) byte = uint8_t(random() >> 8 & 0xF0);
    const auto file = EncodeJPEG({300, 300, 900, RGB24, noise.data()}, 100);
    EXPECT_GT(file.size(), 2 * 65536u);
    EXPECT_LT(EncodeJPEG({300, 300, 900, RGB24, noise.data()}, 20).size(), file.size() / 2);
    EXPECT_THAT(Bytes(file.end() - 2, file.end()), ElementsAre(0xFF, 0xD9));
    ASSERT_TRUE(DecodeJPEGIntoTexture(texture, file));
    EXPECT_EQ(texture.GetDataHeight(), 300);
}

TEST_F(ImageFiles, PNGBringsEveryFormatBack) {
    const uint8_t pixels[] = {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12};
    const struct {
        TextureFormat format;
        Bytes decoded;
    } cases[] = {{RGB24, {255, 1, 2, 3, 255, 4, 5, 6}},
                 {BGR24, {255, 3, 2, 1, 255, 6, 5, 4}},
                 {ARGB32, {1, 2, 3, 4, 5, 6, 7, 8}},
                 {Alpha8, {1, 0, 0, 0, 2, 0, 0, 0}}};
    for (const auto& [format, decoded] : cases) {
        const auto file = EncodePNG({1, 2, GetRowBytes(1, format), format, pixels});
        EXPECT_EQ(file[25], format == RGB24 || format == BGR24 ? 2 : 6); // the header's colour type: RGB or RGBA
        ASSERT_TRUE(DecodePNGIntoTexture(texture, file));
        EXPECT_THAT(GetPixels(), ElementsAreArray(decoded)) << format;
    }
    EXPECT_THAT(EncodePNG({4, 4, 8, DXT1, pixels}), IsEmpty());
    EXPECT_THAT(EncodeJPEG({}, 50), IsEmpty());
}

TEST_F(ImageFiles, PNGGoesToAFile) {
    const TemporaryFolder folder;
    const std::string path = folder / "image.png";
    const uint8_t pixel[4] = {1, 2, 3, 4};
    const ImageView image(1, 1, 4, RGBA32, pixel);
    std::ofstream(path) << std::string(1000, 'x');
    EXPECT_TRUE(EncodePNGToFile(image, path));
    std::ifstream file(path, std::ios::binary);
    const Bytes bytes{std::istreambuf_iterator<char>(file), {}};
    EXPECT_THAT(bytes, ElementsAreArray(EncodePNG(image)));
    EXPECT_FALSE(EncodePNGToFile(image, "/no/such/folder/image.png"));
    EXPECT_FALSE(EncodePNGToFile({}, path));
}

TEST_F(ImageFiles, TexturesSayWhyTheyCannotBeEncoded) {
    EXPECT_THAT(texture.EncodeTo(Texture2D::kPNG), IsEmpty());
    texture.InitTexture(4, 4, DXT5);
    EXPECT_THAT(texture.EncodeTo(Texture2D::kPNG), IsEmpty());
    EXPECT_THAT(TakeReports(), ElementsAre("Unable to retrieve image reference",
                                           "Unsupported texture format - needs to be ARGB32, RGBA32, RGB24 or Alpha8"));
    texture.InitTexture(4, 4, RGB24);
    EXPECT_EQ(texture.EncodeTo(Texture2D::kJPEG)[0], 0xFF);
    EXPECT_EQ(texture.EncodeTo(Texture2D::kPNG)[1], 'P');
}
