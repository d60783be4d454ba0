#pragma once
#include "Platform/App/MainLoop.h"
#include "Platform/Media/PixelBuffer.h"
#include <string>

// Cameras. This platform has only synthetic ones, which see colour bars and a marker that moves with each frame.

namespace Media {
struct FrameRateRange {
    float minimum, maximum; // frames a second
    bool operator==(const FrameRateRange&) const = default;
};

struct CapturePreset {
    int width, height;
    bool operator==(const CapturePreset&) const = default;
};

struct CaptureDevice {
    std::string name;
    bool isFrontFacing = false;
    CapturePreset highQuality = {}; // it can do every preset up to this size
    std::vector<FrameRateRange> frameRateRanges;

    bool Supports(CapturePreset preset) const {
        return preset.width <= highQuality.width && preset.height <= highQuality.height;
    }
};

enum class Authorization : int { NotDetermined, Granted, Denied };

/// The machine's cameras, and the user's permissions. Tests change them.
struct CaptureSystem {
    std::vector<CaptureDevice> devices = {
        {.name = "Back Camera", .highQuality = {1920, 1080}, .frameRateRanges = {{2, 30}, {2, 60}}},
        {.name = "Front Camera", .isFrontFacing = true, .highQuality = {1280, 720}, .frameRateRanges = {{2, 30}}}};
    Authorization camera = Authorization::Granted, microphone = Authorization::Granted;
};
CaptureSystem& GetCaptureSystem();

/// Delivers frames on the main thread while it runs. Frames that would be late are dropped.
class CaptureSession {
public:
    CaptureSession(CapturePreset preset, float framesPerSecond, std::function<void(const SampleBuffer&)> onFrame);
    void StartRunning() { m_Link.paused = false; }
    void StopRunning() { m_Link.paused = true; }

private:
    void Refresh();

    const CapturePreset m_Preset;
    const double m_FrameDuration; // seconds
    const std::function<void(const SampleBuffer&)> m_OnFrame;
    double m_NextFrameTime = 0;
    int m_FrameCount = 0;
    App::DisplayLink m_Link;
};
} // namespace Media
