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

/// A stencil bit for each of the first four layers that some light leaves out. All lights reach further layers.
struct LayerStencilBits {
    std::array<uint8_t, 32> bitOfLayer = {}; // a mask; 0 for none
    int GetBitsOf(uint32_t layers) const;
};
LayerStencilBits BuildLayerStencilBits(uint32_t excludedLayers);
uint32_t FindLayersThatSomeLightExcludes();

/// The same for front and back faces.
GfxStencilState MakeStencilState(CompareFunction compare, int readMask, int writeMask, StencilOp pass, StencilOp fail,
                                 StencilOp depthFail);
