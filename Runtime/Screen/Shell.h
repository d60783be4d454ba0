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

int UlmarSelectedRenderingAPI();                  // a RenderingAPI; 0 while none was chosen
Gles::Context* GetMainEAGLContext();              // whose objects all displays share; null without OpenGL ES
void NotifyGfxInited();                           // the graphics device exists: the main display gets its surface
void NotifyFrameResolved();                       // the main display's picture is whole, and not yet on the screen
Gles::Context* GetMainDisplayGLESContextObject(); // the one that the engine draws in
App::View* GetAppUlmarView();                     // what the engine draws in
App::ViewController* GetAppRootViewController();
int UlmarCurrentOrientation(); // of the content: a ScreenOrientation
void UlmarUpdateOrientation(); // something else had turned the screen, and has gone

/// For scripts. The game is left for a browser, or whatever else opens the address.
void OpenURLWithSystem(const char* address);

// Displays, by their screens. The first question about a display gives it a window and a surface.
UlmarDisplaySurfaceBase* GetMainDisplaySurface();
App::Size GetMainDisplaySize(); // pixels
int UlmarGetDisplayCount();
bool UlmarIsDisplayAvailable(App::Screen* screen);
void UlmarGetDisplaySystemExtents(App::Screen* screen, int& width, int& height);
void UlmarGetDisplayRenderingBuffers(App::Screen* screen, RenderSurfaceBase** color, RenderSurfaceBase** depth);
void UlmarSetDisplayRenderingResolution(App::Screen* screen, int width, int height);
void UlmarStartFrameRendering(); // the device begins a frame
