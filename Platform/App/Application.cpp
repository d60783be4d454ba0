/*
 * Keeps the application's life as a single stage, and announces each change of it to the delegate
 * and to observers of notifications. The stage, the delegate, the status bar and the idle timer
 * flag are statics that these functions share. Launch has to come first, because at Stage::None
 * the other steps do nothing. A step that doesn't fit the current stage is ignored, so machines
 * may repeat one.
 */
#include "Platform/App/Application.h"
#include "Platform/App/Machine.h"
#include "Platform/App/Notifications.h"

namespace App {
enum class Stage { None, Inactive, Active, Background };
static ApplicationDelegate* s_Delegate;
static Stage s_Stage;
static StatusBar s_StatusBar;
static bool s_IdleTimerDisabled;

void Launch(ApplicationDelegate& delegate, const LaunchOptions& options) {
    s_Delegate = &delegate;
    s_Stage = Stage::Inactive;
    // The delegate and the stage are set by now, so the delegate can already use GetDelegate or
    // call Activate from here.
    delegate.DidFinishLaunching(options);
    PostNotification(kDidFinishLaunching);
}

static void Tell(void (ApplicationDelegate::*message)(), std::string_view notification) {
    if (s_Delegate) (s_Delegate->*message)();
    PostNotification(notification);
}

void Activate() {
    // Coming from the background sends two messages, WillEnterForeground and then DidBecomeActive;
    // from Inactive only the second is sent.
    if (s_Stage == Stage::Background)
        Tell(&ApplicationDelegate::WillEnterForeground, kWillEnterForeground);
    else if (s_Stage != Stage::Inactive)
        return;
    s_Stage = Stage::Active;
    Tell(&ApplicationDelegate::DidBecomeActive, kDidBecomeActive);
}

void Deactivate() {
    if (s_Stage != Stage::Active) return;
    // Changed before anyone is told, so a nested call to Deactivate finds the new stage and
    // returns.
    s_Stage = Stage::Inactive;
    Tell(&ApplicationDelegate::WillResignActive, kWillResignActive);
}

void EnterBackground() {
    Deactivate();
    // An active application is Inactive by now. What is turned away here is one that wasn't
    // launched or is in the background already.
    if (s_Stage != Stage::Inactive) return;
    s_Stage = Stage::Background;
    Tell(&ApplicationDelegate::DidEnterBackground, kDidEnterBackground);
}

void Terminate() {
    if (s_Stage == Stage::None) return;
    // An active application thus gets WillResignActive, DidEnterBackground and WillTerminate, in
    // this order; one in the background gets only the last.
    EnterBackground();
    s_Stage = Stage::None;
    Tell(&ApplicationDelegate::WillTerminate, kWillTerminate);
    // Cleared last, since Tell still needs it for WillTerminate.
    s_Delegate = nullptr;
}

void ForgetApplication() {
    s_Delegate = nullptr;
    s_Stage = Stage::None;
    s_StatusBar = {};
    s_IdleTimerDisabled = false;
}

ApplicationDelegate* GetDelegate() { return s_Delegate; }

bool IsIdleTimerDisabled() { return s_IdleTimerDisabled; }
void SetIdleTimerDisabled(bool disabled) {
    s_IdleTimerDisabled = disabled;
    Machine::Current().SetIdleTimerDisabled(disabled);
}

const StatusBar& GetStatusBar() { return s_StatusBar; }
void SetStatusBarHidden(bool hidden) {
    if (hidden == s_StatusBar.hidden) return;
    // Posted before the change, so observers that call GetStatusBar still see the old frame.
    PostNotification(kWillChangeStatusBarFrame);
    s_StatusBar.hidden = hidden;
    s_StatusBar.frame = hidden ? Rect() : Rect{0, 0, GetMainScreen().GetBounds().width, 20};
}
void SetStatusBarStyle(StatusBarStyle style) { s_StatusBar.style = style; }
void SetStatusBarOrientation(Orientation orientation) {
    if (orientation == s_StatusBar.orientation) return;
    PostNotification(kWillChangeStatusBarOrientation);
    s_StatusBar.orientation = orientation;
}

bool OpenURL(const std::string& url) { return Machine::Current().OpenURL(url); }
} // namespace App
