#include "Classes/PluginBase/RenderPluginDelegate.h"

void RenderPluginDelegate::MainDisplayInited(UlmarDisplaySurfaceBase* surface) {
    mainDisplaySurface = surface;
    RegisterLifeCycleListener(*this);
}

void RenderPluginArrayDelegate::MainDisplayInited(UlmarDisplaySurfaceBase* surface) {
    RenderPluginDelegate::MainDisplayInited(surface);
    for (RenderPluginDelegate* delegate : delegateArray) delegate->MainDisplayInited(surface);
}

void RenderPluginArrayDelegate::OnBeforeMainDisplaySurfaceRecreate(RenderingSurfaceParams& params) {
    for (RenderPluginDelegate* delegate : delegateArray) delegate->OnBeforeMainDisplaySurfaceRecreate(params);
}

void RenderPluginArrayDelegate::OnOrientationChange(int orientation) {
    for (RenderPluginDelegate* delegate : delegateArray) delegate->OnOrientationChange(orientation);
}

void RenderPluginArrayDelegate::CallOnArray(void (RenderPluginDelegate::*method)()) {
    for (RenderPluginDelegate* delegate : delegateArray) (delegate->*method)();
}
