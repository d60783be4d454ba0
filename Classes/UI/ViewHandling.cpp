/*
 * Creates the game's view, puts it under a root controller, and swaps that controller when the
 * orientation rules change. The same view lives through the swaps: InitUlmarView gives its
 * ownership to the caller and keeps a plain pointer, which CreateViewHierarchy then needs.
 * CheckOrientationRequest compares the engine's request with the present state, and OrientUlmar
 * carries out a turn.
 */
#include "Classes/UI/OrientationSupport.h"
#include "Classes/UI/UlmarView.h"
#include "Classes/UlmarAppController.h"
#include "Platform/App/Device.h"
#include "Runtime/Player/EngineInterface.h"

// How the application controller arranges its views.

std::unique_ptr<UlmarView> UlmarAppController::InitUlmarView() {
    const App::Screen& screen = App::GetMainScreen();
    auto view = std::make_unique<UlmarView>(screen.GetBounds(), screen.GetScale());
    view->flexible = true;
    m_UlmarView = view.get();
    return view;
}

void UlmarAppController::CreateViewHierarchy() {
    m_RootController = CreateRootViewController();
    m_RootController->view = m_UlmarView;
    m_Window->Show();
    int indicatorStyle = int(App::GetBundleInfo()["Ulmar_LoadingActivityIndicatorStyle"].ToInt(-1));
    m_Splash = std::make_unique<SplashScreenController>(*m_Window, indicatorStyle);
}

std::unique_ptr<UlmarViewControllerBase> UlmarAppController::CreateRootViewController() {
    int requested = EngineGetRequestedOrientation();
    bool canBeFixed = App::IsVersionAtLeast(App::GetDevice().interfaceVersion, "8.0");
    std::unique_ptr<UlmarViewControllerBase> controller;
    // A fixed controller needs interface version 8.0 and a request for one orientation. With 7.1,
    // a landscape request gets the default controller, which reads the request itself and so still
    // allows just that orientation.
    if (canBeFixed && (IsPortrait(requested) || IsLandscape(requested)))
        controller = std::make_unique<UlmarFixedViewController>(App::Orientation(requested));
    else
        controller = std::make_unique<UlmarDefaultViewController>();
    controller->AssignUlmarView(m_UlmarView);
    return controller;
}

void UlmarAppController::TransitionToViewController(std::unique_ptr<UlmarViewControllerBase> controller) {
    // The view leaves the old controller before the new one takes it. After the swap, the
    // parameter owns the old controller and keeps it alive while the window changes over.
    m_RootController->view = nullptr;
    controller->view = m_UlmarView;
    m_RootController.swap(controller);
    m_Window->SetRootController(m_RootController.get()); // before the old controller is destroyed
    m_UlmarView->LayoutIfNeeded();
}

void UlmarAppController::CheckOrientationRequest() {
    int requested = EngineGetRequestedOrientation();
    if (requested == kAutoRotation) {
        // The flag limits the swap to the first check after auto-rotation was turned on; later
        // checks change nothing.
        if (!m_AutoRotating) {
            TransitionToViewController(CreateRootViewController());
            App::AttemptRotationToDeviceOrientation();
        }
        m_AutoRotating = true;
    } else {
        // An equal request needs no swap, even just after auto-rotation, because the default
        // controller asks the engine anew each time.
        if (requested != m_UlmarView->GetContentOrientation()) OrientUlmar(requested);
        m_AutoRotating = false;
    }
}

void UlmarAppController::OrientUlmar(int orientation) {
    if (m_EngineReady) EngineFinishRendering();
    // WillRotateTo and DidRotate enclose the swap, since the swap lays the view out. The new
    // controller follows the engine's request, not the argument.
    m_UlmarView->WillRotateTo(orientation);
    TransitionToViewController(CreateRootViewController());
    m_UlmarView->DidRotate();
    App::SetStatusBarOrientation(InterfaceOrientationFromScreenOrientation(orientation));
}

void UlmarAppController::UpdateOrientationFromController(App::ViewController& controller) {
    int orientation = ScreenOrientationFromInterfaceOrientation(controller.GetOrientation());
    if (renderDelegate) renderDelegate->OnOrientationChange(orientation);
    OrientUlmar(orientation);
}

void PostMainViewNotification(std::string_view name) { App::PostNotification(name, GetAppRootViewController()); }
