/*
 * Plays scripted touches in step with the frames the game has presented, then saves a picture if
 * one was asked for and ends the game. The display link calls Refresh, which compares m_Frame with
 * the application controller's count and handles the new frames one by one. Saving holds the
 * device's ownership throughout, because it reads the last frame's pixels back from the layer.
 */
#include "Classes/Rehearsal.h"
#include "Classes/UlmarAppController.h"
#include "Platform/App/Input/TouchDispatcher.h"
#include "Platform/App/Machine.h"
#include "Platform/App/Window.h"
#include "Runtime/GfxDevice/threaded/DeviceThread.h"
#include "Runtime/Screen/DisplaySurfaceMTL.h"
#include "Runtime/Screen/Shell.h"
#include <cmath>

Rehearsal::Rehearsal(const PlayOptions& options)
    : m_Options(options),
      m_IsPictureDue(!options.picture.empty()),
      m_Link([this] { Refresh(); }) {}

static int CountFrames() { return GetAppController() ? GetAppController()->GetPresentedFrameCount() : 0; }

void Rehearsal::Refresh() {
    const int frames = CountFrames();
    // More than one frame may have been presented since the last refresh. Handling them singly
    // keeps a touch from missing its first or last frame.
    while (m_Frame < frames) {
        ++m_Frame;
        MoveFingers();
        if (m_Frame != m_Options.frames) continue;
        // A failed save leaves m_IsPictureDue true for HasFailed, and the game ends all the same.
        if (m_IsPictureDue) m_IsPictureDue = !SavePictureOfScreen(m_Options.picture);
        App::Machine::Current().End();
    }
}

void Rehearsal::MoveFingers() const {
    constexpr int64_t kFirstFinger = -1000; // below the numbers of the machine's own fingers
    for (size_t i = 0; i < m_Options.touches.size(); ++i) {
        const PlayOptions::Touch& touch = m_Options.touches[i];
        if (m_Frame < touch.firstFrame || m_Frame > touch.lastFrame) continue;
        // For a touch over frames 10 to 20, frame 15 gives 0.5, halfway between its two points.
        const double progress = double(m_Frame - touch.firstFrame) / (touch.lastFrame - touch.firstFrame);
        App::FingerSample sample = {
            kFirstFinger - int64_t(i),
            m_Frame == touch.firstFrame  ? App::TouchPhase::Began
            : m_Frame == touch.lastFrame ? App::TouchPhase::Ended
                                         : App::TouchPhase::Moved,
            {std::lerp(touch.from.x, touch.to.x, progress), std::lerp(touch.from.y, touch.to.y, progress)}};
        App::DispatchFingers(App::GetMainScreen(), {&sample, 1});
    }
}

bool SavePictureOfScreen(const std::string& pngPath) {
    const ScopedDeviceOwnership ownership;
    App::Window* window = App::GetMainWindow();
    Gles::Context* context = GetMainEAGLContext();
    if (!window || (!context && !GetMainDisplaySurfaceMTL())) return false;
    App::Size pixels = App::GetMainScreen().GetPixelSize();
    App::Canvas canvas(int(pixels.width), int(pixels.height), App::GetMainScreen().GetScale());
    // The context is switched for the layer read below and put back afterwards. Under Metal it is
    // null, and the callback reads the Metal layer instead.
    Gles::Context* before = Gles::Context::GetCurrent();
    Gles::Context::SetCurrent(context);
    canvas.DrawViews(*window, [context](const Gles::Layer& layer) {
        return App::Picture::FromPixels(layer.width, layer.height,
                                        context ? context->Read(layer) : GetMainDisplaySurfaceMTL()->layer->Read());
    });
    Gles::Context::SetCurrent(before);
    return canvas.Save(pngPath);
}
