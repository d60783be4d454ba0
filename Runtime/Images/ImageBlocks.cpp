#include "Runtime/Images/ImageBlocks.h"
#include <algorithm>
#include <cstring>

void CopyCompressedImageBlocks(TextureFormat format, const uint8_t* source, int sourceWidth, int sourceHeight,
                               uint8_t* destination, int destinationWidth, int destinationHeight, bool clearRest) {
    size_t sourceRow = size_t(CalculateImageSize(sourceWidth, 4, format)),
           row = size_t(CalculateImageSize(destinationWidth, 4, format)), copied = std::min(sourceRow, row);
    for (int y = 0; y < destinationHeight; y += 4, source += sourceRow, destination += row) {
        size_t used = y < sourceHeight ? copied : 0;
        if (used) memcpy(destination, source, used);
        if (clearRest) memset(destination + used, 0, row - used);
    }
}

const uint8_t* ConvertDXT1BlocksToDXT5(const uint8_t* source, int width, int height, uint8_t* destination,
                                       int destinationWidth) {
    size_t row = size_t(CalculateImageSize(destinationWidth, 4, DXT5));
    for (int y = 0; y < height; y += 4, destination += row)
        for (int x = 0; x < width; x += 4, source += 8) {
            uint8_t* block = destination + x * 4;
            memset(block, 0xFF, 8);
            memcpy(block + 8, source, 8);
        }
    return source;
}
