#include "Runtime/Screen/Shell.h"
#include "Platform/App/Application.h"
#include "Runtime/Screen/ScreenManager.h"

static IShell* GetShell() { return IShell::installed; }

int UlmarSelectedRenderingAPI() { return GetShell() ? GetShell()->GetRenderingAPI() : 0; }
Gles::Context* GetMainEAGLContext() { return GetShell() ? GetShell()->GetMainContext() : nullptr; }
Gles::Context* GetMainDisplayGLESContextObject() {
    auto* surface = dynamic_cast<UlmarDisplaySurfaceGLES*>(GetMainDisplaySurface());
    return surface ? surface->context.get() : nullptr;
}
void OpenURLWithSystem(const char* address) { App::OpenURL(address); }
void NotifyGfxInited() {
    if (GetShell()) GetShell()->GfxInited();
}
void NotifyFrameResolved() {
    if (GetShell()) GetShell()->FrameResolved();
}
App::View* GetAppUlmarView() { return GetShell() ? GetShell()->GetView() : nullptr; }
App::ViewController* GetAppRootViewController() { return GetShell() ? GetShell()->GetRootViewController() : nullptr; }
int UlmarCurrentOrientation() { return GetShell() ? GetShell()->GetContentOrientation() : int(kPortrait); }
void UlmarUpdateOrientation() {
    if (App::ViewController* controller = GetAppRootViewController())
        GetShell()->UpdateOrientationFromController(*controller);
}

UlmarDisplaySurfaceBase* GetMainDisplaySurface() { return GetShell() ? GetShell()->GetMainDisplaySurface() : nullptr; }
App::Size GetMainDisplaySize() { return GetShell() ? GetShell()->GetMainDisplaySize() : App::Size(); }
int UlmarGetDisplayCount() { return GetShell() ? GetShell()->GetDisplayCount() : 0; }
bool UlmarIsDisplayAvailable(App::Screen* screen) { return GetShell() && GetShell()->IsDisplayAvailable(screen); }

static UlmarDisplaySurfaceBase* EnsureSurface(App::Screen* screen) {
    return UlmarIsDisplayAvailable(screen) ? GetShell()->EnsureDisplaySurface(screen) : nullptr;
}

void UlmarGetDisplaySystemExtents(App::Screen* screen, int& width, int& height) {
    const UlmarDisplaySurfaceBase* surface = EnsureSurface(screen);
    width = surface ? int(surface->systemWidth) : 0;
    height = surface ? int(surface->systemHeight) : 0;
}

void UlmarGetDisplayRenderingBuffers(App::Screen* screen, RenderSurfaceBase** color, RenderSurfaceBase** depth) {
    const UlmarDisplaySurfaceBase* surface = EnsureSurface(screen);
    if (color) *color = surface ? surface->renderColorBuffer : nullptr;
    if (depth) *depth = surface ? surface->renderDepthBuffer : nullptr;
}

void UlmarSetDisplayRenderingResolution(App::Screen* screen, int width, int height) {
    if (EnsureSurface(screen)) GetShell()->SetDisplayResolution(screen, width, height);
}

void UlmarStartFrameRendering() {
    if (GetShell()) GetShell()->StartFrameRendering();
}
