/*
 * Picks the graphics library, keeps the rendering resolution in step with the screen, and runs the
 * frames. SelectRenderingAPI comes first, and GfxInited opens the way for
 * RecreateMainDisplaySurface, which does nothing before it. From then on the display link leads to
 * Repaint, which brings the surface up to date before RenderFrame runs the engine. Present shows
 * and counts the result, unless m_NoPresent or a resigned application holds it back.
 */
#include "Classes/ShellAssert.h"
#include "Classes/UI/UlmarView.h"
#include "Classes/Ulmar/MetalHelper.h"
#include "Classes/UlmarAppController.h"
#include "Platform/App/Device.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/DeviceCreation.h"
#include "Runtime/GfxDevice/FramePresent.h"
#include "Runtime/GfxDevice/threaded/DeviceThread.h"
#include "Runtime/Player/EngineInterface.h"
#include "Runtime/System/DeviceModel.h"
#include <algorithm>
#include <cmath>
#include <optional>

// How the application controller draws: with which library, when, and what happens around each frame.

void UlmarAppController::SelectRenderingAPI() {
    SHELL_ASSERT(m_RenderingAPI == 0, "[UlmarAppController selectRenderingApi] called twice");
    struct Candidate {
        int api;
        const char* sinceVersion;
    };
    // The first candidate that passes all tests wins, so the order is the preference. On interface
    // version 7.1 Metal is skipped, OpenGL ES 3 is tried, and OpenGL ES 2 gets its turn if no
    // context for 3 can be created. A highestRenderingAPI of 0 sets no limit.
    for (Candidate candidate :
         {Candidate{kRenderingAPIMetal, "8.0"}, {kRenderingAPIOpenGLES3, "7.0"}, {kRenderingAPIOpenGLES2, "0"}}) {
        if (highestRenderingAPI && candidate.api > highestRenderingAPI) continue;
        if (!App::IsVersionAtLeast(App::GetDevice().interfaceVersion, candidate.sinceVersion)) continue;
        // The engine is asked first, so that nothing is created for a library the game doesn't
        // allow.
        if (!EngineIsRenderingAPIAllowed(candidate.api) || !CreateRenderingAPI(candidate.api)) continue;
        m_RenderingAPI = candidate.api;
        if (highestRenderingAPI == kRenderingAPIMetal && m_RenderingAPI != kRenderingAPIMetal)
            ReportWarning(
                "Metal was asked for, but the game or the machine doesn't allow it: OpenGL ES draws instead.");
        return;
    }
}

// Under OpenGL ES the new context stays in m_Context, and a failed attempt leaves it null for the
// next candidate to fill. Metal doesn't touch it, which is why others test m_Context before they
// use it.
bool UlmarAppController::CreateRenderingAPI(int api) {
    if (api == kRenderingAPIMetal) return CreateRenderingMTL();
    m_Context = Gles::Context::Create(api);
    return m_Context != nullptr;
}

// The result stays in m_DefaultWidth and m_DefaultHeight, by which FollowScreenSize later
// recognizes a game that still uses the default.
void UlmarAppController::RequestDefaultResolution() {
    const App::Size size = GetMainDisplaySize();
    ShellDefaultRenderingResolution(size.width, size.height, EngineGetTargetResolution(), GetDeviceGeneration(),
                                    m_DefaultWidth, m_DefaultHeight);
    EngineRequestResolution(m_DefaultWidth, m_DefaultHeight);
}

// The longer side over the shorter, so a rotation doesn't change it: 1200x800 and 800x1200 both
// give 1.5.
static double GetShape(App::Size size) { return std::max(size.width, size.height) / std::min(size.width, size.height); }

// Adapts the game's resolution when the view's size changes. A game that uses the default or the
// full screen gets the new default. One with its own resolution in the screen's shape keeps its
// shorter side: with 800x600 on a 1024x768 screen that becomes 1200x800, the longer side turns
// into 600 * 1.5 = 900. The caller must come here before it tells the engine the new size.
void UlmarAppController::FollowScreenSize(App::Size before, App::Size now) {
    int width, height, screenWidth, screenHeight;
    EngineGetRequestedResolution(width, height);
    EngineGetScreenSize(screenWidth, screenHeight); // still as before
    // Sorted pairs make 640x1136 equal to 1136x640, so the orientation doesn't matter.
    const auto sides = std::minmax(width, height);
    if (sides == std::minmax(m_DefaultWidth, m_DefaultHeight) || sides == std::minmax(screenWidth, screenHeight))
        return RequestDefaultResolution();

    constexpr double kRounding = 0.02; // resolutions are whole pixels
    const double stretch = GetShape({double(width), double(height)}) / GetShape(before);
    if (std::abs(stretch - 1) > kRounding) return; // the game wants another shape than the screen's
    int& longSide = width > height ? width : height;
    longSide = int(std::lround(std::min(width, height) * GetShape(now)));
    EngineRequestResolution(width, height);
}

void UlmarAppController::InitMainScreenRendering(int& width, int& height) {
    RequestDefaultResolution();
    width = m_DefaultWidth;
    height = m_DefaultHeight;
    m_Displays->GetMainDisplay().InitRendering();
    if (m_Context) Gles::Context::SetCurrent(m_Context.get());
}

void UlmarAppController::GfxInited() {
    const ScopedDeviceOwnership ownership;
    if (const DisplaySurfaceRoutines* routines = GetDisplaySurfaceRoutines(m_RenderingAPI)) routines->initRendering();
    // Must be set before RecreateGLESSurface below, which would otherwise end in
    // RecreateMainDisplaySurface without making anything.
    m_RenderingInited = true;
    // Comes before the test of renderDelegate, so that a plug-in attached here still hears of the
    // display.
    ShouldAttachRenderDelegate();
    UlmarDisplaySurfaceBase* surface = GetMainDisplaySurface();
    if (renderDelegate) renderDelegate->MainDisplayInited(surface);
    m_UlmarView->RecreateGLESSurface();
    if (surface) surface->allowScreenshot = true;
}

void UlmarAppController::RecreateMainDisplaySurface(RenderingSurfaceParams params) {
    if (!m_RenderingInited) return;
    const ScopedDeviceOwnership ownership;
    if (renderDelegate) renderDelegate->OnBeforeMainDisplaySurfaceRecreate(params);
    m_Displays->GetMainDisplay().RecreateSurface(params);
    if (UlmarDisplaySurfaceBase* surface = GetMainDisplaySurface())
        EngineSetBackBufferSurfaces(surface->renderColorBuffer, surface->renderDepthBuffer);
    if (renderDelegate) renderDelegate->OnAfterMainDisplaySurfaceRecreate();
    // Runs a frame into the new surface at once. It goes through RenderFrame and not Repaint, so
    // it doesn't come back to the surface check.
    if (m_EngineReady) RenderFrameWithoutPresenting();
}

void UlmarAppController::CreateDisplayLink() {
    m_DisplayLink = std::make_unique<App::DisplayLink>([this] { RepaintDisplayLink(); });
    CallbackFramerateChange(EngineGetTargetFrameRate());
}

void UlmarAppController::CallbackFramerateChange(int framesPerSecond) {
    // Counts refreshes per frame, based on 60 a second: 30 gives 2, and 24 gives 2 as well, since
    // the division drops the rest. Above 60 the quotient is 0, which max lifts to 1.
    m_DisplayLink->frameInterval = framesPerSecond > 0 ? std::max(60 / framesPerSecond, 1) : 1;
}

/// A frame that takes long makes the link skip refreshes, so that frames never pile up.
void UlmarAppController::RepaintDisplayLink() {
    m_DisplayLink->paused = true;
    App::RunOnMainThread([this] {
        if (!m_DidResignActive) Repaint();
        // Stands outside the test, or a link that fired while the application was inactive would
        // stay paused.
        m_DisplayLink->paused = false;
    });
}

// The orientation and the surface are checked even while the engine is paused; only the frame is
// left out.
void UlmarAppController::Repaint() {
    CheckOrientationRequest();
    m_UlmarView->RecreateGLESSurfaceIfNeeded();
    if (!EngineIsPaused()) RenderFrame();
}

void UlmarAppController::RenderFrame(bool unconditional) {
    EngineUpdateInputBeforeFrame();
    m_Displays->PrepareFrameRendering();
    unconditional ? EngineRunFrameUnconditionally() : EngineRunFrame();
    m_Displays->TeardownRendering();
}

void UlmarAppController::RenderFrameWithoutPresenting() {
    if (EngineIsPaused()) return;
    m_NoPresent = true;
    RenderFrame();
    m_NoPresent = false;
}

void UlmarAppController::RepaintAfterRotation() {
    if (m_EngineReady && !EngineIsPaused()) RenderFrame();
}

void UlmarAppController::Present(const UlmarFrameStats&) {
    if (m_NoPresent || m_DidResignActive) return;
    // The optional lets ownership be taken on a condition and still last until the function ends,
    // past the call to Present.
    std::optional<ScopedDeviceOwnership> ownership;
    if (gPendingScreenshot || renderDelegate) ownership.emplace(); // both call the engine while it presents
    m_Displays->Present();
    ++m_PresentedFrames;
}

void UlmarAppController::StartFrameRendering() { m_Displays->StartFrameRendering(); }
void UlmarAppController::FrameResolved() {
    if (renderDelegate) renderDelegate->OnFrameResolved();
}
