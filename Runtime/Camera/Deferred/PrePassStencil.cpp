#include "Runtime/Camera/Deferred/PrePassStencil.h"
#include "Runtime/Camera/Lighting/SceneLightList.h"

int LayerStencilBits::GetBitsOf(uint32_t layers) const {
    int bits = 0;
    for (size_t layer = 0; layer < bitOfLayer.size(); ++layer)
        if (layers >> layer & 1) bits |= bitOfLayer[layer];
    return bits;
}

LayerStencilBits BuildLayerStencilBits(uint32_t excludedLayers) {
    LayerStencilBits bits;
    int nextBit = PrePassStencil::kLayerBitCount - 1;
    for (size_t layer = 0; layer < bits.bitOfLayer.size() && nextBit >= 0; ++layer)
        if (excludedLayers >> layer & 1) bits.bitOfLayer[layer] = uint8_t(1 << nextBit--);
    return bits;
}

uint32_t FindLayersThatSomeLightExcludes() {
    uint32_t excluded = 0;
    GetSceneLightList().ForEach([&](const Light& light) {
        if (light.GetCullingMask()) excluded |= ~light.GetCullingMask();
    });
    return excluded;
}

GfxStencilState MakeStencilState(CompareFunction compare, int readMask, int writeMask, StencilOp pass, StencilOp fail,
                                 StencilOp depthFail) {
    return {.stencilEnable = true,
            .readMask = uint8_t(readMask),
            .writeMask = uint8_t(writeMask),
            .stencilFuncFront = compare,
            .stencilPassOpFront = pass,
            .stencilFailOpFront = fail,
            .stencilZFailOpFront = depthFail,
            .stencilFuncBack = compare,
            .stencilPassOpBack = pass,
            .stencilFailOpBack = fail,
            .stencilZFailOpBack = depthFail};
}
