/*
 * Ties the game's view to the engine: it reports size, orientation and touches, and has the
 * display surface made anew when it no longer fits. A layout with a new size only sets
 * m_RecreateView. The surface follows in DidRotate or before the next frame, where
 * RecreateGLESSurfaceIfNeeded also compares it with the engine's current settings.
 */
#include "Classes/UI/UlmarView.h"
#include "Classes/UI/OrientationSupport.h"
#include "Classes/UlmarAppController.h"
#include "Runtime/GfxDevice/DeviceCreation.h"
#include "Runtime/Math/FloatToInt.h"
#include "Runtime/Player/EngineInterface.h"

// Shared by all rendering views. Until InitializeForAPI has run with a known library, GetLayer
// returns null.
static bool s_HasLayers;

void UlmarRenderingView::InitializeForAPI(int api) {
    s_HasLayers = api == kRenderingAPIOpenGLES2 || api == kRenderingAPIOpenGLES3 || api == kRenderingAPIMetal;
}

Gles::Layer* UlmarRenderingView::GetLayer() { return s_HasLayers ? &m_Layer : nullptr; }

void UlmarRenderingView::SetLayerSize(int width, int height) {
    m_Layer.width = width;
    m_Layer.height = height;
}

UlmarView::UlmarView(const App::Rect& frame, double scaleFactor) : UlmarRenderingView(frame) {
    // The scale comes first, because OnUpdateSurfaceSize multiplies by it.
    SetContentScale(scaleFactor);
    OnUpdateSurfaceSize(frame.GetSize());
}

static int ToPixels(double points, double scale) { return FloatToInt(float(points) * float(scale)); }

// Keeps the size in points for LayoutSubviews to compare, and passes it on in pixels: 320x568 at
// scale 2 becomes 640x1136.
void UlmarView::OnUpdateSurfaceSize(App::Size size) {
    m_SurfaceSize = size;
    int width = ToPixels(size.width, GetContentScale()), height = ToPixels(size.height, GetContentScale());
    SetLayerSize(width, height);
    EngineUpdateSurfaceSize(width, height,
                            ScreenOrientationFromInterfaceOrientation(App::Orientation(m_CurrentOrientation)));
}

void UlmarView::LayoutSubviews() {
    App::Size size = GetBounds().GetSize();
    if (size != m_SurfaceSize) {
        m_RecreateView = true;
        // Must come before OnUpdateSurfaceSize, which overwrites the old size in m_SurfaceSize and
        // in the engine; FollowScreenSize needs both.
        GetAppController()->FollowScreenSize(m_SurfaceSize, size);
    }
    OnUpdateSurfaceSize(size);
}

void UlmarView::WillRotateTo(int orientation) {
    // OnUpdateSurfaceSize sends this orientation to the engine, so it has to be in place before
    // the layout that the rotation brings.
    m_CurrentOrientation = orientation;
    if (RenderPluginDelegate* plugin = GetAppController()->renderDelegate) plugin->OnOrientationChange(orientation);
    App::PostNotification(kUlmarViewWillRotate, this);
    GetAppController()->GetKeyboard().StartReorientation();
}

void UlmarView::DidRotate() {
    OnUpdateSurfaceSize(GetBounds().GetSize()); // a half turn leaves the size as it is, so no layout tells the engine
    // After a turn that changed the size, the surface is replaced and a frame drawn right away,
    // not at the next refresh.
    if (m_RecreateView) {
        RecreateGLESSurface();
        GetAppController()->RepaintAfterRotation();
    }
    App::PostNotification(kUlmarViewDidRotate, this);
    GetAppController()->GetKeyboard().FinishReorientation();
}

static RenderingSurfaceParams GetWantedSurface() {
    RenderingSurfaceParams wanted;
    wanted.msaaSampleCount = EngineGetAntiAliasingSamples(0);
    EngineGetRequestedResolution(wanted.renderWidth, wanted.renderHeight);
    wanted.use32BitColor = EngineUse32BitDisplayBuffer();
    wanted.use24BitDepth = EngineUse24BitDepthBuffer();
    return wanted;
}

static bool IsAsWanted(const UlmarDisplaySurfaceBase& surface, const RenderingSurfaceParams& wanted) {
    int width, height;
    EngineGetScreenSize(width, height);
    return surface.use32BitColor == wanted.use32BitColor && surface.use24BitDepth == wanted.use24BitDepth &&
           int(surface.targetWidth) == wanted.renderWidth && int(surface.targetHeight) == wanted.renderHeight &&
           int(surface.systemWidth) == width && int(surface.systemHeight) == height &&
           (surface.msaaSamples == wanted.msaaSampleCount || !GetDisplaySurfaceRoutines(surface.api)->supportsMSAA());
}

void UlmarView::RecreateGLESSurfaceIfNeeded() {
    const UlmarDisplaySurfaceBase* surface = GetMainDisplaySurface();
    // The null test must stand before IsAsWanted, which uses the surface.
    if (m_RecreateView || !surface || !IsAsWanted(*surface, GetWantedSurface())) RecreateGLESSurface();
}

void UlmarView::RecreateGLESSurface() {
    // Cleared first, so that a layout during the recreation can set it again without being lost.
    m_RecreateView = false;
    GetAppController()->RecreateMainDisplaySurface(GetWantedSurface());
}

void UlmarView::TouchesChanged(App::TouchPhase phase, const App::TouchEvent& event) {
    switch (phase) {
    case App::TouchPhase::Began: return EngineTouchesBegan(event);
    case App::TouchPhase::Ended: return EngineTouchesEnded(event);
    case App::TouchPhase::Cancelled: return EngineTouchesCancelled(event);
    // Phases without a case of their own are passed on as moves.
    default: return EngineTouchesMoved(event);
    }
}
