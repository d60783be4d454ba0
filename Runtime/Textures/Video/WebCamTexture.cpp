#include "Runtime/Textures/Video/WebCamTexture.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/Math/FloatToInt.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Transfer/Transfer.h"
#include <algorithm>
#include <limits>

template <class Kind> void WebCamTexture::Transfer(Kind& transfer) { Super::Transfer(transfer); }
IMPLEMENT_TRANSFER(WebCamTexture)

WebCamTexture::~WebCamTexture() { WebCamTexture::ReleaseMainThreadResources(); }

void WebCamTexture::ReleaseMainThreadResources() {
    m_Capture.reset(); // first: it delivers frames to this texture
    Super::ReleaseMainThreadResources();
}

// Playing

void WebCamTexture::StartCapture() {
    m_IsReadable = false;
    const int device = FindWebCamDevice(deviceName);
    if (device < 0) return;
    m_Capture = GetICameraCapture()->Create(device, requestedWidth, requestedHeight,
                                            FloatToInt<int>(requestedFrameRate), *this);
    if (!m_Capture) return Stop();
    // Metal gives a placeholder, whose sampler settings the frames then keep.
    if (GetGfxDevice().GetRenderer() == kGfxRendererMetal) GetGfxDevice().UpdateExternalTexture(GetTextureID(), 0);
}

void WebCamTexture::Play() {
    if (!m_Capture) StartCapture();
    if (m_Capture) m_Capture->Start();
    m_IsPlaying = true;
}

void WebCamTexture::Pause() {
    if (m_Capture) m_Capture->Pause();
    m_IsPlaying = false;
}

void WebCamTexture::Stop() {
    m_Capture.reset();
    ReleaseVideoMemory();
    m_IsPlaying = m_HasNativeFrame = m_IsFrameCopied = false;
}

// Frames

void WebCamTexture::SetNativeTexture(NativeTexture texture) {
    m_HasNativeFrame = true;
    m_IsFrameCopied = false;
    GetGfxDevice().UpdateExternalTexture(GetTextureID(), texture);
}

void WebCamTexture::UpdateFrame() {
    if (!m_Capture || !m_HasNativeFrame) return;
    m_Capture->GetFrameSize(m_Width, m_Height);
    if (m_PaddedWidth == 0 || m_PaddedHeight == 0) {
        m_PaddedWidth = m_GLWidth = m_Width;
        m_PaddedHeight = m_GLHeight = m_Height;
    }
    GfxDevice& device = GetGfxDevice();
    if (device.GetRenderer() != kGfxRendererMetal) {
        // OpenGL keeps sampler settings with each texture, and every frame is a new one.
        constexpr float kOwnMipBias = std::numeric_limits<float>::infinity();
        device.SetTexture(kShaderStageFragment, 0, 0, GetTextureID(), kTexDim2D, kOwnMipBias);
        device.SetTextureParams(GetTextureID(), kTexDim2D, kTexFilterBilinear, kTexWrapClamp, 1, false, 0);
    }
    m_HasNewFrame = true;
    m_HasNativeFrame = false;
}

uint32_t* WebCamTexture::GetImageBuffer() {
    if (m_Capture && !m_IsFrameCopied) {
        m_Capture->GetFrameSize(m_Width, m_Height);
        m_PaddedWidth = m_GLWidth = m_Width;
        m_PaddedHeight = m_GLHeight = m_Height;
        m_Frame.resize(size_t(m_Width) * size_t(m_Height));
        if (!m_Frame.empty()) m_Capture->ReadToMemory(m_Frame.data(), m_Width, m_Height);
        m_IsFrameCopied = !m_Frame.empty();
    }
    return Super::GetImageBuffer();
}

bool WebCamTexture::CanSetReadable(bool readable) const {
    if (IsPlaying()) {
        ReportError("Can't change readable state while already playing.");
        return false;
    }
    if (readable || (GetICameraCapture() && GetICameraCapture()->HasTextureCache())) return true;
    ReportWarning("Can't change readable state because CVOpenGLESTextureCache is not supported.");
    return false;
}

// Cameras

std::vector<ICameraCapture::Device> GetWebCamDevices() {
    std::vector<ICameraCapture::Device> devices;
    if (!GetICameraCapture()) return devices;
    for (ICameraCapture::Device& device : GetICameraCapture()->EnumerateDevices()) {
        auto isTaken = [&](const ICameraCapture::Device& other) { return other.name == device.name; };
        for (int number = 1; std::any_of(devices.begin(), devices.end(), isTaken); ++number)
            device.name += ' ' + std::to_string(number);
        devices.push_back(std::move(device));
    }
    return devices;
}

int FindWebCamDevice(std::string_view name) {
    const std::vector<ICameraCapture::Device> devices = GetWebCamDevices();
    for (size_t i = 0; i < devices.size(); ++i)
        if (name.empty() || devices[i].name == name) return int(i);
    if (name.empty())
        ReportError("No available webcams are found. Either there is no webcam connected, or they are all in use by "
                    "other applications (like Skype).");
    else
        ReportError("Cannot find webcam device %.*s.", int(name.size()), name.data());
    return -1;
}
