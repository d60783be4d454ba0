#pragma once
#include "Runtime/GfxDevice/RenderSurface.h"
#include <string>

/// What a GPU can do with texture sizes that are no powers of two.
enum class NPOTSupport { None, Restricted /* clamped and without mip maps */, Full };

constexpr int kShaderModel2 = 20, kShaderModel3 = 30;

/// What the graphics processor and its driver can do. Filled once, right before the device is made.
struct GraphicsCaps {
    std::string renderer, vendor, version;
    std::string deviceVersion; // what scripts are told
    std::string driverVersion;

    int shaderLevel = kShaderModel2;
    float videoMemoryMB = 128; // for a driver that doesn't tell; enough for a 2048 shadow map
    int maxLights = 8;         // without programs
    int maxAnisoLevel = 1;
    int maxTexUnits = 8, maxTexImageUnits = 1, maxTexCoords = 1;
    int maxTextureSize = 256, maxCubeMapSize = 64, maxRenderTextureSize = 128;
    int maxMRTs = 1;

    bool hasAnisoFilter = false;
    bool hasMipLevelBias = false;
    bool hasMipMaxLevel = false;
    bool supportsFixedFunction = true; // passes without programs can be drawn
    bool hasMultiSample = false;
    bool hasMultiSampleAutoResolve = false;

    bool hasFullBlendFactors = false; // source colours as the destination's factor, and the other way round
    bool hasSeparateAlphaBlend = false;
    bool hasBlendSub = false;
    bool hasBlendMinMax = false;
    bool hasBlendLogicOps = false;

    static constexpr int kTextureFormatCount = 60;
    bool supportsTextureFormat[kTextureFormatCount] = {1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1};
    bool supportsRenderTextureFormat[kRTFormatCount] = {0, 0, 0, 0, 0, 0, 0, 1, 0, 1};
    bool hasImageDecodeOption = false;    // images may be decoded into a compressed format
    bool renderTextureMipMapFlag = false; // render textures may have mip maps
    bool hasTexture3D = false;
    NPOTSupport npotSupport = NPOTSupport::None, npotRenderTextureSupport = NPOTSupport::None;
    bool compressedNPOTRestricted = false;
    bool hasSRGBReadWrite = false;
    bool hasRGBMLightmaps = false; // fixed-function passes decode lightmaps that hold a multiplier in alpha

    bool hasRenderToTexture = false;
    bool hasRenderToCubemap = false;
    bool hasRenderToVolume = false;
    bool hasPackedDepthStencil = false;
    bool depthTextureHasStencil = false;
    bool hasNativeDepthTexture = false;
    bool hasRenderToDepthTexture = false;
    bool hasNativeShadowMap = false; // textures that compare depths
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

    // No device of ours changes the first. OpenGL ES clears the second, and its version 2 the third.
    bool clearsWholeTarget = true; // whatever the viewport is
    bool hasScreenShadowCollection = true;
    bool hasSoftShadows = true;
    bool swizzlesVertexColors = false;
    bool updatesFontTexturesWhole = false;
    bool canBatchTangents = true;
    bool noReadableDepthOfColorTextures = false;
    bool noCubeRenderTextureMips = false, noVolumeRenderTextureMips = false;
};
extern GraphicsCaps gGraphicsCaps;

/// Cameras may use the deferred path. For after the device was made.
void UpdateDeferredLightingCap(GraphicsCaps& caps);
/// What textures may ask for. Mesa's software driver visits every texel of an anisotropic footprint, so a single frame
/// with a horizon in it can take seconds.
int GetAffordableAnisoLevel(const std::string& renderer, int maxLevel);
/// Why the engine can't run on this graphics processor; empty when it can.
std::string CheckGPUSupported(const GraphicsCaps& caps);
