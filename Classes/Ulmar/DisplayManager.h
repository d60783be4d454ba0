#pragma once
#include "Platform/App/Window.h"
#include "Runtime/Screen/DisplaySurface.h"

class UlmarView;

/// A screen, the window on it, the view that the engine draws, and the surface behind that.
class DisplayConnection {
public:
    explicit DisplayConnection(App::Screen& screen);
    ~DisplayConnection();

    App::Screen& GetScreen() const { return m_Screen; }
    App::Window* GetWindow() const { return m_Window.get(); }
    App::View* GetView() const { return m_View.get(); }
    App::Size GetScreenSize() const; // pixels
    UlmarDisplaySurfaceBase* GetSurface() const { return m_Surface; }

    void CreateView(bool useForRendering, bool showRightAway = true);
    void ShouldShowWindow(bool show);
    void InitRendering();
    void RecreateSurface(const RenderingSurfaceParams& params);
    void EnsureSurface(); // makes a surface of the screen's size if there is none yet
    void Present();

    /// Takes effect after the next Present.
    void RequestRenderingResolution(App::Size size);

private:
    const DisplaySurfaceRoutines& GetRoutines() const;

    App::Screen& m_Screen;
    std::unique_ptr<App::Window> m_Window;
    std::unique_ptr<App::View> m_View;
    UlmarDisplaySurfaceBase* m_Surface = nullptr;
    App::Size m_RequestedRenderingSize = {-1, -1};
    bool m_NeedRecreateSurface = false;
};

/// All displays, as screens come and go. The steps of a frame are sent to the real device's thread, which reads the
/// displays and their surfaces: code that changes those holds a ScopedDeviceOwnership.
class DisplayManager {
public:
    DisplayManager();
    ~DisplayManager();

    int GetDisplayCount() const { return int(m_Connections.size()); }
    DisplayConnection& GetMainDisplay() const { return *m_Connections.front(); }
    DisplayConnection* GetDisplay(const App::Screen* screen) const; // null if it isn't connected

    // The steps of a frame.
    void PrepareFrameRendering();
    void StartFrameRendering(); // the real device calls it, on its own thread
    void ResumeMainDisplay();   // makes the main display the target again, after another got a surface
    void Present();
    void TeardownRendering();

private:
    void ScreenDidConnect(App::Screen& screen);
    void ScreenDidDisconnect(const App::Screen& screen);
    template <class Function> void EnumerateDisplays(Function function);

    std::vector<std::unique_ptr<DisplayConnection>> m_Connections; // the main display comes first
};
