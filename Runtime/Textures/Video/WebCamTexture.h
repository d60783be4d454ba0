#pragma once
#include "Runtime/Modules/ICameraCapture.h"
#include "Runtime/Textures/Video/BaseVideoTexture.h"

class BaseWebCamTexture : public BaseVideoTexture {
public:
    // Requests, used when it next starts to play. 0 leaves the choice to the camera.
    int requestedWidth = 0, requestedHeight = 0;
    float requestedFrameRate = 0;
    std::string deviceName; // empty for the first camera
};

/// Shows what a camera of the device sees. The application's shell puts each frame on the graphics device; they are
/// read into memory only on request.
class WebCamTexture : public BaseWebCamTexture {
    ENGINE_CLASS(WebCamTexture, BaseWebCamTexture, 158)
public:
    virtual bool IsCapturing() const { return m_Capture != nullptr; } // also while paused
    void SetNativeTexture(NativeTexture texture);                     // called by the shell for every frame

    uint32_t* GetImageBuffer() override; // null before the first frame
    TextureFormat GetBufferTextureFormat() const override { return BGRA32; }
    void UpdateFrame() override;
    void Play() override;
    void Pause() override;
    void Stop() override; // releases the camera
    int GetVideoRotationAngle() const override { return m_Capture ? m_Capture->GetRotation() : 0; }
    bool IsVideoVerticallyMirrored() const override { return m_Capture && m_Capture->IsFlipped(); }
    bool CanSetReadable(bool readable) const override;

    void ReleaseMainThreadResources() override;

protected:
    ~WebCamTexture() override;

private:
    void StartCapture();

    std::unique_ptr<CameraCapture> m_Capture;
    bool m_HasNativeFrame = false; // a frame has arrived since the last update
    bool m_IsFrameCopied = false;  // m_Frame holds the newest frame
};

/// All cameras. Equal names get a number, so that each is unique.
std::vector<ICameraCapture::Device> GetWebCamDevices();
int FindWebCamDevice(std::string_view name); // an index, or -1 with a report
