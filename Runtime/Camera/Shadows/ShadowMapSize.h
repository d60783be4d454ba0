#pragma once
#include "Runtime/GfxDevice/RenderSurface.h"
#include <optional>

struct ActiveLight;
struct CameraShadowSetup;

struct ShadowMapFormat {
    int width = 0, height = 0;
    RenderTextureFormat format = kRTFormatDepth;
    TextureDimension dimension = kTexDim2D;
    static constexpr DepthBufferFormat kDepthFormat = kDepthFormat16;
};

/// As large as the light's part of the screen and its shadow resolution ask for, then halved until it fits into a share
/// of the video memory that is left. None when nothing useful fits, or the device has no such texture.
std::optional<ShadowMapFormat> ChooseShadowMapFormat(const CameraShadowSetup& setup, const ActiveLight& light,
                                                     int cascadeCount);
