/*
 * Paints textures from a function of the pixel and wraps whole textures in sprites. Objects are
 * created asleep, filled, and then woken, so they wake with their content in place.
 */
#include "Tests/Support/TestSprites.h"
#include "Runtime/Textures/Texture2D.h"

Texture2D& MakeMaskTexture(int width, int height, const std::function<bool(int x, int y)>& isOpaque) {
    auto* texture = CreateObjectAsleep<Texture2D>();
    texture->InitTexture(width, height, RGBA32);
    auto* pixel = reinterpret_cast<ColorRGBA32*>(texture->GetImageData());
    // Transparent pixels are white too, so the shape is in alpha alone.
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) *pixel++ = {255, 255, 255, uint8_t(isOpaque(x, y) ? 255 : 0)};
    texture->AwakeAfterLoad(kAwakeCreated);
    return *texture;
}

Texture2D& MakeRingTexture() {
    return MakeMaskTexture(128, 128, [](int x, int y) {
        // 63.5 is the middle of pixels 0 to 127, which keeps the shape symmetrical. Pixel (113,
        // 63) is about 49.5 away, in the ring.
        const double radius = std::hypot(x - 63.5, y - 63.5);
        return radius < 10 || (radius > 44 && radius < 58);
    });
}

Sprite& MakeSprite(Texture2D& texture, SpriteMeshType meshType, uint32_t extrude) {
    auto* sprite = CreateObjectAsleep<Sprite>();
    const Rectf rect = {0, 0, float(texture.GetDataWidth()), float(texture.GetDataHeight())};
    sprite->Initialize(texture, rect, {}, 1, extrude, meshType, {});
    sprite->AwakeAfterLoad(kAwakeCreated);
    return *sprite;
}
