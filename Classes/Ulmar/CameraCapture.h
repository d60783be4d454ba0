#pragma once
#include "Classes/Ulmar/CMVideoSampling.h"
#include "Platform/Media/Capture.h"
#include "Runtime/Modules/ICameraCapture.h"

/// Runs one camera for a camera texture, which gets each frame as a native texture. Main thread only.
class CameraCaptureController final : public CameraCapture {
public:
    CameraCaptureController(const Media::CaptureDevice& device, int width, float framesPerSecond,
                            WebCamTexture& texture);
    ~CameraCaptureController() override;

    void Start() override { m_CaptureSession.StartRunning(); }
    void Pause() override { m_CaptureSession.StopRunning(); }
    void GetFrameSize(int& width, int& height) override;
    void ReadToMemory(void* bgra, int width, int height) override;
    bool IsFlipped() override { return IsSampledVideoFlipped(m_VideoSampling); }
    int GetRotation() override;

    // The supported preset or frame rate closest to the wish; of two that are equally close, the first.
    static Media::CapturePreset PickPresetFromWidth(const Media::CaptureDevice& device, int width);
    static const Media::FrameRateRange* PickFrameRateRange(const Media::CaptureDevice& device, float framesPerSecond);

private:
    void DidOutputSampleBuffer(const Media::SampleBuffer& buffer);

    const bool m_IsFrontFacing;
    WebCamTexture& m_Texture;
    CMVideoSampling m_VideoSampling;
    int m_Width = 0, m_Height = 0; // size of the last frame, in pixels
    Media::CaptureSession m_CaptureSession;
};

ICameraCapture& GetShellCameraCapture(); // the application controller installs it

enum class CaptureMedia : int { Camera = 1, Microphone = 2 };
Media::Authorization QueryCaptureAuthorization(CaptureMedia media);
