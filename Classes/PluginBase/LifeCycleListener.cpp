#include "Classes/PluginBase/LifeCycleListener.h"

template <class Listener>
static void Forward(std::string_view name, Listener& listener, void (Listener::*message)(const App::Notification&)) {
    App::Observe(name, &listener, [&listener, message](const App::Notification& n) { (listener.*message)(n); });
}

void RegisterLifeCycleListener(LifeCycleListener& listener) {
    Forward(App::kDidFinishLaunching, listener, &LifeCycleListener::DidFinishLaunching);
    Forward(App::kDidBecomeActive, listener, &LifeCycleListener::DidBecomeActive);
    Forward(App::kWillResignActive, listener, &LifeCycleListener::WillResignActive);
    Forward(App::kDidEnterBackground, listener, &LifeCycleListener::DidEnterBackground);
    Forward(App::kWillEnterForeground, listener, &LifeCycleListener::WillEnterForeground);
    Forward(App::kWillTerminate, listener, &LifeCycleListener::WillTerminate);
}

void RegisterAppDelegateListener(AppDelegateListener& listener) {
    using Type = AppDelegateListener;
    RegisterLifeCycleListener(listener);
    Forward(kUlmarDidRegisterForRemoteNotificationsWithDeviceToken, listener,
            &Type::DidRegisterForRemoteNotificationsWithDeviceToken);
    Forward(kUlmarDidFailToRegisterForRemoteNotificationsWithError, listener,
            &Type::DidFailToRegisterForRemoteNotificationsWithError);
    Forward(kUlmarDidReceiveRemoteNotification, listener, &Type::DidReceiveRemoteNotification);
    Forward(kUlmarDidReceiveLocalNotification, listener, &Type::DidReceiveLocalNotification);
    Forward(kUlmarOnOpenURL, listener, &Type::OnOpenURL);
    Forward(App::kDidReceiveMemoryWarning, listener, &Type::ApplicationDidReceiveMemoryWarning);
    Forward(App::kSignificantTimeChange, listener, &Type::ApplicationSignificantTimeChange);
    Forward(App::kWillChangeStatusBarFrame, listener, &Type::ApplicationWillChangeStatusBarFrame);
    Forward(App::kWillChangeStatusBarOrientation, listener, &Type::ApplicationWillChangeStatusBarOrientation);
}

MainViewControllerListener::~MainViewControllerListener() { UnregisterMainViewControllerListener(*this); }

void RegisterMainViewControllerListener(MainViewControllerListener& listener) {
    Forward(kUlmarMainViewDidDisappear, listener, &MainViewControllerListener::ViewDidDisappear);
    Forward(kUlmarMainViewWillDisappear, listener, &MainViewControllerListener::ViewWillDisappear);
    Forward(kUlmarMainViewDidAppear, listener, &MainViewControllerListener::ViewDidAppear);
    Forward(kUlmarMainViewWillAppear, listener, &MainViewControllerListener::ViewWillAppear);
}

void UnregisterMainViewControllerListener(MainViewControllerListener& listener) { App::StopObserving(&listener); }
