#include "Runtime/GfxDevice/metal/GraphicsCapsMetal.h"
#include "Platform/Metal/Device.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/metal/Textures/PixelFormatsMTL.h"

void InitMetalDeviceCaps(GraphicsCaps& caps, const Mtl::Device& device) {
    PrintToConsole("Initializing Metal device caps\n");
    caps = {};
    caps.renderer = device.GetName();
    caps.vendor = "Apple";
    caps.version = caps.deviceVersion = caps.driverVersion = "Metal";

    caps.shaderLevel = kShaderModel3;
    caps.maxAnisoLevel = GetAffordableAnisoLevel(caps.renderer, 16);
    caps.maxTexUnits = caps.maxTexCoords = caps.maxTexImageUnits = Mtl::kMaxTextures;
    caps.maxTextureSize = caps.maxCubeMapSize = caps.maxRenderTextureSize = 4096;
    caps.maxMRTs = Mtl::kMaxColorAttachments;
    caps.maxAttributes = Mtl::kMaxVertexAttributes;
    caps.maxSamples = 4;

    caps.hasAnisoFilter = caps.hasMipLevelBias = caps.hasMipMaxLevel = caps.hasMultiSample = true;
    caps.hasFullBlendFactors = caps.hasSeparateAlphaBlend = caps.hasBlendSub = caps.hasBlendMinMax = true;
    caps.npotSupport = caps.npotRenderTextureSupport = NPOTSupport::Full;
    caps.hasTexture3D = caps.renderTextureMipMapFlag = caps.hasHalfFloatVertex = true;
    caps.hasSRGBReadWrite = false; // the shell's layers hold plain colours, so linear ones would show too dark
    caps.hasRenderToTexture = caps.hasRenderToCubemap = true;
    caps.hasPackedDepthStencil = caps.depthTextureHasStencil = caps.hasTwoSidedStencil = true;
    caps.hasNativeDepthTexture = caps.hasRenderToDepthTexture = caps.hasNativeShadowMap = true;
    caps.hasScreenShadowCollection = false; // receivers read the shadow map themselves, as with OpenGL ES

    for (int format = 0; format < kTextureFormatCount; ++format)
        caps.supportsTextureFormat[format] =
            TextureFormatToMetalPixelFormat(TextureFormat(format), false).pixelFormat != Mtl::PixelFormat::Invalid;
    for (int format = 0; format < kRTFormatCount; ++format)
        caps.supportsRenderTextureFormat[format] =
            IsDepthRTFormat(RenderTextureFormat(format)) ||
            RenderTextureFormatToMetalPixelFormat(RenderTextureFormat(format), false) != Mtl::PixelFormat::Invalid;
}
