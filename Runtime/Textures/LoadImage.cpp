#include "Runtime/Textures/LoadImage.h"
#include "Runtime/Images/Codecs/JPEG.h"
#include "Runtime/Images/Codecs/PNG.h"
#include "Runtime/Textures/Texture2D.h"

static ImageView FitTextureToFile(Texture2D& texture, uint32_t width, uint32_t height, TextureFormat format) {
    const bool fits = uint32_t(texture.GetDataWidth()) == width && uint32_t(texture.GetDataHeight()) == height &&
                      texture.GetTextureFormat() == format && texture.HasPixels();
    const uint32_t flags = texture.HasMipMap() ? Texture2D::kInitMipMaps : 0;
    ImageView image;
    if (fits || texture.InitTexture(int(width), int(height), format, flags)) texture.GetImageView(image);
    return image;
}

bool DecodePNGIntoTexture(Texture2D& texture, std::span<const uint8_t> file, double screenGamma) {
    return DecodePNG(file, std::bind_front(FitTextureToFile, std::ref(texture)), screenGamma);
}

bool DecodeJPEGIntoTexture(Texture2D& texture, std::span<const uint8_t> file) {
    return DecodeJPEG(file, std::bind_front(FitTextureToFile, std::ref(texture)));
}

/// Stands in for files that can't be decoded: red on white, with the lowest row first.
static void ShowQuestionMark(Texture2D& texture) {
    static constexpr const char* kRows[] = {"...RR...", "...RR...", "........", "...RR...",
                                            "....RR..", ".RR..RR.", ".RR..RR.", "..RRRR.."};
    constexpr int kSize = 8;
    if (!texture.InitTexture(kSize, kSize, RGB24)) return;
    ImageView image;
    texture.GetImageView(image);
    for (int y = 0; y < kSize; ++y)
        for (int x = 0; x < kSize; ++x) {
            uint8_t* pixel = image.GetPixel(x, y);
            pixel[0] = 255;
            pixel[1] = pixel[2] = kRows[y][x] == 'R' ? 0 : 255;
        }
}

bool LoadImageIntoTexture(Texture2D& texture, std::span<const uint8_t> file, bool markNonReadable) {
    // DecodePNG rejects other files by their signature, without a report.
    const bool isDecoded = DecodePNGIntoTexture(texture, file) || DecodeJPEGIntoTexture(texture, file);
    if (!isDecoded) ShowQuestionMark(texture);
    texture.Apply(true, markNonReadable);
    return isDecoded;
}
