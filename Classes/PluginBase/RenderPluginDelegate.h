#pragma once
#include "Classes/PluginBase/LifeCycleListener.h"
#include "Runtime/Screen/DisplaySurface.h"
#include <vector>

/// A plug-in that takes part in drawing the main display. The application controller holds one; a
/// RenderPluginArrayDelegate stands for several.
class RenderPluginDelegate : public LifeCycleListener {
public:
    UlmarDisplaySurfaceBase* mainDisplaySurface = nullptr;

    virtual void MainDisplayInited(UlmarDisplaySurfaceBase* surface);
    virtual void OnBeforeMainDisplaySurfaceRecreate(RenderingSurfaceParams&) {} // may change the parameters
    virtual void OnAfterMainDisplaySurfaceRecreate() {}
    virtual void OnOrientationChange(int /*orientation*/) {}
    virtual void OnFrameResolved() {} // the frame is complete, but not yet presented

    // The shell never calls these: a game's own controller may. LifeCycleListener's events arrive without them.
    virtual void OnDidBecomeActive() {}
    virtual void OnWillResignActive() {}
    virtual void OnDidReceiveMemoryWarning() {}
    virtual void OnWillTerminate() {}
};

class RenderPluginArrayDelegate : public RenderPluginDelegate {
public:
    std::vector<RenderPluginDelegate*> delegateArray;

    void MainDisplayInited(UlmarDisplaySurfaceBase* surface) override;
    void OnBeforeMainDisplaySurfaceRecreate(RenderingSurfaceParams& params) override;
    void OnAfterMainDisplaySurfaceRecreate() override {
        CallOnArray(&RenderPluginDelegate::OnAfterMainDisplaySurfaceRecreate);
    }
    void OnOrientationChange(int orientation) override;
    void OnFrameResolved() override { CallOnArray(&RenderPluginDelegate::OnFrameResolved); }
    void OnDidBecomeActive() override { CallOnArray(&RenderPluginDelegate::OnDidBecomeActive); }
    void OnWillResignActive() override { CallOnArray(&RenderPluginDelegate::OnWillResignActive); }
    void OnDidReceiveMemoryWarning() override { CallOnArray(&RenderPluginDelegate::OnDidReceiveMemoryWarning); }
    void OnWillTerminate() override { CallOnArray(&RenderPluginDelegate::OnWillTerminate); }

private:
    void CallOnArray(void (RenderPluginDelegate::*method)());
};
