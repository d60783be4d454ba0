#include "Runtime/Textures/Video/BaseVideoTexture.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/Images/Image.h"
#include <algorithm>
#include <bit>

constexpr uint32_t kOpaqueBlack = 255; // alpha is the first byte

static MemberList<BaseVideoTexture>& GetVideoTextures() {
    static MemberList<BaseVideoTexture> s_Textures;
    return s_Textures;
}

BaseVideoTexture::~BaseVideoTexture() { BaseVideoTexture::ReleaseMainThreadResources(); }

void BaseVideoTexture::AwakeAfterLoad(AwakeMode mode) {
    Texture::AwakeAfterLoad(mode);
    if (!m_Node.IsInList()) GetVideoTextures().Add(m_Node);
}

void BaseVideoTexture::ReleaseMainThreadResources() {
    m_Node.Leave();
    BaseVideoTexture::ReleaseVideoMemory();
    if (GetTextureID() != TextureID::None) GetGfxDevice().DeleteTexture(GetTextureID());
    Texture::ReleaseMainThreadResources();
}

static int64_t GetGLSize(int size) { return HasNPOTSupport(false) ? size : int64_t(std::bit_ceil(uint32_t(size))); }

void BaseVideoTexture::InitVideoMemory(int width, int height) {
    if (width == INT32_MAX || height == INT32_MAX) return ReportError("integer overflow in addition");
    const int64_t glWidth = GetGLSize(width), glHeight = GetGLSize(height);
    if (width < 0 || height < 0 || glWidth * glHeight > INT32_MAX / 4)
        return ReportError("integer overflow in multiplication");
    m_Width = width;
    m_Height = height;
    m_GLWidth = int(glWidth);
    m_GLHeight = int(glHeight);
    m_PaddedWidth = std::min(width + 1, m_GLWidth);
    m_PaddedHeight = std::min(height + 1, m_GLHeight);
    if (m_IsReadable) m_Frame.assign(size_t(m_PaddedWidth) * size_t(m_PaddedHeight), kOpaqueBlack);
    CreateGPUTexture();
}

void BaseVideoTexture::ReleaseVideoMemory() { m_Frame = {}; }

void BaseVideoTexture::CreateGPUTexture() {
    if (m_IsReadable) {
        if (m_GLWidth == m_PaddedWidth && m_GLHeight == m_PaddedHeight)
            UploadBuffer(m_Frame.data());
        else
            UploadBuffer(TempVector<uint32_t>(size_t(m_GLWidth) * size_t(m_GLHeight), kOpaqueBlack).data());
        m_HasNewFrame = true;
    }
    GetGfxDevice().SetTextureParams(GetTextureID(), kTexDim2D, kTexFilterBilinear, kTexWrapClamp, 1, false,
                                    GetDeviceColorSpace());
    SetUVScale({float(m_Width) / float(m_GLWidth), float(m_Height) / float(m_GLHeight)});
}

void BaseVideoTexture::UploadBuffer(const uint32_t* pixels) {
    GfxDevice& device = GetGfxDevice();
    device.DeleteTexture(GetTextureID());
    device.UploadTexture2D(GetTextureID(), kTexDim2D, reinterpret_cast<const uint8_t*>(pixels),
                           m_GLWidth * m_GLHeight * 4, m_GLWidth, m_GLHeight, GetBufferTextureFormat(), 1, 1, 0, 0,
                           GetDeviceColorSpace());
}

void BaseVideoTexture::UploadFrame() {
    m_HasNewFrame = !m_Frame.empty() || !m_IsReadable;
    if (m_Frame.empty()) return;
    // The border repeats the edge, so that filtering mixes in no other colour.
    const ImageView frame(m_PaddedWidth, m_PaddedHeight, m_PaddedWidth * 4, GetBufferTextureFormat(), m_Frame.data());
    PadImageEdges(frame, m_Width, m_Height);
    GetGfxDevice().UploadTextureSubData2D(GetTextureID(), frame.pixels, m_PaddedWidth * m_PaddedHeight * 4, 0, 0, 0,
                                          m_PaddedWidth, m_PaddedHeight, GetBufferTextureFormat(),
                                          GetDeviceColorSpace());
}

bool BaseVideoTexture::ExtractImage(const ImageView& destination, int) {
    const uint32_t* pixels = GetImageBuffer();
    if (!pixels) return false;
    destination.BlitImage({m_Width, m_Height, m_PaddedWidth * 4, GetBufferTextureFormat(), pixels});
    return true;
}

void VideoTextures::UpdateAll() {
    GetVideoTextures().ForEach([](BaseVideoTexture& texture) {
        texture.m_HasNewFrame = false;
        if (texture.m_IsPlaying) texture.UpdateFrame();
    });
}
void VideoTextures::PauseAll() {
    GetVideoTextures().ForEach([](BaseVideoTexture& texture) { texture.Pause(); });
}
void VideoTextures::StopAll() {
    GetVideoTextures().ForEach([](BaseVideoTexture& texture) {
        texture.Stop();
        texture.UnloadFromGfxDevice(false);
        texture.UploadToGfxDevice();
    });
}
