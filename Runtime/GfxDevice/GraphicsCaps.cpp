#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Platform/App/System/PhysicalMemory.h"

GraphicsCaps gGraphicsCaps;

void UpdateDeferredLightingCap(GraphicsCaps& caps) {
    int memory = GetPhysicalMemoryMB();
    caps.hasDeferredLighting = caps.shaderLevel >= kShaderModel3 && caps.hasRenderToTexture &&
                               caps.supportsRenderTextureFormat[kRTFormatDepth] && caps.depthTextureHasStencil &&
                               caps.hasTwoSidedStencil && (memory == 0 || memory >= 450);
}

int GetAffordableAnisoLevel(const std::string& renderer, int maxLevel) {
    const bool isSoftwareDriver = renderer.find("llvmpipe") != std::string::npos;
    return isSoftwareDriver ? 1 : maxLevel;
}

std::string CheckGPUSupported(const GraphicsCaps&) { return {}; }
