#include "Packer/PackPicture.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "Runtime/Textures/LoadImage.h"
#include "Runtime/Textures/Texture2D.h"
#include "ScriptCore/File.h"
#include <vector>

/// The gamma that art programs state in their files. With it, colours stay as they were picked.
constexpr double kArtGamma = 2.2;

/// A flood fill that starts from all visible pixels at once.
static void ColorClearPixels(Texture2D& texture) {
    struct Pixel {
        uint8_t alpha, red, green, blue;
    };
    if (texture.GetTextureFormat() != ARGB32) return; // the file has no alpha
    const int width = texture.GetDataWidth(), height = texture.GetDataHeight();
    const std::span pixels(reinterpret_cast<Pixel*>(texture.GetImageData()), size_t(width) * size_t(height));

    std::vector<size_t> reached;
    std::vector<bool> isReached(pixels.size());
    const auto reach = [&](size_t pixel) {
        isReached[pixel] = true;
        reached.push_back(pixel);
    };
    for (size_t i = 0; i < pixels.size(); ++i)
        if (pixels[i].alpha > 0) reach(i);
    for (size_t next = 0; next < reached.size(); ++next) {
        const size_t from = reached[next], row = size_t(width);
        const auto spread = [&](bool isInside, size_t to) {
            if (!isInside || isReached[to]) return;
            pixels[to] = pixels[from];
            pixels[to].alpha = 0;
            reach(to);
        };
        spread(from % row > 0, from - 1);
        spread(from % row + 1 < row, from + 1);
        spread(from >= row, from - row);
        spread(from + row < pixels.size(), from + row);
    }
}

Script::Ref<UlmarEngine::Texture2D> PackPictureFile(const std::string& path, bool hasMipmaps) {
    const auto picture = Script::New<UlmarEngine::Texture2D>(1, 1, UlmarEngine::TextureFormat::ARGB32, hasMipmaps);
    Texture2D& texture = Unwrap<Texture2D>(&*picture);
    const auto file = Script::File::ReadAllBytes(path);
    // Either decoder resizes the texture to the picture.
    if (!DecodePNGIntoTexture(texture, file, kArtGamma) && !LoadImageIntoTexture(texture, file))
        ReportError("\"%s\" can't be read as a PNG or JPEG picture.", path.c_str());
    picture->SetWrapMode(UlmarEngine::TextureWrapMode::Clamp);
    ColorClearPixels(texture);
    picture->Apply();
    return picture;
}
