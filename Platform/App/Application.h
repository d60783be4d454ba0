#pragma once
#include "Platform/App/Input/DeskEvent.h"
#include "Platform/App/Property.h"
#include "Platform/App/Screen.h"
#include "Platform/App/ViewController.h"

namespace App {
/// The notification by which the user started the application, if it was one.
struct LaunchOptions {
    Property localNotification, remoteNotification;
};

/// Gets the events of the application's life, and what the system sends. The caller of Launch owns it, and keeps it
/// until Terminate. No machine here sends memory warnings, notifications or URLs.
class ApplicationDelegate {
public:
    virtual ~ApplicationDelegate() = default;
    virtual void DidFinishLaunching(const LaunchOptions&) = 0;
    virtual void DidBecomeActive() {}
    virtual void WillResignActive() {}
    virtual void DidEnterBackground() {}
    virtual void WillEnterForeground() {}
    virtual void DidReceiveMemoryWarning() {}
    virtual void WillTerminate() {}

    virtual void DidReceiveLocalNotification(const Property&) {}
    virtual void DidReceiveRemoteNotification(const Property& /*payload*/) {}
    virtual void DidRegisterForRemoteNotifications(const Property::Data& /*token*/) {}
    virtual void DidFailToRegisterForRemoteNotifications(const std::string& /*error*/) {}
    virtual void OpenURL(const std::string& /*url*/, const Property& /*sourceApplication*/, const Property& /*note*/) {}

    virtual void KeyChanged(const char* /*name, as in "left shift"*/, bool /*pressed*/) {}
    virtual void DidReceiveDeskEvent(const DeskEvent&) {}
};

// The application's life, called by machines. Each step tells the delegate, then posts a notification.
void Launch(ApplicationDelegate& delegate, const LaunchOptions& options = {});
void Activate(); // also ends the background state
void Deactivate();
void EnterBackground(); // deactivates first
void Terminate();
void ForgetApplication();           // called when the machine is destroyed
ApplicationDelegate* GetDelegate(); // null except between Launch and Terminate

const Property& GetBundleInfo(); // the bundle's Info.plist; none without such a file

bool IsIdleTimerDisabled(); // true keeps the screen on without input
void SetIdleTimerDisabled(bool disabled);

/// View controllers choose whether it is hidden. Machines that draw none report a frame all the same.
struct StatusBar {
    Rect frame; // empty while hidden
    Orientation orientation = Orientation::Portrait;
    bool hidden = true;
    StatusBarStyle style = StatusBarStyle::Default;
};
const StatusBar& GetStatusBar();
void SetStatusBarHidden(bool hidden);
void SetStatusBarStyle(StatusBarStyle style);
void SetStatusBarOrientation(Orientation orientation);

/// Opens an address in the program that the user has chosen for it. Returns false if that can't be started.
bool OpenURL(const std::string& url);
} // namespace App
