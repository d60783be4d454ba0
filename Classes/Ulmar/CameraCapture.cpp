/*
 * Offers the system's cameras to the engine and runs a chosen one for a camera texture. Create
 * checks the device and the permission, then the controller picks a preset and a frame rate for
 * its session. Each frame the session delivers goes through the video sampling, and the resulting
 * native name goes to the texture. The last frame stays in the sampling, where ReadToMemory copies
 * it from.
 */
#include "Classes/Ulmar/CameraCapture.h"
#include "Classes/ShellAssert.h"
#include "Runtime/Core/ThreadID.h"
#include "Runtime/Screen/ScreenManager.h"
#include "Runtime/Screen/Shell.h"
#include "Runtime/Textures/Video/WebCamTexture.h"
#include <algorithm>
#include <cassert>
#include <cmath>
#include <cstring>

using Media::Authorization;

Media::CapturePreset CameraCaptureController::PickPresetFromWidth(const Media::CaptureDevice& device, int width) {
    constexpr Media::CapturePreset kPresets[] = {{352, 288}, {640, 480}, {1280, 720}, {1920, 1080}};
    constexpr int kNoWidth = -10000;
    // The high quality preset remains if the device supports none of the listed ones. The starting
    // width lies so far off that, for a width of zero or more, the first supported preset beats
    // it.
    Media::CapturePreset best = device.highQuality;
    int64_t bestWidth = kNoWidth;
    for (const Media::CapturePreset& preset : kPresets)
        if (std::abs(int64_t(width) - preset.width) < std::abs(width - bestWidth) && device.Supports(preset)) {
            best = preset;
            bestWidth = preset.width;
        }
    return best;
}

const Media::FrameRateRange* CameraCaptureController::PickFrameRateRange(const Media::CaptureDevice& device,
                                                                         float framesPerSecond) {
    const auto closest = std::ranges::min_element(device.frameRateRanges, {}, [=](const Media::FrameRateRange& range) {
        // The distance is 0 for a wish inside the range, otherwise the gap to its nearer end: a
        // wish of 60 is 30 away from a range of 2 to 30.
        return std::abs(std::clamp(framesPerSecond, range.minimum, range.maximum) - framesPerSecond);
    });
    return closest == device.frameRateRanges.end() ? nullptr : &*closest;
}

/// A session activates a whole range, and the camera runs at the upper end of it.
static float ChooseFrameRate(const Media::CaptureDevice& device, float wish) {
    const Media::FrameRateRange* range = CameraCaptureController::PickFrameRateRange(device, wish);
    // The result can exceed the wish: 20 frames in a range of 2 to 30 gives 30. Without any range,
    // the wish itself is used.
    return range ? range->maximum : wish;
}

CameraCaptureController::CameraCaptureController(const Media::CaptureDevice& device, int width, float framesPerSecond,
                                                 WebCamTexture& texture)
    : m_IsFrontFacing(device.isFrontFacing),
      m_Texture(texture),
      m_CaptureSession(PickPresetFromWidth(device, width), ChooseFrameRate(device, framesPerSecond),
                       [this](const Media::SampleBuffer& buffer) { DidOutputSampleBuffer(buffer); }) {
    // The session's callback uses the sampling and the texture, so the session is declared last:
    // it is built after them and destroyed before them.
    InitVideoSampling(m_VideoSampling);
}

CameraCaptureController::~CameraCaptureController() {
    // Each sample stores its image, so an image here means that the texture was given a name. The
    // texture must drop that name before the release below frees what it stands for.
    if (m_VideoSampling.cvImageBuffer) m_Texture.SetNativeTexture(0); // the name is free for other textures from now on
    ReleaseVideoSampling(m_VideoSampling);
}

void CameraCaptureController::DidOutputSampleBuffer(const Media::SampleBuffer& buffer) {
    assert(IsMainThread());
    m_Texture.SetNativeTexture(NativeTexture(SampleVideoBuffer(m_VideoSampling, buffer, m_Width, m_Height)));
}

void CameraCaptureController::GetFrameSize(int& width, int& height) {
    width = m_Width;
    height = m_Height;
}

void CameraCaptureController::ReadToMemory(void* bgra, int width, int height) {
    // Before the first frame the size is 0 by 0, so just an empty request fits, and the loop then
    // never touches the missing image.
    const bool fits = width == m_Width && height == m_Height;
    SHELL_ASSERT(fits, "w == controller->_width && h == controller->_height");
    if (!fits) return;
    const size_t rowSize = size_t(width) * Media::PixelBuffer::kBytesPerPixel;
    // Rows are copied in reverse order: with a height of 480, output row 0 gets image row 479. The
    // output is tightly packed, whereas image rows are found through GetRow because they may have
    // padding.
    for (int row = 0; row < height; ++row)
        memcpy(static_cast<uint8_t*>(bgra) + size_t(row) * rowSize,
               m_VideoSampling.cvImageBuffer->GetRow(height - 1 - row), rowSize);
}

int CameraCaptureController::GetRotation() {
    switch (UlmarCurrentOrientation()) {
    case kPortrait: return 90;
    case kPortraitUpsideDown: return 270;
    // The two cameras differ by half a turn in landscape, while the portrait angles are the same
    // for both.
    case kLandscapeLeft: return m_IsFrontFacing ? 180 : 0;
    case kLandscapeRight: return m_IsFrontFacing ? 0 : 180;
    default: return 0;
    }
}

Authorization QueryCaptureAuthorization(CaptureMedia media) {
    if (media == CaptureMedia::Camera) return Media::GetCaptureSystem().camera;
    return media == CaptureMedia::Microphone ? Media::GetCaptureSystem().microphone : Authorization::Denied;
}

namespace {
class ShellCameraCapture final : public ICameraCapture {
    std::vector<Device> EnumerateDevices() override {
        std::vector<Device> devices;
        // The order matters, because Create takes a position in this same list as its device
        // index.
        for (const Media::CaptureDevice& device : Media::GetCaptureSystem().devices)
            devices.push_back({device.name, device.isFrontFacing});
        return devices;
    }
    std::unique_ptr<CameraCapture> Create(int deviceIndex, int width, int, int framesPerSecond,
                                          WebCamTexture& texture) override {
        const std::vector<Media::CaptureDevice>& devices = Media::GetCaptureSystem().devices;
        // A negative index becomes a huge unsigned number, so this one test rejects it as well.
        if (size_t(deviceIndex) >= devices.size()) return nullptr;
        // Only a denial stops the creation; an answer still pending doesn't.
        if (QueryCaptureAuthorization(CaptureMedia::Camera) == Authorization::Denied) return nullptr;
        return std::make_unique<CameraCaptureController>(devices[size_t(deviceIndex)], width, float(framesPerSecond),
                                                         texture);
    }
    bool HasTextureCache() override { return IsTextureCacheOSFlagSet(); }
};
} // namespace

ICameraCapture& GetShellCameraCapture() {
    static ShellCameraCapture s_Capture;
    return s_Capture;
}
