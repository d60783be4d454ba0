#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Platform/App/System/PhysicalMemory.h"

GraphicsCaps gGraphicsCaps;

void UpdateDeferredLightingCap(GraphicsCaps& caps) {
    int memory = GetPhysicalMemoryMB();
    caps.hasDeferredLighting = caps.shaderLevel >= kShaderModel3 && caps.hasRenderToTexture &&
                               caps.supportsRenderTextureFormat[kRTFormatDepth] && caps.depthTextureHasStencil &&
                               caps.hasTwoSidedStencil && (memory == 0 || memory >= 450);
}

std::string CheckGPUSupported(const GraphicsCaps&) { return {}; }
