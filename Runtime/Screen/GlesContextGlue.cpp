#include "Runtime/Screen/GlesContextGlue.h"
#include "Runtime/Screen/ScreenManagerIPhone.h"
#include "Runtime/Screen/Shell.h"

bool InitializeGLESContext() {
    if (!IShell::installed) return false;
    int width = 0, height = 0;
    IShell::installed->InitMainScreenRendering(width, height);
    MakeGLESContextCurrent();
    NotifyRenderingSize(width, height);
    return GetMainEAGLContext();
}

void MakeGLESContextCurrent() {
    if (Gles::Context* context = GetMainDisplayGLESContextObject()) Gles::Context::SetCurrent(context);
}

void ClearCurrentGLESContext() { Gles::Context::SetCurrent(nullptr); }
