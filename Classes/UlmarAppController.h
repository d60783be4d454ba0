#pragma once
#include "Classes/PluginBase/RenderPluginDelegate.h"
#include "Classes/UI/Keyboard.h"
#include "Classes/UI/SplashScreen.h"
#include "Classes/UI/UlmarViewController.h"
#include "Classes/Ulmar/DisplayManager.h"
#include "Platform/App/Application.h"
#include "Platform/App/MainLoop.h"
#include "Runtime/Screen/Shell.h"

struct UlmarFrameStats;

/// Takes the engine through the application's life: starts it in two halves, shows the splash screen meanwhile, draws a
/// frame at each tick of the display link, and pauses, resumes and ends it as the system says.
///
/// A game may derive from it to bring a render plug-in, or views of its own.
class UlmarAppController : public App::ApplicationDelegate, public IShell {
public:
    UlmarAppController();
    ~UlmarAppController() override;

    App::Window* GetWindow() const { return m_Window; }
    UlmarView* GetUlmarView() const { return m_UlmarView; }
    App::ViewController* GetRootController() const { return m_RootController.get(); }
    DisplayManager& GetDisplayManager() { return *m_Displays; }
    KeyboardDelegate& GetKeyboard() { return *m_Keyboard; }
    bool IsEngineReady() const { return m_EngineReady; }             // the game is on the screen
    int GetPresentedFrameCount() const { return m_PresentedFrames; } // a threaded device may still be drawing the last

    /// Whatever covers the game, such as an advertisement or a movie, calls these in pairs. The game is paused until
    /// nothing covers it and the application is active.
    void CoverGame();
    void UncoverGame();

    RenderPluginDelegate* renderDelegate = nullptr; // takes part in drawing; may be null, not owned

    // Called by UlmarView and the view controllers.
    std::unique_ptr<UlmarView> InitUlmarView();
    void RecreateMainDisplaySurface(RenderingSurfaceParams params);
    void RepaintAfterRotation();
    /// Adapts the resolution to the screen. Of one that the game chose in the screen's shape, only the longer side.
    void FollowScreenSize(App::Size before, App::Size now);
    void CallbackFramerateChange(int framesPerSecond); // 0 or less means every refresh of the screen

    /// The highest RenderingAPI to try; 0 means any.
    int highestRenderingAPI = 0;

    // The application's life.
    void DidFinishLaunching(const App::LaunchOptions& options) override;
    void DidBecomeActive() override;
    void WillResignActive() override;
    void DidEnterBackground() override;
    void WillEnterForeground() override;
    void DidReceiveMemoryWarning() override;
    void WillTerminate() override;
    void DidReceiveLocalNotification(const App::Property& notification) override;
    void DidReceiveRemoteNotification(const App::Property& payload) override;
    void DidRegisterForRemoteNotifications(const App::Property::Data& token) override;
    void DidFailToRegisterForRemoteNotifications(const std::string& error) override;
    void OpenURL(const std::string& url, const App::Property& sourceApplication, const App::Property& note) override;
    void KeyChanged(const char* name, bool pressed) override;
    void DidReceiveDeskEvent(const App::DeskEvent& event) override;

    // Called by the engine.
    int GetRenderingAPI() override { return m_RenderingAPI; }
    Gles::Context* GetMainContext() override { return m_Context.get(); }
    void GfxInited() override;
    void InitMainScreenRendering(int& width, int& height) override;
    void FrameResolved() override;
    App::View* GetView() override;
    App::ViewController* GetRootViewController() override { return m_RootController.get(); }
    int GetContentOrientation() override;
    void UpdateOrientationFromController(App::ViewController& controller) override;
    UlmarDisplaySurfaceBase* GetMainDisplaySurface() override;
    App::Size GetMainDisplaySize() override;
    int GetDisplayCount() override;
    bool IsDisplayAvailable(App::Screen* screen) override;
    UlmarDisplaySurfaceBase* EnsureDisplaySurface(App::Screen* screen) override;
    void SetDisplayResolution(App::Screen* screen, int width, int height) override;
    void StartFrameRendering() override;

protected:
    virtual void ShouldAttachRenderDelegate() {} // override it to set renderDelegate
    virtual void PreStartUlmar() {}              // runs after the launch, before the engine has graphics

private:
    void StartUlmar();
    void ShowGameUI();

    // Views (UI/ViewHandling.cpp)
    void CreateViewHierarchy();
    std::unique_ptr<UlmarViewControllerBase> CreateRootViewController();
    void TransitionToViewController(std::unique_ptr<UlmarViewControllerBase> controller);
    void CheckOrientationRequest();
    void OrientUlmar(int orientation);

    // Drawing (Rendering.cpp)
    void SelectRenderingAPI();
    bool CreateRenderingAPI(int api);
    void CreateDisplayLink();
    void RepaintDisplayLink();
    void Repaint();
    void RenderFrame(bool unconditional = false);
    void RenderFrameWithoutPresenting();
    void RequestDefaultResolution();
    void Present(const UlmarFrameStats& stats);

    std::unique_ptr<Gles::Context> m_Context;
    std::unique_ptr<DisplayManager> m_Displays;
    std::unique_ptr<KeyboardDelegate> m_Keyboard;
    App::Window* m_Window = nullptr;
    UlmarView* m_UlmarView = nullptr;
    std::unique_ptr<UlmarViewControllerBase> m_RootController;
    std::unique_ptr<SplashScreenController> m_Splash;
    std::unique_ptr<App::DisplayLink> m_DisplayLink;

    int m_DefaultWidth = 0, m_DefaultHeight = 0; // the default resolution that was last requested
    int m_RenderingAPI = 0;                      // 0 until one was chosen
    int m_PresentedFrames = 0;
    int m_CoverCount = 0; // calls of CoverGame without their UncoverGame
    bool m_RenderingInited = false;
    bool m_EngineReady = false; // the game is on the screen
    bool m_StartScheduled = false;
    bool m_IsActive = false;
    bool m_DidResignActive = false; // stops drawing until the application is active again
    bool m_NoPresent = false;       // the current frame is drawn, but not presented
    bool m_AutoRotating = false;    // the user's rotation counts, not an orientation that the game requested
};

/// The running application's controller, or null.
UlmarAppController* GetAppController();

App::View* GetAppRootView();

void PostMainViewNotification(std::string_view name);
