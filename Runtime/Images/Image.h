#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/Images/Blit/PixelBlit.h"

/// Pixels in somebody else's memory. A view of a format that has no PixelLayout, of a compressed one above all, has no
/// pixels, and nothing happens to those.
struct ImageView {
    TextureFormat format = {};
    int width = 0, height = 0;
    int rowBytes = 0;
    uint8_t* pixels = nullptr;

    ImageView() = default;
    /// Constant pixels will do for a view that is only read.
    ImageView(int width, int height, int rowBytes, TextureFormat format, const void* pixels);

    uint8_t* GetPixel(int x, int y) const {
        return pixels + ptrdiff_t(y) * rowBytes + ptrdiff_t(x) * GetBytesPerPixel(format);
    }
    ImageView GetSubImage(int x, int y, int width, int height) const; // what lies outside is cut off

    void BlitImage(const ImageView& source, BlitMode mode = kBlitCopy) const;
    void BlitImageAt(int x, int y, const ImageView& source) const;
    void FlipVertically() const;
};

/// An image with its own memory. New pixels are not cleared.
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

    /// Takes other memory only if the image doesn't fit, or isn't exactly as large when that matters.
    void SetSize(int width, int height, TextureFormat format, bool exactSize = false);

    /// These replace the image: by itself in another size and format, and by another image, which may be a part of it.
    void ReformatImage(int width, int height, TextureFormat format, BlitMode mode = kBlitCopy);
    void ReformatFrom(const ImageView& source, int width, int height, TextureFormat format, BlitMode mode = kBlitCopy);

private:
    static constexpr MemLabel kMemLabel = MemLabel::Texture;
    void Swap(ImageBuffer& other);

    uint8_t* m_Memory = nullptr;
    int64_t m_Capacity = 0;
};

/// What an ImageBuffer has behind its last row, so that pixels may be read sixteen bytes at a time.
constexpr int GetImageBufferPadding() { return 16; }

/// Fills the smaller levels of an uncompressed image, which follow the largest one in memory. The depth of a flat image
/// is 1.
void CreateMipMaps(uint8_t* pixels, int width, int height, int depth, TextureFormat format);

/// Fills an image around its valid top left part with the pixels at the edge of that, so that filtering finds no seam.
void PadImageEdges(const ImageView& image, int validWidth, int validHeight);
