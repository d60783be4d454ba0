#include "Runtime/Meshes/ChannelConversion.h"
#include "Runtime/Images/HalfFloat.h"
#include "Runtime/Math/FloatToInt.h"
#include "Runtime/Math/HalfConverter.h"
#include <cassert>
#include <cstring>

template <size_t kSize>
static void CopyElements(size_t count, ChannelIterator<const uint8_t> source, ChannelIterator<uint8_t> destination) {
    for (size_t i = 0; i < count; ++i) memcpy(&destination[i], &source[i], kSize);
}

static void CopyElements(size_t count, size_t size, ChannelIterator<const uint8_t> source,
                         ChannelIterator<uint8_t> destination) {
    switch (size) {
    case 4: return CopyElements<4>(count, source, destination);
    case 8: return CopyElements<8>(count, source, destination);
    case 12: return CopyElements<12>(count, source, destination);
    case 16: return CopyElements<16>(count, source, destination);
    }
    for (size_t i = 0; i < count; ++i) memcpy(&destination[i], &source[i], size);
}

static float LoadComponent(const uint8_t* element, VertexFormat format, int component) {
    if (format == kVertexFormatByte) return element[component] / 255.f * 2 - 1;
    if (format == kVertexFormatHalf) return HalfToFloat(reinterpret_cast<const uint16_t*>(element)[component]);
    return reinterpret_cast<const float*>(element)[component];
}

static void StoreComponent(uint8_t* element, VertexFormat format, int component, float value) {
    if (format == kVertexFormatByte)
        element[component] = FloatToInt<uint8_t>((value + 1) / 2 * 255 + 0.5f);
    else if (format == kVertexFormatHalf)
        reinterpret_cast<uint16_t*>(element)[component] = kHalfConverter.Convert(value);
    else
        reinterpret_cast<float*>(element)[component] = value;
}

void ConvertChannel(size_t count, ChannelIterator<const uint8_t> source, ChannelFormat sourceFormat,
                    ChannelIterator<uint8_t> destination, ChannelFormat destinationFormat) {
    if (sourceFormat == destinationFormat) return CopyElements(count, sourceFormat.GetByteSize(), source, destination);
    assert(sourceFormat.format != kVertexFormatColor && destinationFormat.format != kVertexFormatColor);
    for (size_t i = 0; i < count; ++i)
        for (int c = 0; c < destinationFormat.dimension; ++c) {
            const float value = c < sourceFormat.dimension ? LoadComponent(&source[i], sourceFormat.format, c) : 0;
            StoreComponent(&destination[i], destinationFormat.format, c, value);
        }
}
