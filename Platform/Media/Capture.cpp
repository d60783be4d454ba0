#include "Platform/Media/Capture.h"
#include "Platform/App/Clock.h"
#include <algorithm>
#include <cstring>

namespace Media {
CaptureSystem& GetCaptureSystem() {
    static CaptureSystem s_System;
    return s_System;
}

/// Colour bars in the upper three quarters; below them a white marker that moves with each frame.
static void PaintTestCard(PixelBuffer& image, int frame) {
    constexpr uint32_t kWhite = 0xFFFFFFFF, kBlack = 0xFF000000; // 0xAARRGGBB
    constexpr uint32_t kBars[] = {0xFFFF0000, 0xFFFFFF00, 0xFF00FF00, 0xFF00FFFF, 0xFF0000FF, 0xFFFF00FF};
    constexpr int kMarkerPlaces = 32;
    std::vector<uint32_t> bars(size_t(image.width)), marker(bars.size());
    for (size_t x = 0; x < bars.size(); ++x) {
        bars[x] = kBars[x * std::size(kBars) / bars.size()];
        marker[x] = int(x * kMarkerPlaces / bars.size()) == frame % kMarkerPlaces ? kWhite : kBlack;
    }
    for (int y = 0; y < image.height; ++y)
        memcpy(image.GetRow(y), (y < image.height * 3 / 4 ? bars : marker).data(), bars.size() * sizeof(uint32_t));
}

CaptureSession::CaptureSession(CapturePreset preset, float framesPerSecond,
                               std::function<void(const SampleBuffer&)> onFrame)
    : m_Preset(preset),
      m_FrameDuration(1.0 / std::max(framesPerSecond, 1.f)),
      m_OnFrame(std::move(onFrame)),
      m_Link([this] { Refresh(); }) {
    StopRunning();
}

void CaptureSession::Refresh() {
    const double now = App::GetTime();
    if (now + App::kRefreshInterval / 2 < m_NextFrameTime) return;
    m_NextFrameTime = now + m_FrameDuration;
    auto image = std::make_shared<PixelBuffer>(m_Preset.width, m_Preset.height);
    PaintTestCard(*image, m_FrameCount++);
    m_OnFrame({std::move(image), now});
}
} // namespace Media
