#pragma once
#include "Runtime/GfxDevice/RenderStates.h"
#include <array>

/// What the base pass writes into the stencil buffer, from which the light pass knows which pixels a light reaches.
namespace PrePassStencil {
constexpr int kDrawn = 0x80;
constexpr int kWithoutBakedLight = 0x40; // neither lightmapped nor lit by probes
constexpr int kBeyondShadowDistance = 0x20;
constexpr int kInsideLightVolume = 0x10; // scratch, while one light is drawn
constexpr int kLayerBitCount = 4;        // the lowest bits
} // namespace PrePassStencil

/// A stencil bit for each of the first four layers that some light leaves out. Any further such layer gets none, and is
/// lit by all lights.
struct LayerStencilBits {
    std::array<uint8_t, 32> bitOfLayer = {}; // the bit as a mask, or 0
    int GetBitsOf(uint32_t layers) const;
};
LayerStencilBits BuildLayerStencilBits(uint32_t excludedLayers);
uint32_t FindLayersThatSomeLightExcludes();

/// A stencil state that treats front and back faces alike.
GfxStencilState MakeStencilState(CompareFunction compare, int readMask, int writeMask, StencilOp pass, StencilOp fail,
                                 StencilOp depthFail);
