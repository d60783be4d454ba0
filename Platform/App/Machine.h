#pragma once
#include "Platform/App/Device.h"
#include "Platform/App/Input/DeskEvent.h"
#include "Platform/App/Input/GameController.h"
#include "Platform/App/Input/Motion.h"
#include "Platform/App/Input/TextInput.h"
#include "Platform/App/Screen.h"
#include "Platform/App/System/Preferences.h"
#include <atomic>
#include <memory>

namespace App {
class ApplicationDelegate;

/// What the application runs on: clock, screens, input. The machine made last is the current one; destroying it also
/// clears the application's state. The base class has an invisible screen and the real clock, and is made on demand
/// when there is no other. Machines, screens and views belong to the main thread, unless a comment names other threads.
class Machine {
public:
    explicit Machine(Size points = {320, 480}, double scale = 2);
    virtual ~Machine();
    Machine(const Machine&) = delete;
    Machine& operator=(const Machine&) = delete;
    static Machine& Current();

    std::vector<std::unique_ptr<Screen>> screens; // at least the main one
    std::vector<std::unique_ptr<GameController>> controllers;
    InputDevices inputDevices;
    MotionSensors motion;
    Preferences preferences;
    Device device;
    Property bundleInfo; // the bundle's Info.plist

    /// Runs the application from its launch to its end.
    void Run(ApplicationDelegate& delegate);
    void Begin(ApplicationDelegate& delegate); // Run in two steps, for callers with work between the frames
    void RunUntilRefreshed();
    void End() { m_Ended = true; } // makes Run return soon; safe in a signal handler

    virtual double GetTime() const;
    virtual Network GetNetwork() const;
    virtual bool OpenURL(const std::string& url);
    virtual void SetIdleTimerDisabled(bool) {}
    /// The mouse's pointer over the window. A locked one is hidden and can't leave: only its movements are reported.
    virtual void SetPointer(bool /*visible*/, bool /*locked*/) {}
    virtual void SendPointer() {}                  // tells the application where it is
    virtual void Wake() {}                         // ends WaitForEvents early; any thread may call
    virtual void ShowKeyboard(const TextInput*) {} // null hides it
    virtual Rect GetKeyboardFrame() const;
    /// An input method lists its candidates beside this part of the window, where the text is composed.
    virtual void PlaceCandidates(const Rect&) {}
    /// Whether the application has a text field of its own that shows what is composed.
    virtual void SetShowsComposition(bool) {}

protected:
    virtual void WaitForEvents(double seconds); // and handles them; may return early
    virtual void ShowViews() {}
    void Refresh(); // one refresh of the screens, with the frame that it brings

private:
    std::atomic<bool> m_Ended = false;
    double m_NextRefresh = 0;
    Machine* m_Before;
};
} // namespace App
