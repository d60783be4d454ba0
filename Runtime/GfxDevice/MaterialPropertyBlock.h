#pragma once
#include "Runtime/GfxDevice/GfxTypes.h"
#include "Runtime/GfxDevice/Properties/FastPropertyName.h"
#include <span>

/// One value that a renderer has of its own, in place of the material's.
struct PropertyBlockProperty {
    FastPropertyName name;
    uint8_t rows = 1, columns = 1;
    uint8_t textureDimension = 0; // TextureDimension; then the one float's bits are the texture's ID
    int count = 1;
    int offset = 0; // of the first float
};
static_assert(sizeof(PropertyBlockProperty) == 16);

/// Those values for the next draw call, in memory of somebody else's.
struct MaterialPropertyBlock {
    std::span<const PropertyBlockProperty> properties;
    std::span<const float> values;
};
