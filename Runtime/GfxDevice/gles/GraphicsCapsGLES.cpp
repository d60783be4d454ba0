#include "Runtime/GfxDevice/gles/GraphicsCapsGLES.h"
#include "Platform/App/System/PhysicalMemory.h"
#include "Runtime/Core/Log/Console.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/FixedFunction/FixedFunctionInputs.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/gles/GLExtensions.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include "Runtime/GfxDevice/gles/Programs/FixedFunctionText.h"
#include "Runtime/GfxDevice/gles/Programs/ProgramBinaryCache.h"
#include "Runtime/GfxDevice/gles/State/VertexAttributesGLES.h"
#include "Runtime/GfxDevice/gles/Targets/RenderTextureProbe.h"
#include "Runtime/Images/TextureFormat.h"
#include "Runtime/System/DeviceModel.h"
#include "Runtime/System/SystemQueries.h"
#include <algorithm>
#include <bit>

static constexpr auto Has = IsGLExtensionSupported;

static int GetInteger(GLenum name, int preset) {
    GLint value = preset;
    gl.GetIntegerv(name, &value);
    return value;
}

static std::string GetText(GLenum name) {
    const GLubyte* text = gl.GetString(name);
    return text ? reinterpret_cast<const char*>(text) : "<unknown>";
}

/// "OpenGL ES 3.0 driver 12.3" gives "driver 12.3".
std::string GetDriverVersionGLES(const std::string& version) {
    std::string_view rest = version;
    auto takeWord = [&] {
        const std::string_view word = rest.substr(0, rest.find(' '));
        rest.remove_prefix(std::min(word.size() + 1, rest.size()));
        return word;
    };
    const std::string_view library = takeWord(), edition = takeWord(), number = takeWord();
    const bool startsWithDigit = !number.empty() && number[0] >= '0' && number[0] <= '9';
    const bool isKnown = library.starts_with("OpenGL") && edition == "ES" && startsWithDigit && !rest.empty();
    return isKnown ? std::string(rest) : "n/a";
}

static void IdentifyGpu(GraphicsCaps& caps) {
    caps.renderer = GetText(GL_RENDERER);
    caps.vendor = GetText(GL_VENDOR);
    caps.version = caps.deviceVersion = GetText(GL_VERSION);
    caps.driverVersion = GetDriverVersionGLES(caps.version);
    caps.videoMemoryMB = float(std::bit_ceil(unsigned(GetPhysicalMemoryMB()))) / 4; // a guess: OpenGL ES doesn't tell

    auto isFrom = [&](const char* name) { return caps.renderer.find(name) != std::string::npos; };
    caps.isPvrGpu = true; // the code paths for PowerVR suit all other GPUs too
    caps.isMaliGpu = isFrom("Mali");
    caps.isAdrenoGpu = isFrom("Adreno");
    caps.isTegraGpu = isFrom("Tegra");
    caps.isIntelGpu = isFrom("Intel");
}

static void PrintGpu(const GraphicsCaps& caps) {
    PrintToConsole("Renderer: %s\n", caps.renderer.c_str());
    PrintToConsole("Vendor:   %s\n", caps.vendor.c_str());
    PrintToConsole("Version:  %s\n", caps.version.c_str());
    const GLubyte* extensions = gl.GetString(GL_EXTENSIONS);
    if (extensions)
        PrintLongText(reinterpret_cast<const char*>(extensions));
    else
        PrintToConsole("glGetString(GL_EXTENSIONS) - failure");
}

static void InitGLESCapsCommon(GraphicsCaps& caps) {
    IdentifyGpu(caps);
    caps.maxAttributes = GetInteger(GL_MAX_VERTEX_ATTRIBS, caps.maxAttributes);
    caps.maxVaryings = GetInteger(GL_MAX_VARYING_VECTORS, caps.maxVaryings);
    caps.maxVertexTextureUnits = GetInteger(GL_MAX_VERTEX_TEXTURE_IMAGE_UNITS, caps.maxVertexTextureUnits);
    if (!caps.maxSamplesQuery) caps.maxSamplesQuery = GL_MAX_SAMPLES;
    if (caps.hasMultiSample) caps.maxSamples = GetInteger(caps.maxSamplesQuery, caps.maxSamples);
    caps.clearBackBufferAtFrameStart = true;

    caps.hasDebugMarker = gl.PushGroupMarkerEXT && gl.PopGroupMarkerEXT;
    caps.hasAlphaTestQCOM = gl.AlphaFuncQCOM;
    caps.hasDebugKHR = gl.DebugMessageControlKHR && gl.DebugMessageCallbackKHR;
    PrintGpu(caps);
}

/// Capabilities that OpenGL ES 2 and 3 query in the same way.
static void InitLimitsAndFormats(GraphicsCaps& caps) {
    caps.shaderLevel = 30;
    caps.maxLights = kMaxProgramLights;
    caps.hasAnisoFilter = Has("GL_EXT_texture_filter_anisotropic");
    if (caps.hasAnisoFilter)
        caps.maxAnisoLevel = GetAffordableAnisoLevel(caps.renderer, GetInteger(GL_MAX_TEXTURE_MAX_ANISOTROPY_EXT, 1));
    caps.maxTexUnits =
        std::clamp(GetInteger(GL_MAX_COMBINED_TEXTURE_IMAGE_UNITS, kMaxTextureUnits), 1, kMaxTextureUnits);
    caps.maxTexImageUnits = caps.maxTexCoords = caps.maxTexUnits;
    caps.maxTextureSize = GetInteger(GL_MAX_TEXTURE_SIZE, caps.maxTextureSize);
    caps.maxCubeMapSize = GetInteger(GL_MAX_CUBE_MAP_TEXTURE_SIZE, caps.maxCubeMapSize);
    caps.maxRenderTextureSize = GetInteger(GL_MAX_RENDERBUFFER_SIZE, caps.maxRenderTextureSize);

    caps.hasFullBlendFactors = caps.hasSeparateAlphaBlend = caps.hasBlendSub = true;
    caps.hasRenderToTexture = caps.hasRenderToCubemap = true;
    caps.hasScreenShadowCollection = false;

    auto& supports = caps.supportsTextureFormat;
    supports[ARGB4444] = false;
    supports[BGRA32] = Has("GL_APPLE_texture_format_BGRA8888") || Has("GL_EXT_texture_format_BGRA8888") ||
                       Has("GL_IMG_texture_format_BGRA8888");
    bool hasS3TC = Has("GL_EXT_texture_compression_s3tc");
    supports[DXT1] = hasS3TC || Has("GL_EXT_texture_compression_dxt1");
    supports[DXT3] = hasS3TC || Has("GL_CHROMIUM_texture_compression_dxt3") || Has("GL_ANGLE_texture_compression_dxt3");
    supports[DXT5] = hasS3TC || Has("GL_CHROMIUM_texture_compression_dxt5") || Has("GL_ANGLE_texture_compression_dxt5");
    supports[PVRTC_RGB2] = supports[PVRTC_RGBA2] = supports[PVRTC_RGB4] = supports[PVRTC_RGBA4] =
        Has("GL_IMG_texture_compression_pvrtc");
    supports[ATC_RGB4] = supports[ATC_RGBA8] =
        Has("GL_AMD_compressed_ATC_texture") || Has("GL_ATI_texture_compression_atitc");
}

static void DetectMultisampling(GraphicsCaps& caps) {
    caps.hasAppleMSAA = gl.ResolveMultisampleFramebufferAPPLE && gl.RenderbufferStorageMultisample;
    if (caps.hasAppleMSAA) caps.maxSamplesQuery = GL_MAX_SAMPLES_APPLE;
    caps.hasMultisampledRenderToTexture = gl.FramebufferTexture2DMultisampleEXT && gl.RenderbufferStorageMultisample;
    if (caps.hasMultisampledRenderToTexture)
        caps.maxSamplesQuery = Has("GL_IMG_multisampled_render_to_texture") ? GL_MAX_SAMPLES_IMG : GL_MAX_SAMPLES_EXT;
    caps.hasMultiSampleAutoResolve = caps.hasMultisampledRenderToTexture;
    caps.hasMultiSample = caps.hasAppleMSAA || caps.hasMultisampledRenderToTexture;
}

static void InitGLES20CapsPrelude(GraphicsCaps& caps) {
    LoadGLES20EntryPoints();
    DetectMultisampling(caps);
    InitGLESCapsCommon(caps);
    caps.halfFloatType = GL_HALF_FLOAT_OES;
    caps.hasBinaryShaders = InitProgramBinaryCache(caps.renderer);
    caps.useUniformBuffers = false;
    caps.useHighpFragmentPrecision = caps.isTegraGpu || caps.isAdrenoGpu;
}

static void DetectDepthFormatsGLES20(GraphicsCaps& caps) {
    caps.hasPackedDepthStencil = caps.hasTwoSidedStencil = Has("GL_OES_packed_depth_stencil");
    caps.depthTextureHasStencil =
        caps.hasPackedDepthStencil && (!caps.isAdrenoGpu || Has("GL_OES_depth_texture_cube_map"));
    caps.hasNativeDepthTexture = Has("GL_OES_depth_texture") || Has("GL_GOOGLE_depth_texture");
    caps.hasRenderToDepthTexture = caps.depthTextureHasStencil && caps.hasNativeDepthTexture;
    caps.hasDepth24 = Has("GL_OES_depth24");
    caps.hasNativeShadowMap = Has("GL_EXT_shadow_samplers");
    caps.hasNVDepthNonlinear = Has("GL_NV_depth_nonlinear");
}

static void DetectExtensionsGLES20(GraphicsCaps& caps) {
    caps.hasHalfFloatVertex = Has("GL_OES_vertex_half_float");
    caps.hasHalfFloatLinearFilter = Has("GL_OES_texture_half_float_linear");
    caps.hasSRGBReadWrite = Has("GL_EXT_sRGB") && Has("GL_NV_sRGB_formats");
    caps.noShadowCascades = true;
    caps.hasSoftShadows = false;
    caps.hasMapBuffer = gl.MapBufferOES && gl.UnmapBuffer;
    caps.hasMapBufferRange = gl.MapBufferRange && gl.UnmapBuffer;
    caps.hasDiscardFramebuffer = gl.DiscardFramebufferEXT;
    caps.hasDrawBuffersNV = gl.DrawBuffersNV && Has("GL_NV_fbo_color_attachments");
    if (caps.hasDrawBuffersNV) caps.maxMRTs = std::clamp(GetInteger(GL_MAX_DRAW_BUFFERS_NV, 1), 1, kMaxRenderTargets);
}

/// Chooses the ways of drawing that the GPU and its driver handle correctly and fast.
static void AdaptToGpuGLES20(GraphicsCaps& caps) {
    // On these systems, the tablet's driver can't blend into multisampled targets under a partial colour mask.
    caps.disableColorMaskWithBlend = GetDeviceGeneration() == kTablet2 && IsSystemVersionInRange("4.3", "5.0");
    caps.skipAlphaTestAtZero = caps.isPvrGpu || caps.isAdrenoGpu;
    caps.useClientArraysForDynamicData = caps.useClientArraysForCustomIndices = caps.isPvrGpu;
    caps.finishBeforeTextureUpdate = caps.isAdrenoGpu && caps.version.find("OpenGL ES 2") != std::string::npos;
}

void InitGLES20Caps(GraphicsCaps& caps) {
    InitGLES20CapsPrelude(caps);
    InitLimitsAndFormats(caps);
    caps.hasMipLevelBias = Has("GL_EXT_texture_lod_bias");
    caps.hasMipMaxLevel = Has("GL_APPLE_texture_max_level");
    caps.hasBlendMinMax = Has("GL_EXT_blend_minmax");
    caps.renderTextureMipMapFlag = true;
    caps.npotSupport = Has("GL_OES_texture_npot") || Has("GL_ARB_texture_non_power_of_two") ? NPOTSupport::Full
                                                                                            : NPOTSupport::Restricted;
    caps.npotRenderTextureSupport = caps.npotSupport;

    auto& supports = caps.supportsTextureFormat;
    supports[ARGB32] = supports[BGR24] = supports[LuminanceAlpha16] = false;
    supports[ETC_RGB4] = Has("GL_OES_compressed_ETC1_RGB8_texture");

    DetectDepthFormatsGLES20(caps);
    DetectExtensionsGLES20(caps);
    AdaptToGpuGLES20(caps);
    ProbeRenderTextureFormats(caps);
}

static void InitGLES30CapsPrelude(GraphicsCaps& caps) {
    LoadGLES30EntryPoints();
    caps.hasMultiSample = true;
    InitGLESCapsCommon(caps);
    caps.maxAttributes = std::min(caps.maxAttributes, kVertexAttributeCount);
    caps.halfFloatType = GL_HALF_FLOAT;
    caps.hasBinaryShaders = InitProgramBinaryCache(caps.renderer);
    caps.useUniformBuffers = caps.useHighpFragmentPrecision = true;
}

static void DetectRenderTextureFormatsGLES30(GraphicsCaps& caps) {
    auto& supportsTarget = caps.supportsRenderTextureFormat;
    std::fill(std::begin(supportsTarget), std::end(supportsTarget), false);
    for (int format : {kRTFormatRGBA8, kRTFormatDepth, kRTFormatShadowMap, kRTFormatRGB565, kRTFormatRGBA4444,
                       kRTFormatRGBA5551, kRTFormatDefault, kRTFormatRGB10A2, kRTFormatDefaultHDR, kRTFormatR8,
                       kRTFormatRGBAInt, kRTFormatRGInt, kRTFormatRInt})
        supportsTarget[format] = true;
    bool hasFloat = Has("GL_EXT_color_buffer_float");
    bool hasHalf = hasFloat || Has("GL_EXT_color_buffer_half_float");
    for (int format : {kRTFormatRGBAFloat, kRTFormatRGFloat, kRTFormatRFloat}) supportsTarget[format] = hasFloat;
    for (int format : {kRTFormatRGBAHalf, kRTFormatRGHalf, kRTFormatRHalf}) supportsTarget[format] = hasHalf;
}

void InitGLES30Caps(GraphicsCaps& caps) {
    InitGLES30CapsPrelude(caps);
    InitLimitsAndFormats(caps);
    caps.maxMRTs = std::min(GetInteger(GL_MAX_COLOR_ATTACHMENTS, 0), kMaxRenderTargets);
    caps.hasMipLevelBias = caps.hasMipMaxLevel = caps.hasBlendMinMax = true;
    caps.renderTextureMipMapFlag = false;
    caps.hasTexture3D = true;
    caps.npotSupport = caps.npotRenderTextureSupport = NPOTSupport::Full;

    auto& supports = caps.supportsTextureFormat;
    supports[ETC_RGB4] = true;
    for (int format = EAC_R; format <= ETC2_RGBA8; ++format) supports[format] = true;
    for (int format = ASTC_RGB_4x4; format <= ASTC_RGBA_12x12; ++format)
        supports[format] = Has("GL_KHR_texture_compression_astc_ldr");

    DetectRenderTextureFormatsGLES30(caps);
    caps.hasTwoSidedStencil = caps.hasHalfFloatVertex = caps.hasNativeShadowMap = caps.hasPackedDepthStencil = true;
    caps.depthTextureHasStencil = caps.hasNativeDepthTexture = caps.hasRenderToDepthTexture = true;

    caps.isMaliEmulator = caps.renderer.find("Mali OpenGL ES Emulator") != std::string::npos;
    caps.mapStreamBuffers = caps.allowUniformBufferSkinning = !caps.isAdrenoGpu;
    caps.hasTransformFeedbackSkinning = true;
    caps.maxUniformBlockSize = GetInteger(GL_MAX_UNIFORM_BLOCK_SIZE, caps.maxUniformBlockSize);
    caps.maxVertexUniformComponents = GetInteger(GL_MAX_VERTEX_UNIFORM_COMPONENTS, caps.maxVertexUniformComponents);
}
