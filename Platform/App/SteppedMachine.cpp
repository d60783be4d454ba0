/*
 * Runs the application under its caller's control: Step and WaitForEvents move the clock, touches,
 * screens and controllers come from calls, and addresses are recorded instead of opened. A finger
 * is pressed first, and the number returned then serves to move and lift it.
 */
#include "Platform/App/SteppedMachine.h"
#include "Platform/App/Input/TouchDispatcher.h"
#include "Platform/App/MainLoop.h"
#include "Platform/App/Notifications.h"

namespace App {
SteppedMachine::SteppedMachine(Size points, double scale) : Machine(points, scale) {
    device.model = "Stepped";
    device.systemName = "Linux";
    device.systemVersion = "1.0";
    device.languages = {"en"};
}

void SteppedMachine::Step(int refreshes) {
    while (refreshes-- > 0) {
        time += kRefreshInterval;
        Refresh();
    }
}

void SteppedMachine::WaitForEvents(double seconds) {
    // Nothing sleeps: the wait is over at once, with the clock moved on.
    if (seconds > 0) time += seconds;
}

Screen& SteppedMachine::ConnectScreen(Size points, double scale) {
    Screen& screen = *screens.emplace_back(std::make_unique<Screen>(points, scale));
    PostNotification(kScreenDidConnect, &screen);
    return screen;
}

void SteppedMachine::DisconnectScreen(Screen& screen) {
    // The search begins at the second screen, as the first must stay: touches and the keyboard use
    // it.
    auto found = std::find_if(screens.begin() + 1, screens.end(), [&](const auto& s) { return s.get() == &screen; });
    if (found == screens.end()) return;
    // Kept until the end, so that the notification carries a screen that still exists, though it
    // has left the list. The caller's reference is invalid afterwards.
    std::unique_ptr<Screen> gone = std::move(*found);
    screens.erase(found);
    PostNotification(kScreenDidDisconnect, gone.get());
}

GameController& SteppedMachine::ConnectController(bool extended) {
    controllers.push_back(std::make_unique<GameController>());
    controllers.back()->extended = extended;
    return *controllers.back();
}

void SteppedMachine::Hold(Orientation orientation) {
    device.orientation = orientation;
    AttemptRotationToDeviceOrientation();
}

void SteppedMachine::Dispatch(int finger, TouchPhase phase, Point point, int taps) {
    m_Fingers.at(size_t(finger)) = point;
    FingerSample sample = {finger, phase, point, taps};
    DispatchFingers(*screens.front(), {&sample, 1});
}

int SteppedMachine::PressFinger(Point point, int taps) {
    // Numbers are positions in this list, from which lifting removes nothing, so each press gets a
    // new one.
    m_Fingers.push_back(point);
    int finger = int(m_Fingers.size()) - 1;
    Dispatch(finger, TouchPhase::Began, point, taps);
    return finger;
}

void SteppedMachine::MoveFinger(int finger, Point point) { Dispatch(finger, TouchPhase::Moved, point); }

void SteppedMachine::LiftFinger(int finger, bool cancel) {
    Dispatch(finger, cancel ? TouchPhase::Cancelled : TouchPhase::Ended, m_Fingers.at(size_t(finger)));
}

bool SteppedMachine::OpenURL(const std::string& url) {
    openedURLs.push_back(url);
    return true;
}

Rect SteppedMachine::GetKeyboardFrame() const {
    Rect screen = screens.front()->GetBounds();
    // For a screen of 320 x 480 and a height of 216, the frame is 0, 264, 320, 216.
    return {0, screen.height - keyboardHeight, screen.width, keyboardHeight};
}
} // namespace App
