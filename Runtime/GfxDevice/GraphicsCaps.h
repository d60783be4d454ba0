#pragma once
#include "Runtime/GfxDevice/RenderSurface.h"
#include "Runtime/Images/TextureFormat.h"
#include <string>

/// Support for textures whose sizes are no powers of two. Restricted ones are clamped and have no mip maps.
enum class NPOTSupport { None, Restricted, Full };

constexpr int kShaderModel2 = 20, kShaderModel3 = 30;

/// Limits, features and workarounds of the GPU and its driver. Filled once, right before the device is created.
struct GraphicsCaps {
    std::string renderer, vendor, version;
    std::string deviceVersion; // as scripts see it
    std::string driverVersion;

    int shaderLevel = kShaderModel2;
    float videoMemoryMB = 128; // the default suits drivers that don't report it: enough for a shadow map of 2048 texels
    int maxLights = 8;         // in fixed-function passes
    int maxAnisoLevel = 1;
    int maxTexUnits = 8, maxTexImageUnits = 1, maxTexCoords = 1;
    int maxTextureSize = 256, maxCubeMapSize = 64, maxRenderTextureSize = 128;
    int maxMRTs = 1;

    bool hasAnisoFilter = false;
    bool hasMipLevelBias = false;
    bool hasMipMaxLevel = false;
    bool supportsFixedFunction = true; // can draw passes without programs
    bool hasMultiSample = false;
    bool hasMultiSampleAutoResolve = false;

    bool hasFullBlendFactors = false; // a colour may be blended with itself as the factor
    bool hasSeparateAlphaBlend = false;
    bool hasBlendSub = false;
    bool hasBlendMinMax = false;
    bool hasBlendLogicOps = false;

    bool supportsTextureFormat[kTextureFormatCount] = {1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1};
    bool supportsRenderTextureFormat[kRTFormatCount] = {0, 0, 0, 0, 0, 0, 0, 1, 0, 1};
    bool hasImageDecodeOption = false;    // images may be decoded into a compressed format; no device sets it
    bool renderTextureMipMapFlag = false; // render textures may have mip maps
    bool hasTexture3D = false;
    NPOTSupport npotSupport = NPOTSupport::None, npotRenderTextureSupport = NPOTSupport::None;
    bool compressedNPOTRestricted = false;
    bool hasSRGBReadWrite = false;

    bool hasRenderToTexture = false;
    bool hasRenderToCubemap = false;
    bool hasRenderToVolume = false;
    bool hasPackedDepthStencil = false;
    bool depthTextureHasStencil = false;
    bool hasNativeDepthTexture = false;
    bool hasRenderToDepthTexture = false;
    bool hasNativeShadowMap = false; // samplers can compare depths
    bool clearBackBufferAtFrameStart = false;
    bool bindRenderTargetsImmediately = false;
    bool hasTwoSidedStencil = false;
    bool hasHalfFloatVertex = false;
    bool hasDeferredLighting = false; // see UpdateDeferredLightingCap
    bool noShadowCascades = false;

    int maxAttributes = 0;
    int maxVaryings = 0;
    int maxSamples = 0;
    int maxVertexTextureUnits = 0;
    uint32_t maxSamplesQuery = 0;
    uint32_t halfFloatType = 0;

    bool isPvrGpu = false, isMaliGpu = false, isAdrenoGpu = false, isTegraGpu = false, isIntelGpu = false;
    bool hasBinaryShaders = false;
    bool useUniformBuffers = false;
    bool hasDebugMarker = false;
    bool useHighpFragmentPrecision = false;
    bool hasAlphaTestQCOM = false;
    bool hasDebugKHR = false;
    bool skipAlphaTestAtZero = false;
    bool useClientArraysForDynamicData = false;
    bool useClientArraysForCustomIndices = false;
    bool hasDepth24 = false;
    bool hasMapBuffer = false;
    bool hasMapBufferRange = false;
    bool hasDiscardFramebuffer = false;
    bool hasHalfFloatLinearFilter = false;
    bool hasAppleMSAA = false;
    bool hasMultisampledRenderToTexture = false;
    bool disableColorMaskWithBlend = false;
    bool finishBeforeTextureUpdate = false;
    bool hasNVDepthNonlinear = false;
    bool hasDrawBuffersNV = false;

    int maxUniformBlockSize = 0;
    int maxVertexUniformComponents = 0;
    bool mapStreamBuffers = false;
    bool hasTransformFeedbackSkinning = false;
    bool allowUniformBufferSkinning = false;
    bool isMaliEmulator = false;

    bool hasScreenShadowCollection = true; // shadows of directional lights go through a texture of the screen's size
    bool hasSoftShadows = true;

    // No device changes the following flags. They select paths for devices of other kinds, which only tests take.
    bool clearsWholeTarget = true;         // clears ignore the viewport
    bool updatesFontTexturesWhole = false; // new glyphs upload the whole font texture, not their own rectangles
    bool canBatchTangents = true;          // dynamic batching takes passes that read tangents
    bool hasRGBMLightmaps = false;         // fixed-function passes decode lightmaps with a multiplier in alpha
    bool noReadableDepthOfColorTextures = false;
    bool noCubeRenderTextureMips = false, noVolumeRenderTextureMips = false;
};
extern GraphicsCaps gGraphicsCaps;

/// Whether the device takes textures in sizes that aren't powers of two.
inline bool HasNPOTSupport(bool hasMipMap) {
    return gGraphicsCaps.npotSupport >= (hasMipMap ? NPOTSupport::Full : NPOTSupport::Restricted);
}

/// Sets hasDeferredLighting, which lets cameras use the deferred path. Call it once the device exists.
void UpdateDeferredLightingCap(GraphicsCaps& caps);
/// The highest anisotropy that textures should use. Mesa's software driver visits every texel of an anisotropic
/// footprint, so a single frame with a horizon in it can take seconds.
int GetAffordableAnisoLevel(const std::string& renderer, int maxLevel);
/// Says why the engine can't run on this graphics processor, or returns an empty string.
std::string CheckGPUSupported(const GraphicsCaps& caps);
