/*
 * Changes and creates textures through the engine's own classes. Compress reads a texture's
 * pixels, sets the texture up anew in the other format and fills it again. PaintCubemap asks a
 * callback for the colour in each texel's direction.
 */
#include "Samples/Workshop/EngineSide/TextureFormats.h"
#include "Runtime/Objects/PPtr.h"
#include "Runtime/Textures/Cubemap.h"
#include "Samples/Workshop/EngineSide/BlockFormats.h"
#include <algorithm>

using UlmarEngine::Vector3;

void Compress(PackedObject packed, UlmarEngine::TextureFormat scriptFormat) {
    Texture2D* texture = PPtr<Texture2D>(packed.instanceID);
    const auto format = TextureFormat(scriptFormat);
    const int size = texture->GetDataWidth();
    std::vector<ColorRGBA32> pixels(size_t(size * size));
    // The pixels must be out before InitTexture sets the texture up anew.
    texture->GetPixels32(0, pixels.data());

    texture->InitTexture(size, size, format);
    // A format that offers an image view is written by a blit, from rows of 4 bytes a pixel. The
    // others get their data as packed blocks.
    if (ImageView image; texture->GetImageView(image))
        image.BlitImage({size, size, size * 4, RGBA32, pixels.data()});
    else
        std::ranges::copy(PackBlocks(pixels, size, format), texture->GetImageData());
}

PackedObject PaintCubemap(int size, const std::function<UlmarEngine::Color(const Vector3& direction)>& paint) {
    // For each of the six images, the directions in which its middle, its right and its lower edge lie.
    const Vector3 faces[6][3] = {
        {{1, 0, 0}, {0, 0, -1}, {0, -1, 0}}, {{-1, 0, 0}, {0, 0, 1}, {0, -1, 0}}, {{0, 1, 0}, {1, 0, 0}, {0, 0, 1}},
        {{0, -1, 0}, {1, 0, 0}, {0, 0, -1}}, {{0, 0, 1}, {1, 0, 0}, {0, -1, 0}},  {{0, 0, -1}, {-1, 0, 0}, {0, -1, 0}},
    };
    // Maps a texel's middle to the range from -1 to 1: at size 4, texels 0 to 3 give -0.75, -0.25,
    // 0.25 and 0.75.
    const auto fromMiddle = [&](int texel) { return float(2 * texel + 1) / float(size) - 1; };
    auto* cubemap = CreateObject<Cubemap>();
    cubemap->InitTexture(size, size, RGBA32, 0, 6);
    for (int face = 0; face < 6; ++face)
        for (int y = 0; y < size; ++y)
            for (int x = 0; x < size; ++x) {
                const auto& [ahead, right, below] = faces[face];
                const auto [r, g, b, a] = paint((ahead + right * fromMiddle(x) + below * fromMiddle(y)).normalized());
                cubemap->SetPixel(face, x, y, {r, g, b, a});
            }
    return cubemap;
}
