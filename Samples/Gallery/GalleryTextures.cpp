/*
 * Computes colours on the processor with PaintImage and turns them into textures: copied as plain
 * pixels, packed into blocks, or laid out over the six faces of a cube. Nothing here caches or
 * destroys a result, so a caller makes each texture once and keeps the pointer. CreateCanvas
 * paints nothing; it prepares a target for others to draw into.
 */
#include "Samples/Gallery/GalleryTextures.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/Textures/Cubemap.h"
#include "Runtime/Textures/RenderTexture.h"
#include "Samples/Gallery/BlockFormats.h"
#include "Samples/Gallery/Paintings.h"

template <class T> static T* CreateKept() {
    T* texture = CreateObject<T>();
    texture->SetHideFlags(kHideAndDontSave); // no level takes it along
    return texture;
}

Texture* CreateTexture(int size, const Painter& painter, TextureFormat format) {
    auto* texture = CreateKept<Texture2D>();
    texture->InitTexture(size, size, format, Texture2D::kInitMipMaps);
    const std::vector<ColorRGBA32> pixels = PaintImage(size, painter);
    ImageView image;
    // The painted rows are RGBA32, size * 4 bytes apart, while the texture may be RGB24 or RGB565,
    // so the blit also changes the format.
    if (texture->GetImageView(image)) image.BlitImage({size, size, size * 4, RGBA32, pixels.data()});
    texture->UpdateImageData();
    texture->SetFilterMode(kTexFilterTrilinear);
    return texture;
}

Texture* CreatePackedTexture(int size, const Painter& painter, TextureFormat format) {
    auto* texture = CreateKept<Texture2D>();
    texture->InitTexture(size, size, format);
    const std::vector<uint8_t> blocks = PackBlocks(PaintImage(size, painter), size, format);
    // Packed pixels come from files; made here, they go to the device directly.
    GetGfxDevice().UploadTexture2D(texture->GetTextureID(), kTexDim2D, blocks.data(), int(blocks.size()), size, size,
                                   format, 1, 0, 0, 0, 0);
    texture->SetWrapMode(kTexWrapClamp);
    return texture;
}

Texture* CreateCubemap(int size, const std::function<ColorRGBAf(const Vector3f& direction)>& painter) {
    // What lies ahead, to the right and below in each of the six images.
    static constexpr Vector3f kFaces[6][3] = {
        {{1, 0, 0}, {0, 0, -1}, {0, -1, 0}}, {{-1, 0, 0}, {0, 0, 1}, {0, -1, 0}}, {{0, 1, 0}, {1, 0, 0}, {0, 0, 1}},
        {{0, -1, 0}, {1, 0, 0}, {0, 0, -1}}, {{0, 0, 1}, {1, 0, 0}, {0, -1, 0}},  {{0, 0, -1}, {-1, 0, 0}, {0, -1, 0}},
    };
    auto* texture = CreateKept<Cubemap>();
    texture->InitTexture(size, size, RGBA32);
    for (int face = 0; face < 6; ++face) {
        const auto& [ahead, right, below] = kFaces[face];
        // 2 * x - 1 runs from -1 to 1 across a face. On the first one the middle gives (1, 0, 0)
        // and the first corner comes close to (1, 1, 1), so directions are longer than 1 away from
        // the middle and a painter that needs unit length must normalize them.
        const std::vector<ColorRGBA32> pixels = PaintImage(
            size, [&](float x, float y) { return painter(ahead + right * (2 * x - 1) + below * (2 * y - 1)); });
        ImageView image;
        if (texture->GetImageView(image, face)) image.BlitImage({size, size, size * 4, RGBA32, pixels.data()});
    }
    texture->UpdateImageDataDontTouchMipmaps();
    return texture;
}

RenderTexture* CreateCanvas(int width, int height) {
    auto* canvas = CreateKept<RenderTexture>();
    canvas->SetWidth(width);
    canvas->SetHeight(height);
    canvas->SetWrapMode(kTexWrapClamp);
    return canvas;
}
