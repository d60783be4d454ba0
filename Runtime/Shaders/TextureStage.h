#pragma once
#include "Runtime/Shaders/PropertyRefs.h"

namespace ShadeWork {
/// One texture of a pass that has no programs, and how it mixes with what was drawn before it.
struct TextureStage {
    FastPropertyName texture;
    FastPropertyName matrix; // in place of the texture's own
    uint32_t colorCombiner = 0, alphaCombiner = 0;
    VectorPropertyRef constantColor;
    bool hasConstantColor = false;
};
} // namespace ShadeWork
