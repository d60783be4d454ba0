#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Platform/App/System/PhysicalMemory.h"

GraphicsCaps gGraphicsCaps;

void UpdateDeferredLightingCap(GraphicsCaps& caps) {
    constexpr int kLeastMemoryMB = 450;
    const int memoryMB = GetPhysicalMemoryMB();
    const bool hasMemory = memoryMB == 0 || memoryMB >= kLeastMemoryMB; // 0 means unknown
    caps.hasDeferredLighting = caps.shaderLevel >= kShaderModel3 && caps.hasRenderToTexture &&
                               caps.supportsRenderTextureFormat[kRTFormatDepth] && caps.depthTextureHasStencil &&
                               caps.hasTwoSidedStencil && hasMemory;
}

int GetAffordableAnisoLevel(const std::string& renderer, int maxLevel) {
    const bool isSoftwareDriver = renderer.find("llvmpipe") != std::string::npos;
    return isSoftwareDriver ? 1 : maxLevel;
}

std::string CheckGPUSupported(const GraphicsCaps&) { return {}; }
