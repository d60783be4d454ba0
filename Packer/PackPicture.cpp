#include "Packer/PackPicture.h"
#include "ScriptCore/File.h"
#include <vector>

using Script::Array;
using UlmarEngine::Color;

/// A flood fill that starts from all visible pixels at once.
static void ColorClearPixels(Array<Color>& pixels, int width, int height) {
    std::vector<int> reached;
    std::vector<bool> isReached(pixels.size());
    const auto reach = [&](int pixel) {
        isReached[size_t(pixel)] = true;
        reached.push_back(pixel);
    };
    for (int i = 0; i < pixels.Count(); ++i)
        if (pixels[i].a > 0) reach(i);
    for (size_t next = 0; next < reached.size(); ++next) {
        const int from = reached[next], x = from % width, y = from / width;
        const auto spread = [&](bool isInside, int to) {
            if (!isInside || isReached[size_t(to)]) return;
            const Color& color = pixels[from];
            pixels[to] = {color.r, color.g, color.b, 0};
            reach(to);
        };
        spread(x > 0, from - 1);
        spread(x + 1 < width, from + 1);
        spread(y > 0, from - width);
        spread(y + 1 < height, from + width);
    }
}

Script::Ref<UlmarEngine::Texture2D> PackPictureFile(const std::string& path, bool hasMipmaps) {
    const auto picture = Script::New<UlmarEngine::Texture2D>(1, 1, UlmarEngine::TextureFormat::ARGB32, hasMipmaps);
    picture->LoadImage(Script::File::ReadAllBytes(path)); // takes on the file's size
    picture->SetWrapMode(UlmarEngine::TextureWrapMode::Clamp);
    Array<Color> pixels = picture->GetPixels();
    ColorClearPixels(pixels, picture->width(), picture->height());
    picture->SetPixels(pixels);
    picture->Apply();
    return picture;
}
