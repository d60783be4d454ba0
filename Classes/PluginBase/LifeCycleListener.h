#pragma once
#include "Platform/App/Notifications.h"

/// Tells a plug-in of the application's life cycle. It overrides the events that it needs.
class LifeCycleListener {
public:
    virtual ~LifeCycleListener() { App::StopObserving(this); }
    virtual void DidFinishLaunching(const App::Notification&) {}
    virtual void DidBecomeActive(const App::Notification&) {}
    virtual void WillResignActive(const App::Notification&) {}
    virtual void DidEnterBackground(const App::Notification&) {}
    virtual void WillEnterForeground(const App::Notification&) {}
    virtual void WillTerminate(const App::Notification&) {}
};
void RegisterLifeCycleListener(LifeCycleListener& listener);

/// Also tells of notifications, URLs and warnings that the system sends to the application.
class AppDelegateListener : public LifeCycleListener {
public:
    virtual void DidRegisterForRemoteNotificationsWithDeviceToken(const App::Notification&) {}
    virtual void DidFailToRegisterForRemoteNotificationsWithError(const App::Notification&) {}
    virtual void DidReceiveRemoteNotification(const App::Notification&) {}
    virtual void DidReceiveLocalNotification(const App::Notification&) {}
    virtual void OnOpenURL(const App::Notification&) {}
    virtual void ApplicationDidReceiveMemoryWarning(const App::Notification&) {}
    virtual void ApplicationSignificantTimeChange(const App::Notification&) {}
    virtual void ApplicationWillChangeStatusBarFrame(const App::Notification&) {}
    virtual void ApplicationWillChangeStatusBarOrientation(const App::Notification&) {}
};
void RegisterAppDelegateListener(AppDelegateListener& listener);

/// Tells a plug-in when the game's view is covered and when it comes back.
class MainViewControllerListener {
public:
    virtual ~MainViewControllerListener();
    virtual void ViewDidDisappear(const App::Notification&) {}
    virtual void ViewWillDisappear(const App::Notification&) {}
    virtual void ViewDidAppear(const App::Notification&) {}
    virtual void ViewWillAppear(const App::Notification&) {}
};
void RegisterMainViewControllerListener(MainViewControllerListener& listener);
void UnregisterMainViewControllerListener(MainViewControllerListener& listener);

// Notifications that the shell posts.
inline constexpr std::string_view kUlmarDidReceiveLocalNotification = "kUlmarDidReceiveLocalNotification";
inline constexpr std::string_view kUlmarDidReceiveRemoteNotification = "kUlmarDidReceiveRemoteNotification";
inline constexpr std::string_view kUlmarDidRegisterForRemoteNotificationsWithDeviceToken =
    "kUlmarDidRegisterForRemoteNotificationsWithDeviceToken";
inline constexpr std::string_view kUlmarDidFailToRegisterForRemoteNotificationsWithError =
    "kUlmarDidFailToRegisterForRemoteNotificationsWithError";
inline constexpr std::string_view kUlmarOnOpenURL = "kUlmarOnOpenURL";
inline constexpr std::string_view kUlmarMainViewWillAppear = "kUlmarMainViewWillAppear";
inline constexpr std::string_view kUlmarMainViewDidAppear = "kUlmarMainViewDidAppear";
inline constexpr std::string_view kUlmarMainViewWillDisappear = "kUlmarMainViewWillDisappear";
inline constexpr std::string_view kUlmarMainViewDidDisappear = "kUlmarMainViewDidDisappear";
inline constexpr std::string_view kUlmarViewWillRotate = "kUlmarViewWillRotate"; // the sender is the view
inline constexpr std::string_view kUlmarViewDidRotate = "kUlmarViewDidRotate";
