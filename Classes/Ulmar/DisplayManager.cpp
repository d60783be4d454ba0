/*
 * Keeps a connection for each screen and takes its surface through the steps of a frame. A
 * connection is built in order: CreateView makes the window and the view, InitRendering a surface
 * for that view, and RecreateSurface the buffers behind it. The surface's api selects the routines
 * that work on it. Most frame steps are sent to the device's thread, while rebuilding a surface or
 * changing the list of displays takes the device's ownership instead. A new resolution waits in
 * the connection until its next Present.
 */
#include "Classes/Ulmar/DisplayManager.h"
#include "Classes/UI/UlmarView.h"
#include "Classes/UlmarAppController.h"
#include "Platform/App/Notifications.h"
#include "Runtime/GfxDevice/threaded/DeviceThread.h"
#include "Runtime/Math/FloatToInt.h"
#include "Runtime/Player/EngineInterface.h"
#include "Runtime/Screen/GlesContextGlue.h"
#include <algorithm>
#include <utility>

using FrameStep = void (*DisplaySurfaceRoutines::*)(UlmarDisplaySurfaceBase& surface);

// The step is a template argument so that the lambda captures nothing and converts to a plain
// function pointer; the surface alone travels as the argument. A display without a surface is
// skipped.
template <FrameStep step> static void SendToDeviceThread(UlmarDisplaySurfaceBase* surface) {
    const auto run = [](void* argument) {
        auto& surface = *static_cast<UlmarDisplaySurfaceBase*>(argument);
        (GetDisplaySurfaceRoutines(surface.api)->*step)(surface);
    };
    if (surface) RunOnDeviceThread(run, surface);
}

DisplayConnection::DisplayConnection(App::Screen& screen) : m_Screen(screen) {}

DisplayConnection::~DisplayConnection() {
    const ScopedDeviceOwnership ownership;
    // This runs before the members are destroyed, so the surface goes while its view and window
    // still exist.
    if (m_Surface) GetRoutines().destroy(m_Surface);
}

const DisplaySurfaceRoutines& DisplayConnection::GetRoutines() const {
    return *GetDisplaySurfaceRoutines(m_Surface->api);
}

void DisplayConnection::CreateView(bool useForRendering, bool showRightAway) {
    // A second call keeps the existing view, whatever its arguments, which lets EnsureSurface call
    // this each time.
    if (m_View) return;
    App::Rect bounds = m_Screen.GetBounds();
    m_Window = std::make_unique<App::Window>(bounds);
    m_Window->screen = &m_Screen;
    if (&m_Screen == &App::GetMainScreen())
        m_View = GetAppController()->InitUlmarView();
    else if (useForRendering)
        m_View = std::make_unique<UlmarRenderingView>(bounds);
    else
        m_View = std::make_unique<App::View>(bounds);
    m_View->SetContentScale(m_Screen.GetScale());
    // Without showRightAway, the window exists but the view isn't in it yet, and the caller has to
    // place it.
    if (!showRightAway) return;
    m_Window->AddSubview(*m_View);
    m_Window->Show();
}

void DisplayConnection::ShouldShowWindow(bool show) {
    // The window must exist, so CreateView comes first. A hidden window also gives up its screen.
    m_Window->hidden = !show;
    m_Window->screen = show ? &m_Screen : nullptr;
}

App::Size DisplayConnection::GetScreenSize() const {
    // The view's bounds win over the screen's once there is a view, so the size follows its
    // layout. Bounds are in points: 320 by 480 at a scale of 2 gives 640 by 960 pixels.
    App::Rect bounds = m_View ? m_View->GetBounds() : m_Screen.GetBounds();
    return {bounds.width * m_Screen.GetScale(), bounds.height * m_Screen.GetScale()};
}

void DisplayConnection::InitRendering() {
    int api = UlmarSelectedRenderingAPI();
    const DisplaySurfaceRoutines* routines = GetDisplaySurfaceRoutines(api);
    // An existing surface is kept, and an API without routines leaves the display without one.
    // Otherwise the view must have been created.
    if (m_Surface || !routines) return;
    m_Surface = routines->create(*m_View);
    // The api is stored because later calls find the surface's routines by it, not by the API
    // selected at that time.
    if (m_Surface) m_Surface->api = api;
}

void DisplayConnection::RecreateSurface(const RenderingSurfaceParams& params) {
    const ScopedDeviceOwnership ownership;
    InitRendering();
    if (!m_Surface) return;
    UlmarDisplaySurfaceBase& surface = *m_Surface;
    const DisplaySurfaceRoutines& routines = GetRoutines();
    App::Size screenSize = GetScreenSize();
    auto systemWidth = uint32_t(screenSize.width), systemHeight = uint32_t(screenSize.height);
    // A render size of zero or less means the screen's own size, separately for width and height.
    uint32_t width = params.renderWidth > 0 ? uint32_t(params.renderWidth) : systemWidth;
    uint32_t height = params.renderHeight > 0 ? uint32_t(params.renderHeight) : systemHeight;
    int samples = routines.supportsMSAA() ? params.msaaSampleCount : 0;

    // The comparisons must come before the new values are stored, or no change would be seen. A
    // changed screen size counts as a changed target size too, so target and depth are rebuilt
    // even if the render size stays the same.
    bool systemChanged = surface.systemWidth != systemWidth || surface.systemHeight != systemHeight;
    bool sizeChanged = systemChanged || surface.targetWidth != width || surface.targetHeight != height;
    bool samplesChanged = surface.msaaSamples != samples;
    bool recreateTarget = sizeChanged || samplesChanged || surface.useCVTextureCache != params.useCVTextureCache;
    bool recreateDepth = sizeChanged || samplesChanged || surface.use24BitDepth != params.use24BitDepth;

    surface.use32BitColor = params.use32BitColor;
    surface.use24BitDepth = params.use24BitDepth;
    surface.useCVTextureCache = params.useCVTextureCache;
    surface.systemWidth = systemWidth;
    surface.systemHeight = systemHeight;
    surface.targetWidth = width;
    surface.targetHeight = height;
    surface.msaaSamples = samples;

    // The second condition covers a new surface and one that lost its system part while its size
    // stayed the same.
    bool recreateSystem = systemChanged || !routines.hasSystemSurface(surface);
    // Only the affected parts are rebuilt: a change of depth format alone remakes the depth
    // buffer. The engine's surfaces come last, after any part was replaced, because they stand for
    // the parts made before.
    if (recreateSystem) routines.createSystemSurface(surface);
    if (recreateTarget) routines.createTargetSurface(surface);
    if (recreateDepth) routines.createSharedDepthbuffer(surface);
    if (recreateSystem || recreateTarget || recreateDepth) routines.createEngineSurfaces(surface);
}

void DisplayConnection::EnsureSurface() {
    CreateView(true);
    // A surface that still has its system part is left as it is, whatever its size or settings.
    if (m_Surface && GetRoutines().hasSystemSurface(*m_Surface)) return;
    RenderingSurfaceParams params;
    params.use32BitColor = EngineUse32BitDisplayBuffer();
    params.use24BitDepth = EngineUse24BitDepthBuffer();
    RecreateSurface(params);
}

void DisplayConnection::RequestRenderingResolution(App::Size size) {
    // Further requests before the next Present overwrite this one, so the last wins.
    m_RequestedRenderingSize = size;
    m_NeedRecreateSurface = true;
}

void DisplayConnection::Present() {
    SendToDeviceThread<&DisplaySurfaceRoutines::preparePresent>(m_Surface);
    SendToDeviceThread<&DisplaySurfaceRoutines::present>(m_Surface);
    // The rebuild waits until the finished frame was handed over for presenting. The exchange
    // clears the request, so that one request causes one rebuild. From here on a surface is
    // needed, and DisplayManager::Present calls this just for displays that have one.
    if (!std::exchange(m_NeedRecreateSurface, false)) return;
    RenderingSurfaceParams params;
    // The present settings are carried over, so that only the resolution changes.
    params.msaaSampleCount = m_Surface->msaaSamples;
    params.renderWidth = FloatToInt(m_RequestedRenderingSize.width);
    params.renderHeight = FloatToInt(m_RequestedRenderingSize.height);
    params.use32BitColor = m_Surface->use32BitColor;
    params.use24BitDepth = m_Surface->use24BitDepth;
    params.useCVTextureCache = m_Surface->cvTextureCache != nullptr;
    RecreateSurface(params);
    // The stored request becomes the size really used, for instance the screen's size after a
    // request of -1 by -1.
    m_RequestedRenderingSize = {double(m_Surface->targetWidth), double(m_Surface->targetHeight)};
}

DisplayManager::DisplayManager() {
    // The list keeps the order of the screens, and GetMainDisplay relies on the main one being
    // first.
    for (const auto& screen : App::GetScreens()) m_Connections.push_back(std::make_unique<DisplayConnection>(*screen));
    auto screenOf = [](const App::Notification& n) { return static_cast<const App::Screen*>(n.sender); };
    App::Observe(App::kScreenDidConnect, this,
                 [=, this](const App::Notification& n) { ScreenDidConnect(const_cast<App::Screen&>(*screenOf(n))); });
    App::Observe(App::kScreenDidDisconnect, this,
                 [=, this](const App::Notification& n) { ScreenDidDisconnect(*screenOf(n)); });
}

// The observers hold a pointer to this object, so they must go before it does.
DisplayManager::~DisplayManager() { App::StopObserving(this); }

DisplayConnection* DisplayManager::GetDisplay(const App::Screen* screen) const {
    for (const auto& connection : m_Connections)
        if (&connection->GetScreen() == screen) return connection.get();
    return nullptr;
}

void DisplayManager::ScreenDidConnect(App::Screen& screen) {
    const ScopedDeviceOwnership ownership;
    // The new display has neither a view nor a surface yet; the engine just learns that it exists.
    m_Connections.push_back(std::make_unique<DisplayConnection>(screen));
    EngineUpdateDisplayList();
}

void DisplayManager::ScreenDidDisconnect(const App::Screen& screen) {
    DisplayConnection* gone = GetDisplay(&screen);
    if (!gone) return;
    const ScopedDeviceOwnership ownership;
    // The engine is told about the buffers while they still exist; erasing the connection destroys
    // them with the surface.
    if (const UlmarDisplaySurfaceBase* surface = gone->GetSurface())
        EngineDisplayDisconnected(surface->renderColorBuffer, surface->renderDepthBuffer);
    std::erase_if(m_Connections, [=](const auto& connection) { return connection.get() == gone; });
    EngineUpdateDisplayList();
}

/// Each display that has a surface, with its routines.
template <class Function> void DisplayManager::EnumerateDisplays(Function function) {
    for (const auto& connection : m_Connections)
        if (UlmarDisplaySurfaceBase* surface = connection->GetSurface())
            function(*connection, *surface, *GetDisplaySurfaceRoutines(surface->api));
}

void DisplayManager::PrepareFrameRendering() {
    SendToDeviceThread<&DisplaySurfaceRoutines::prepareFrame>(GetMainDisplay().GetSurface());
}

void DisplayManager::StartFrameRendering() {
    // The routine is called directly because this already runs on the device's thread.
    EnumerateDisplays([](auto&, auto& surface, const auto& routines) { routines.acquireDrawable(surface); });
}

void DisplayManager::ResumeMainDisplay() {
    // The context is made current first, so that the drawable is acquired with it in place.
    RunOnDeviceThread([](void*) { MakeGLESContextCurrent(); }, nullptr);
    SendToDeviceThread<&DisplaySurfaceRoutines::acquireDrawable>(GetMainDisplay().GetSurface());
}

void DisplayManager::Present() {
    EnumerateDisplays([](auto& connection, auto&, const auto&) { connection.Present(); });
}

void DisplayManager::TeardownRendering() {
    // Every display lets go of its drawable before the main display's frame is torn down.
    for (const auto& connection : m_Connections)
        SendToDeviceThread<&DisplaySurfaceRoutines::releaseDrawable>(connection->GetSurface());
    SendToDeviceThread<&DisplaySurfaceRoutines::teardownFrame>(GetMainDisplay().GetSurface());
}
