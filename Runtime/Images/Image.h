#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/Images/Blit/PixelBlit.h"

/// A view of pixels that it doesn't own. In formats without a PixelLayout, such as compressed ones, `pixels` is null,
/// and operations on the view do nothing.
struct ImageView {
    TextureFormat format = {};
    int width = 0, height = 0;
    int rowBytes = 0;
    uint8_t* pixels = nullptr;

    ImageView() = default;
    /// Constant pixels are allowed if the view is only read from.
    ImageView(int width, int height, int rowBytes, TextureFormat format, const void* pixels);

    uint8_t* GetPixel(int x, int y) const {
        return pixels + ptrdiff_t(y) * rowBytes + ptrdiff_t(x) * GetBytesPerPixel(format);
    }
    ImageView GetSubImage(int x, int y, int width, int height) const; // clamps the rectangle to the image

    void BlitImage(const ImageView& source, BlitMode mode = kBlitCopy) const;
    void BlitImageAt(int x, int y, const ImageView& source) const;
    void FlipVertically() const;
};

/// An image that owns its pixels. New pixels are not cleared.
class ImageBuffer : public ImageView {
public:
    ImageBuffer() = default;
    ImageBuffer(int width, int height, TextureFormat format) { SetSize(width, height, format); }
    ~ImageBuffer() { LabeledFree(m_Memory, kMemLabel); }
    ImageBuffer(ImageBuffer&& other) { Swap(other); }
    ImageBuffer& operator=(ImageBuffer&& other) {
        Swap(other);
        return *this;
    }

    /// Keeps the memory if the new image fits, or with exactSize only if it has the same number of bytes.
    void SetSize(int width, int height, TextureFormat format, bool exactSize = false);

    /// Convert this image, or a copy of another one, to a new size and format. The source may be a part of this image.
    void ReformatImage(int width, int height, TextureFormat format, BlitMode mode = kBlitCopy);
    void ReformatFrom(const ImageView& source, int width, int height, TextureFormat format, BlitMode mode = kBlitCopy);

private:
    static constexpr MemLabel kMemLabel = MemLabel::Texture;
    void Swap(ImageBuffer& other);

    uint8_t* m_Memory = nullptr;
    int64_t m_Capacity = 0;
};

/// The number of bytes after the last row of an ImageBuffer, so that code may read pixels sixteen bytes at a time.
constexpr int GetImageBufferPadding() { return 16; }

/// Computes the smaller mip levels of an uncompressed image, which follow the largest one in memory. The depth of a 2D
/// image is 1.
void CreateMipMaps(uint8_t* pixels, int width, int height, int depth, TextureFormat format);

/// Extends the valid top left part of an image to its full size by repeating the pixels at the edge, so that filtering
/// shows no seam.
void PadImageEdges(const ImageView& image, int validWidth, int validHeight);
