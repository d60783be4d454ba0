#pragma once
#include "Platform/App/Application.h"
#include "Platform/App/Machine.h"
#include <atomic>

namespace App {
/// A machine that moves only when it is told to: for tests, and for playing without a display.
///
///     App::SteppedMachine machine;
///     App::Launch(delegate);
///     App::Activate();
///     int finger = machine.PressFinger({100, 200});
///     machine.Step(); // a frame later
///     machine.LiftFinger(finger);
///
/// Its preferences stay in memory unless a file is opened for them.
class SteppedMachine : public Machine {
public:
    explicit SteppedMachine(Size points = {320, 480}, double scale = 2);

    /// With each refresh the clock advances, display links tick, and the main thread's work runs.
    void Step(int refreshes = 1);

    std::atomic<double> time = 1; // in seconds; tests may set it
    Network network = Network::Local;
    double keyboardHeight = 216;
    std::vector<std::string> openedURLs;
    bool idleTimerDisabled = false;

    Screen& ConnectScreen(Size points, double scale = 1);
    void DisconnectScreen(Screen& screen);
    GameController& ConnectController(bool extended = true);
    void Hold(Orientation orientation); // turns the device; the content follows with the next step

    // Fingers on the main screen. Each call dispatches one event.
    int PressFinger(Point point, int taps = 1);
    void MoveFinger(int finger, Point point);
    void LiftFinger(int finger, bool cancel = false);

    double GetTime() const override { return time; }
    Network GetNetwork() const override { return network; }
    bool OpenURL(const std::string& url) override;
    void SetIdleTimerDisabled(bool disabled) override { idleTimerDisabled = disabled; }
    Rect GetKeyboardFrame() const override;

protected:
    void WaitForEvents(double seconds) override; // advances the clock instead of waiting

private:
    void Dispatch(int finger, TouchPhase phase, Point point, int taps = 0);
    std::vector<Point> m_Fingers;
};
} // namespace App
