#include "Runtime/Images/Image.h"
#include <algorithm>
#include <cstring>

static BlitSurface GetSurface(const ImageView& view) {
    return {view.width, view.height, view.rowBytes, GetPixelLayout(view.format), view.pixels};
}

ImageView::ImageView(int width, int height, int rowBytes, TextureFormat format, const void* pixels)
    : format(format),
      width(width),
      height(height),
      rowBytes(rowBytes) {
    if (width > 0 && height > 0 && GetPixelLayout(format).bytesPerPixel)
        this->pixels = static_cast<uint8_t*>(const_cast<void*>(pixels));
}

ImageView ImageView::GetSubImage(int x, int y, int subWidth, int subHeight) const {
    if (!pixels) return {0, 0, 0, format, nullptr};
    x = std::clamp(x, 0, width);
    y = std::clamp(y, 0, height);
    return {std::clamp(subWidth, 0, width - x), std::clamp(subHeight, 0, height - y), rowBytes, format, GetPixel(x, y)};
}

void ImageView::BlitImage(const ImageView& source, BlitMode mode) const {
    Blit(GetSurface(*this), GetSurface(source), mode);
}
void ImageView::BlitImageAt(int x, int y, const ImageView& source) const {
    BlitAt(GetSurface(*this), x, y, GetSurface(source));
}
void ImageView::FlipVertically() const { FlipSurfaceVertically(GetSurface(*this)); }

void ImageBuffer::Swap(ImageBuffer& other) {
    std::swap<ImageView>(*this, other);
    std::swap(m_Memory, other.m_Memory);
    std::swap(m_Capacity, other.m_Capacity);
}

void ImageBuffer::SetSize(int newWidth, int newHeight, TextureFormat newFormat, bool exactSize) {
    int64_t size = 0;
    if (newWidth > 0 && newHeight > 0 && GetPixelLayout(newFormat).bytesPerPixel)
        size = CalculateImageSize(newWidth, newHeight, newFormat) + GetImageBufferPadding();
    if (exactSize ? size != m_Capacity : size > m_Capacity) {
        LabeledFree(m_Memory, kMemLabel);
        m_Memory = size ? static_cast<uint8_t*>(LabeledMalloc(size_t(size), 16, kMemLabel)) : nullptr;
        m_Capacity = m_Memory ? size : 0;
    }
    static_cast<ImageView&>(*this) = {newWidth, newHeight, GetRowBytes(newWidth, newFormat), newFormat, m_Memory};
}

void ImageBuffer::ReformatImage(int newWidth, int newHeight, TextureFormat newFormat, BlitMode mode) {
    if (newWidth != width || newHeight != height || newFormat != format)
        ReformatFrom(*this, newWidth, newHeight, newFormat, mode);
}

void ImageBuffer::ReformatFrom(const ImageView& source, int newWidth, int newHeight, TextureFormat newFormat,
                               BlitMode mode) {
    ImageBuffer image(newWidth, newHeight, newFormat);
    if (image.pixels)
        memset(image.pixels, 0, size_t(image.m_Capacity)); // for the part that a smaller source doesn't fill
    image.BlitImage(source, mode);
    Swap(image);
}

/// Averages two slices that follow each other in memory.
static void AverageSlices(uint8_t* average, const uint8_t* slices, int pixelCount, TextureFormat format) {
    // Treats the slices as an image with two long rows, which is scaled down to one.
    int rowBytes = GetRowBytes(pixelCount, format);
    ImageView(pixelCount, 1, rowBytes, format, average)
        .BlitImage({pixelCount, 2, rowBytes, format, slices}, kBlitBilinear);
}

void CreateMipMaps(uint8_t* pixels, int width, int height, int depth, TextureFormat format) {
    TempVector<uint8_t> slices; // two slices that are already halved, but not yet averaged into one
    for (int level = CalculateMipMapCount(width, height, depth); level > 1; --level) {
        int nextWidth = std::max(width / 2, 1), nextHeight = std::max(height / 2, 1);
        size_t sliceSize = size_t(CalculateImageSize(width, height, format)),
               nextSliceSize = size_t(CalculateImageSize(nextWidth, nextHeight, format));
        uint8_t* next = pixels + sliceSize * size_t(std::max(depth, 1));
        auto halve = [&](const uint8_t* slice, uint8_t* nextSlice) {
            ImageView(nextWidth, nextHeight, GetRowBytes(nextWidth, format), format, nextSlice)
                .BlitImage({width, height, GetRowBytes(width, format), format, slice}, kBlitBilinear);
        };
        if (depth < 2)
            halve(pixels, next);
        else
            slices.resize(std::max(slices.size(), 2 * nextSliceSize));
        for (int i = 0; i < depth / 2; ++i, pixels += 2 * sliceSize) {
            halve(pixels, slices.data());
            halve(pixels + sliceSize, slices.data() + nextSliceSize);
            AverageSlices(next + size_t(i) * nextSliceSize, slices.data(), nextWidth * nextHeight, format);
        }
        pixels = next;
        width = nextWidth;
        height = nextHeight;
        depth /= 2;
    }
}

void PadImageEdges(const ImageView& image, int validWidth, int validHeight) {
    validWidth = std::min(validWidth, image.width);
    validHeight = std::min(validHeight, image.height);
    if (!image.pixels || validWidth <= 0 || validHeight <= 0) return;
    size_t pixelSize = size_t(GetBytesPerPixel(image.format));
    for (int y = 0; y < validHeight; ++y)
        for (int x = validWidth; x < image.width; ++x)
            memcpy(image.GetPixel(x, y), image.GetPixel(validWidth - 1, y), pixelSize);
    for (int y = validHeight; y < image.height; ++y)
        memcpy(image.GetPixel(0, y), image.GetPixel(0, validHeight - 1), pixelSize * size_t(image.width));
}
