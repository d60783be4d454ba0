/*
 * Drives the application: Begin launches it and shows its views once, then RunUntilRefreshed
 * alternates between waiting for events and running due work until a refresh is due. Machines
 * stack up through s_Current and m_Before, and the free functions at the end answer from the top
 * one. Only Run adds Terminate at the end.
 */
#include "Platform/App/Machine.h"
#include "Platform/App/Application.h"
#include "Platform/App/Clock.h"
#include "Platform/App/Input/TouchDispatcher.h"
#include "Platform/App/MainLoop.h"
#include "Platform/App/Services/Alert.h"
#include "Platform/App/Services/Notice.h"
#include <algorithm>
#include <cassert>
#include <chrono>
#include <thread>

namespace App {
static std::atomic<Machine*> s_Current; // atomic, as any thread may ask for the time

Machine& Machine::Current() {
    // Threads that find no machine at the same time meet at the static, whose initialization C++
    // runs only once.
    if (!s_Current) {
        [[maybe_unused]] static Machine* s_Bare = new Machine; // makes itself current, and stays for good
    }
    return *s_Current;
}

Machine::Machine(Size points, double scale) : m_Before(s_Current.exchange(this)) {
    screens.push_back(std::make_unique<Screen>(points, scale));
}

Machine::~Machine() {
    assert(s_Current == this && "machines end in the reverse order");
    motion.Stop();
    ForgetTouches();
    ForgetMainThreadWork();
    ForgetAlerts();
    ForgetNotices();
    ForgetApplication();
    // Restored last, as work destroyed above may still call Current(), which would make a bare
    // machine if m_Before is null.
    s_Current = m_Before;
}

void Machine::Run(ApplicationDelegate& delegate) {
    Begin(delegate);
    while (!m_Ended) RunUntilRefreshed();
    Terminate();
}

void Machine::Begin(ApplicationDelegate& delegate) {
    Launch(delegate);
    Activate();
    LayOutWindows();
    ShowViews(); // something to see until the application's first frame
    m_NextRefresh = GetTime();
}

void Machine::RunUntilRefreshed() {
    while (!m_Ended) {
        WaitForEvents(m_NextRefresh - GetTime());
        RunDueWork();
        if (double now = GetTime(); now >= m_NextRefresh) {
            // Due at 10.000 and run at 10.002, the next refresh is at 10.017, so small delays
            // don't add up. Run at 10.100, the next is due at 10.100: one follows at once, not the
            // whole backlog.
            m_NextRefresh = std::max(m_NextRefresh + kRefreshInterval, now); // skips overdue refreshes
            return Refresh();
        }
    }
}

void Machine::Refresh() {
    RefreshScreens();
    // In the other order, work that the ticks request would miss this refresh's ShowViews.
    RunDueWork(); // the application draws its frame as such work
    LayOutWindows();
    ShowViews();
}

void Machine::WaitForEvents(double seconds) {
    if (seconds > 0) std::this_thread::sleep_for(std::chrono::duration<double>(seconds));
}

double Machine::GetTime() const {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

Rect Machine::GetKeyboardFrame() const {
    Rect screen = screens.front()->GetBounds();
    return {0, screen.height, screen.width, 0};
}

double GetTime() { return Machine::Current().GetTime(); }
Preferences& GetPreferences() { return Machine::Current().preferences; }
MotionSensors& GetMotionSensors() { return Machine::Current().motion; }
const Property& GetBundleInfo() { return Machine::Current().bundleInfo; }
Screen& GetMainScreen() { return *Machine::Current().screens.front(); }

const std::vector<std::unique_ptr<Screen>>& GetScreens() { return Machine::Current().screens; }
const std::vector<std::unique_ptr<GameController>>& GetGameControllers() { return Machine::Current().controllers; }
} // namespace App
