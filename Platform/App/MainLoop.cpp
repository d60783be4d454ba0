#include "Platform/App/MainLoop.h"
#include "Platform/App/Clock.h"
#include "Platform/App/Machine.h"
#include <algorithm>
#include <mutex>

namespace App {
namespace {
struct Work {
    double due;
    std::function<void()> function;
};
std::mutex s_Mutex;
std::vector<Work> s_Work;
std::vector<DisplayLink*> s_Links;
} // namespace

void RunOnMainThread(std::function<void()> work, double delaySeconds) {
    {
        std::lock_guard lock(s_Mutex);
        s_Work.push_back({delaySeconds > 0 ? GetTime() + delaySeconds : 0, std::move(work)});
    }
    Machine::Current().Wake();
}

void RunDueWork() {
    double now = GetTime();
    std::vector<Work> due;
    {
        std::lock_guard lock(s_Mutex);
        auto later = std::stable_partition(s_Work.begin(), s_Work.end(), [now](const Work& w) { return w.due <= now; });
        due.assign(std::move_iterator(s_Work.begin()), std::move_iterator(later));
        s_Work.erase(s_Work.begin(), later);
    }
    std::stable_sort(due.begin(), due.end(), [](const Work& a, const Work& b) { return a.due < b.due; });
    for (Work& work : due) work.function();
}

void ForgetMainThreadWork() {
    std::lock_guard lock(s_Mutex);
    s_Work.clear();
}

DisplayLink::DisplayLink(std::function<void()> tick) : m_Tick(std::move(tick)) { s_Links.push_back(this); }
DisplayLink::~DisplayLink() { std::erase(s_Links, this); }

void RefreshScreens() {
    for (DisplayLink* link : std::vector(s_Links)) {
        if (std::find(s_Links.begin(), s_Links.end(), link) == s_Links.end()) continue; // a tick removed it
        if (++link->m_Refreshes < link->frameInterval) continue;
        link->m_Refreshes = 0;
        if (!link->paused) link->m_Tick();
    }
}
} // namespace App
