/*
 * Runs the engine through the application's life. DidFinishLaunching sets the engine up without
 * graphics and builds the window and views; the first DidBecomeActive then queues StartUlmar,
 * which brings up graphics, loads the first level and lets ShowGameUI replace the splash screen
 * with the game's view. m_EngineReady turns true during ShowGameUI, and handlers that need a
 * running game, such as those for keys and desk events, test it first. Pausing depends on two
 * things together: whether the application is active, and how many covers lie over the game.
 */
#include "Classes/UlmarAppController.h"
#include "Classes/ShellAssert.h"
#include "Classes/UI/UlmarView.h"
#include "Classes/Ulmar/CameraCapture.h"
#include "Classes/Ulmar/CurrentMovie.h"
#include "Classes/Ulmar/MetalHelper.h"
#include "Platform/App/Device.h"
#include "Platform/App/Machine.h"
#include "Platform/App/System/Folders.h"
#include "Runtime/GfxDevice/FramePresent.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Player/EngineInterface.h"
#include <cassert>
#include <cstdio>
#include <utility>

UlmarAppController::UlmarAppController() {
    installed = this;
    SetICameraCapture(&GetShellCameraCapture());
    // The lambda captures nothing and looks the controller up on each call, so a frame that is
    // reported while none is installed is dropped.
    SetPresentCallback([](const UlmarFrameStats& stats) {
        if (UlmarAppController* controller = GetAppController()) controller->Present(stats);
    });
}

UlmarAppController::~UlmarAppController() {
    // Unhooks the callbacks first: the members are destroyed after this body, and Present would
    // otherwise still be reachable.
    SetICameraCapture(nullptr);
    SetPresentCallback(nullptr);
    ReleaseRenderingMTL();
    App::StopObserving(this);
}

// The cast relies on the constructor having stored an UlmarAppController there. Null stays null
// through the cast.
UlmarAppController* GetAppController() { return static_cast<UlmarAppController*>(IShell::installed); }
App::View* GetAppRootView() { return GetAppUlmarView(); }

void UlmarAppController::DidFinishLaunching(const App::LaunchOptions& options) {
    puts("-> applicationDidFinishLaunching()");
    if (!options.localNotification.IsNone()) EngineDidReceiveLocalNotification(options.localNotification);
    if (!options.remoteNotification.IsNone()) EngineDidReceiveRemoteNotification(options.remoteNotification);
    if (!App::IsGeneratingOrientationNotifications()) App::BeginOrientationNotifications();

    EngineInitWithoutGraphics(GetBundleFolder().c_str());
    // The order matters: the view class is prepared for m_RenderingAPI, which is 0 until an API
    // was selected, and the window is fetched after the main display has created its view.
    SelectRenderingAPI();
    UlmarRenderingView::InitializeForAPI(m_RenderingAPI);
    m_Displays = std::make_unique<DisplayManager>();
    m_Displays->GetMainDisplay().CreateView(true, false);
    m_Window = m_Displays->GetMainDisplay().GetWindow();
    m_Keyboard = std::make_unique<KeyboardDelegate>();
    CreateViewHierarchy();
    PreStartUlmar();
}

void UlmarAppController::DidBecomeActive() {
    puts("-> applicationDidBecomeActive()");
    m_IsActive = true;
    if (m_EngineReady) {
        // The pause is lifted only after a real resignation and with nothing covering the game;
        // otherwise the last UncoverGame lifts it.
        if (m_DidResignActive && m_CoverCount == 0) EngineSetPaused(false);
        EngineSetFocus(true);
    } else if (!m_StartScheduled) {
        // Set before the task is queued, so that a second activation while StartUlmar is still
        // waiting does not queue it again and trip its assertion.
        m_StartScheduled = true;
        App::RunOnMainThread([this] { StartUlmar(); }); // the splash screen is shown first
    }
    m_DidResignActive = false;
}

void UlmarAppController::WillResignActive() {
    puts("-> applicationWillResignActive()");
    m_IsActive = false;
    if (m_EngineReady) {
        EngineSetFocus(false);
        EngineSetPaused(true);
        StopCurrentMovie();
        // Draws a last frame in the paused state. It comes before m_DidResignActive is set,
        // because that flag stops drawing.
        RenderFrame(true);
    }
    m_DidResignActive = true;
}

void UlmarAppController::CoverGame() {
    // Counts, so that covers may overlap: with a movie over an advertisement the count is 2, the
    // first UncoverGame leaves 1 and the game stays paused, and the second reaches 0.
    ++m_CoverCount;
    EngineSetPaused(true);
}

void UlmarAppController::UncoverGame() {
    assert(m_CoverCount > 0);
    // If the last cover goes while the application is inactive, the game stays paused, and
    // DidBecomeActive resumes it because the count is then 0.
    if (--m_CoverCount == 0 && m_IsActive) EngineSetPaused(false);
}

void UlmarAppController::DidEnterBackground() { puts("-> applicationDidEnterBackground()"); }

void UlmarAppController::WillEnterForeground() {
    puts("-> applicationWillEnterForeground()");
    // Before the engine is ready there is no need for this, since ShowGameUI will create the
    // surface itself.
    if (m_EngineReady) m_UlmarView->RecreateGLESSurfaceIfNeeded();
}

void UlmarAppController::DidReceiveMemoryWarning() { puts("WARNING -> applicationDidReceiveMemoryWarning()"); }

void UlmarAppController::WillTerminate() {
    puts("-> applicationWillTerminate()");
    m_IsActive = false;
    StopCurrentMovie();
    // The display link goes before the engine does, so that no tick asks for a frame after the
    // shutdown.
    m_DisplayLink.reset();
    EngineShutdown();
}

void UlmarAppController::StartUlmar() {
    SHELL_ASSERT(!m_EngineReady, "[UlmarAppController startUlmar:] called after Ulmar has been initialized");
    EngineInitGraphics();
    EngineUpdateDisplayList();
    // The splash controller must still exist here. ShowGameUI destroys it and takes the
    // orientation from the root controller instead.
    UpdateOrientationFromController(*m_Splash);
    EngineLoadFirstLevel();
    ShowGameUI();
    CreateDisplayLink();
    EngineSetFocus(true);
}

void UlmarAppController::ShowGameUI() {
    m_Splash.reset();
    UpdateOrientationFromController(*m_RootController);
    m_UlmarView->RecreateGLESSurface();
    m_Window->AddSubview(*m_UlmarView);
    // Set once the surface exists and the view is in the window, because from here on input and
    // activation changes are passed to the engine.
    m_EngineReady = true;
    App::Machine::Current().SendPointer();
    RenderFrameWithoutPresenting();
    Repaint();
}

void UlmarAppController::DidReceiveLocalNotification(const App::Property& notification) {
    // Observers in the application hear of it before the engine does; the three handlers that
    // follow keep the same order.
    App::PostNotification(kUlmarDidReceiveLocalNotification, this, notification);
    EngineDidReceiveLocalNotification(notification);
}

void UlmarAppController::DidReceiveRemoteNotification(const App::Property& payload) {
    App::PostNotification(kUlmarDidReceiveRemoteNotification, this, payload);
    EngineDidReceiveRemoteNotification(payload);
}

void UlmarAppController::DidRegisterForRemoteNotifications(const App::Property::Data& token) {
    App::PostNotification(kUlmarDidRegisterForRemoteNotificationsWithDeviceToken, this, {token});
    EngineDidRegisterDeviceToken(token);
}

void UlmarAppController::DidFailToRegisterForRemoteNotifications(const std::string& error) {
    App::PostNotification(kUlmarDidFailToRegisterForRemoteNotificationsWithError, this, {error});
    EngineDidFailToRegisterRemoteNotifications(error);
}

void UlmarAppController::OpenURL(const std::string& url, const App::Property& source, const App::Property& note) {
    App::Property::Dictionary info = {{"url", {url}}};
    // A missing source or annotation leaves its key out of the dictionary, so observers can test
    // for the key.
    if (!source.IsNone()) info["sourceApplication"] = source;
    if (!note.IsNone()) info["annotation"] = note;
    App::PostNotification(kUlmarOnOpenURL, this, {std::move(info)});
}

void UlmarAppController::KeyChanged(const char* name, bool pressed) {
    // Key code 0 means no key, so an unknown name and an engine that is not ready are both dropped
    // by the same test.
    if (int key = m_EngineReady ? EngineKeyCodeFromName(name) : 0) EngineSetKeyState(key, pressed);
}

void UlmarAppController::DidReceiveDeskEvent(const App::DeskEvent& event) {
    if (m_EngineReady) EngineReceiveDeskEvent(event);
}

App::View* UlmarAppController::GetView() { return m_UlmarView; }
int UlmarAppController::GetContentOrientation() { return m_UlmarView ? m_UlmarView->GetContentOrientation() : 0; }

// This and the queries below may be called before the launch has created m_Displays; they then
// answer null, a default size, 0 or false.
UlmarDisplaySurfaceBase* UlmarAppController::GetMainDisplaySurface() {
    return m_Displays ? m_Displays->GetMainDisplay().GetSurface() : nullptr;
}
App::Size UlmarAppController::GetMainDisplaySize() {
    return m_Displays ? m_Displays->GetMainDisplay().GetScreenSize() : App::Size();
}
int UlmarAppController::GetDisplayCount() { return m_Displays ? m_Displays->GetDisplayCount() : 0; }
bool UlmarAppController::IsDisplayAvailable(App::Screen* screen) {
    return m_Displays && m_Displays->GetDisplay(screen);
}

UlmarDisplaySurfaceBase* UlmarAppController::EnsureDisplaySurface(App::Screen* screen) {
    // The screen must be one for which IsDisplayAvailable answers true, since the display found is
    // used directly.
    DisplayConnection* display = m_Displays->GetDisplay(screen);
    display->EnsureSurface();
    m_Displays->ResumeMainDisplay();
    return display->GetSurface();
}

void UlmarAppController::SetDisplayResolution(App::Screen* screen, int width, int height) {
    if (screen == &App::GetMainScreen())
        EngineRequestResolution(width, height);
    else
        m_Displays->GetDisplay(screen)->RequestRenderingResolution({double(width), double(height)});
}
