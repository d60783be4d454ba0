#pragma once
#include "Platform/App/View.h"
#include "Platform/Gles/Layer.h"

/// A view whose content the engine draws.
class UlmarRenderingView : public App::View {
public:
    using View::View;
    static void InitializeForAPI(int api); // call before the first view shows

    Gles::Layer* GetLayer() override;

protected:
    void SetLayerSize(int width, int height);

private:
    Gles::Layer m_Layer;
};

/// The game's view on the main screen. It tells the engine how large it is and how it is turned, keeps the main
/// display's surface as the engine wants it, and passes touches on.
class UlmarView : public UlmarRenderingView {
public:
    UlmarView(const App::Rect& frame, double scaleFactor);

    void WillRotateTo(int orientation);
    void DidRotate();
    int GetContentOrientation() const { return m_CurrentOrientation; }

    void RecreateGLESSurfaceIfNeeded(); // before each frame
    void RecreateGLESSurface();

    void LayoutSubviews() override;
    void TouchesChanged(App::TouchPhase phase, const App::TouchEvent& event) override;

private:
    void OnUpdateSurfaceSize(App::Size size);

    App::Size m_SurfaceSize; // in points
    int m_CurrentOrientation = 0;
    bool m_RecreateView = false;
};
