#include "Runtime/Textures/RenderBufferManager.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/Modules/ICameras.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Objects/InstanceIDMap.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Settings/PlayerSettings.h"
#include "Runtime/Textures/PowerOfTwo.h"
#include "Runtime/Textures/RenderTexture.h"
#include <algorithm>
#include <cassert>
#include <cmath>
#include <memory>

static std::unique_ptr<RenderBufferManager> s_Manager;
RenderBufferManager& GetRenderBufferManager() {
    assert(s_Manager);
    return *s_Manager;
}
void CreateRenderBufferManager() { s_Manager = std::make_unique<RenderBufferManager>(); }
void DestroyRenderBufferManager() { s_Manager.reset(); }

struct RenderBufferManager::Request {
    int width, height;
    DepthBufferFormat depthFormat;
    RenderTextureFormat colorFormat;
    TextureDimension dimension;
    bool isSRGB;
    bool hasDepthOption;
    int antiAliasing;

    bool IsMetBy(const RenderTexture& texture) const {
        return texture.GetDepthFormat() == depthFormat && texture.GetColorFormat() == colorFormat &&
               texture.GetDimension() == dimension && texture.IsSRGB() == isSRGB &&
               texture.GetAntiAliasing() == antiAliasing && texture.hasDepthOption == hasDepthOption &&
               texture.GetDataWidth() == width && texture.GetDataHeight() == height;
    }
};

static RenderTexture* FindTexture(InstanceID id) { return DynamicCast<RenderTexture>(InstanceIDMap::Find(id)); }

/// Sets both sides to the current camera's, divided by 2 for -2 and so on. Returns false without a camera.
static bool ResolveSize(int& width, int& height) {
    ICameras* cameras = GetICameras();
    const InstanceID camera = cameras ? cameras->GetCurrentCamera() : 0;
    if (!camera || !cameras->Has(camera)) return false;
    const Rectf pixels = cameras->GetPixelRect(camera);
    auto resolve = [](int asked, float start, float end) { // rounded edge by edge, as the camera's viewport is
        const int size = int(std::lround(end) - std::lround(start));
        return std::max(size / (asked < 0 ? -asked : 1), 1);
    };
    width = resolve(width, pixels.x, pixels.GetXMax());
    height = resolve(height, pixels.y, pixels.GetYMax());
    return true;
}

RenderTexture* RenderBufferManager::GetTempBuffer(int width, int height, DepthBufferFormat depthFormat,
                                                  RenderTextureFormat colorFormat, uint32_t creationFlags,
                                                  ReadWrite readWrite, int antiAliasing) {
    GfxDevice& device = GetGfxDevice();
    if (colorFormat == kRTFormatDefault) colorFormat = device.GetDefaultRenderTextureFormat();
    if (colorFormat == kRTFormatDefaultHDR) colorFormat = device.GetDefaultHDRRenderTextureFormat();
    const bool isCube = creationFlags & kCubeMap;
    if ((width <= 0 || height <= 0) && (isCube || !ResolveSize(width, height))) return nullptr;
    if (isCube && (width != height || !IsPowerOfTwo(width))) return nullptr;
    if (antiAliasing < 1 || antiAliasing > 8 || !IsPowerOfTwo(antiAliasing)) return nullptr;

    const bool isSRGB = readWrite != kLinearColors && GetActiveColorSpace() == kLinearColorSpace &&
                        colorFormat != device.GetDefaultHDRRenderTextureFormat();
    const Request request = {
        .width = width,
        .height = height,
        .depthFormat = depthFormat,
        .colorFormat = colorFormat,
        .dimension = isCube ? kTexDimCube : kTexDim2D,
        .isSRGB = isSRGB,
        .hasDepthOption = bool(creationFlags & kDepthOption),
        .antiAliasing = antiAliasing,
    };
    RenderTexture* texture = TakeFreeBuffer(request);
    if (texture) {
        texture->ResetSettings();
        texture->keepsContents = !(creationFlags & kContentsNotKept);
        if (!texture->keepsContents) texture->DiscardContents();
    } else
        texture = CreateBuffer(request);
    m_InUse.push_back(texture->GetInstanceID());
    return texture;
}

RenderTexture* RenderBufferManager::TakeFreeBuffer(const Request& request) {
    for (auto buffer = m_Free.begin(); buffer != m_Free.end(); ++buffer) {
        RenderTexture* texture = FindTexture(buffer->texture);
        if (!texture || !request.IsMetBy(*texture)) continue;
        m_Free.erase(buffer);
        return texture;
    }
    return nullptr;
}

RenderTexture* RenderBufferManager::CreateBuffer(const Request& request) {
    auto* texture = CreateObjectAsleep<RenderTexture>();
    texture->SetHideFlags(kDontSave);
    texture->SetName(("TempBuffer " + std::to_string(++m_CreatedCount)).c_str());
    texture->SetWidth(request.width);
    texture->SetHeight(request.height);
    texture->SetColorFormat(request.colorFormat);
    texture->SetDepthFormat(request.depthFormat);
    texture->SetDimension(request.dimension);
    texture->SetSRGBReadWrite(request.isSRGB);
    texture->SetAntiAliasing(request.antiAliasing);
    texture->hasDepthOption = request.hasDepthOption;
    texture->AwakeAfterLoad(kAwakeCreated);
    return texture;
}

void RenderBufferManager::ReleaseTempBuffer(RenderTexture* texture) {
    if (!texture) return;
    const InstanceID id = texture->GetInstanceID();
    if (!std::erase(m_InUse, id))
        return ReportErrorAbout(id, "Attempting to release RenderTexture that were not gotten as a temp buffer");
    m_Free.push_back({m_Frame, id});
}

void RenderBufferManager::GarbageCollect(int maxAge) {
    ++m_Frame;
    std::erase_if(m_Free, [&](const FreeBuffer& buffer) {
        const int age = m_Frame - buffer.releaseFrame;
        if (age >= 0 && age <= maxAge) return false;
        DeleteSingleObject(FindTexture(buffer.texture));
        return true;
    });
}

void RenderBufferManager::Cleanup() {
    for (InstanceID id : m_InUse) DeleteSingleObject(FindTexture(id));
    for (const FreeBuffer& buffer : m_Free) DeleteSingleObject(FindTexture(buffer.texture));
    m_InUse.clear();
    m_Free.clear();
}
