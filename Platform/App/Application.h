#pragma once
#include "Platform/App/Input/DeskEvent.h"
#include "Platform/App/Property.h"
#include "Platform/App/Screen.h"
#include "Platform/App/ViewController.h"

namespace App {
/// What started the application, besides the user: the notification that was opened, if one was.
struct LaunchOptions {
    Property localNotification, remoteNotification;
};

/// Hears how the application fares. Its owner makes it before the application runs.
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

// Machines take the application through its life. Each step tells the delegate, then whoever observes it.
void Launch(ApplicationDelegate& delegate, const LaunchOptions& options = {});
void Activate(); // from the background, if it was there
void Deactivate();
void EnterBackground(); // which deactivates first
void Terminate();
void WarnOfLowMemory();
void ForgetApplication();           // when its machine goes
ApplicationDelegate* GetDelegate(); // between Launch and Terminate

const Property& GetBundleInfo(); // Info.plist of the bundle; none when it has no such file

bool IsIdleTimerDisabled(); // the screen then stays on without input
void SetIdleTimerDisabled(bool disabled);

/// Controllers choose whether there is one. Machines without one leave its place free all the same.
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

/// Hands an address to the user's own programs. False when none takes it.
bool OpenURL(const std::string& url);
} // namespace App
