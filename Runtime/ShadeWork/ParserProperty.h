#pragma once
#include "Runtime/GfxDevice/GfxTypes.h"
#include "Runtime/Math/Vector4.h"
#include <string>
#include <string_view>
#include <vector>

namespace ShadeWork {
/// What a texture property shows until a texture is assigned, and the options in its braces.
struct ParserTexDefault {
    std::string matrixName;  // property that supplies the texture matrix; may be empty
    std::string textureName; // "white", "bump", ...; may be empty
    TextureDimension dimension = kTexDimAny;
    TexGenMode texGenMode = kTexGenNone;
};

/// One line of the Properties block.
struct ParserProperty {
    enum Type : int { kColor, kVector, kFloat, kRange, kTexture };
    enum Flags : uint32_t { kHideInInspector = 1, kPerRendererData = 2 };

    std::string name;
    std::string description;
    std::vector<std::string> attributes; // those that are not flags, in source order
    Type type = kFloat;
    uint32_t flags = 0;
    Vector4f value = {0, 0, 0, 0}; // a float is x; a range is its default, minimum and maximum
    ParserTexDefault texture;

    void AddAttribute(std::string_view attribute);
};
} // namespace ShadeWork
