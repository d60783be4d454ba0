#pragma once
#include <cstdint>

namespace ShadeWork {
/// What a pass is for: its "LIGHTMODE" tag.
enum LightMode : int {
    kLightModeAlways,
    kLightModeVertex,
    kLightModeVertexLM,
    kLightModeVertexLMRGBM,
    kLightModeForwardBase,
    kLightModeForwardAdd,
    kLightModePrePassBase,
    kLightModePrePassFinal,
    kLightModeShadowCaster,
    kLightModeShadowCollector,
    kLightModeCount,
};

/// Quality settings without which a pass is skipped: its "REQUIREOPTIONS" tag.
enum PassOptions : uint32_t { kPassOptionSoftVegetation = 1 };

/// The ways of lighting that a sub-shader may serve.
enum ShaderRenderPath : int {
    kShaderPathVertexLit,
    kShaderPathVertexLitLightmapped,
    kShaderPathForward,
    kShaderPathPrePass,
    kShaderPathCount,
};
} // namespace ShadeWork
