#pragma once
#include "Platform/App/Screen.h"
#include "Runtime/Screen/DisplaySurface.h"

namespace App {
class View;
class ViewController;
} // namespace App

/// What the engine asks of the application's shell, which stands above it. The shell installs itself; without one (in
/// most tests) the functions below do nothing, or answer that there is nothing.
class IShell {
public:
    virtual ~IShell() {
        if (installed == this) installed = nullptr;
    }
    static inline IShell* installed = nullptr;

    virtual int GetRenderingAPI() = 0;
    virtual Gles::Context* GetMainContext() = 0;
    virtual void GfxInited() = 0;
    virtual void InitMainScreenRendering(int& width, int& height) = 0;
    virtual void FrameResolved() = 0;

    virtual App::View* GetView() = 0;
    virtual App::ViewController* GetRootViewController() = 0;
    virtual int GetContentOrientation() = 0;
    virtual void UpdateOrientationFromController(App::ViewController& controller) = 0;

    virtual UlmarDisplaySurfaceBase* GetMainDisplaySurface() = 0;
    virtual App::Size GetMainDisplaySize() = 0;
    virtual int GetDisplayCount() = 0;
    virtual bool IsDisplayAvailable(App::Screen* screen) = 0;
    virtual UlmarDisplaySurfaceBase* EnsureDisplaySurface(App::Screen* screen) = 0;
    virtual void SetDisplayResolution(App::Screen* screen, int width, int height) = 0;
    virtual void StartFrameRendering() = 0;
};

int UlmarSelectedRenderingAPI();                  // a RenderingAPI; 0 until one is chosen
Gles::Context* GetMainEAGLContext();              // shares its objects with all displays; null without OpenGL ES
void NotifyGfxInited();                           // the graphics device exists: the main display gets its surface
void NotifyFrameResolved();                       // the main display's frame is complete, but not yet presented
Gles::Context* GetMainDisplayGLESContextObject(); // the context that the engine draws with
App::View* GetAppUlmarView();                     // the view that the engine draws into
App::ViewController* GetAppRootViewController();
int UlmarCurrentOrientation(); // the content's ScreenOrientation
void UlmarUpdateOrientation(); // call it after another view controller, such as an ad's, has closed

/// Opens the address outside the game, for example in a browser.
void OpenURLWithSystem(const char* address);

// Displays, each named by its screen. The first query about a display's size or buffers creates its window and surface.
UlmarDisplaySurfaceBase* GetMainDisplaySurface();
App::Size GetMainDisplaySize(); // pixels
int UlmarGetDisplayCount();
bool UlmarIsDisplayAvailable(App::Screen* screen);
void UlmarGetDisplaySystemExtents(App::Screen* screen, int& width, int& height);
void UlmarGetDisplayRenderingBuffers(App::Screen* screen, RenderSurfaceBase** color, RenderSurfaceBase** depth);
void UlmarSetDisplayRenderingResolution(App::Screen* screen, int width, int height);
void UlmarStartFrameRendering(); // called by the device when it begins a frame
