#pragma once
#include "Runtime/GfxDevice/GfxTypes.h"
#include "Runtime/GfxDevice/Properties/FastPropertyName.h"
#include <span>

/// A property value of one renderer, which overrides the material's.
struct PropertyBlockProperty {
    FastPropertyName name;
    uint8_t rows = 1, columns = 1;
    uint8_t textureDimension = 0; // TextureDimension, or 0 for numbers. A texture's value is its ID, as a float's bits.
    int count = 1;
    int offset = 0; // index of the first float in the block's values
};
static_assert(sizeof(PropertyBlockProperty) == 16);

/// Overriding property values for one draw call. The caller owns the memory.
struct MaterialPropertyBlock {
    std::span<const PropertyBlockProperty> properties;
    std::span<const float> values;
};
