/*
 * Keeps the main loop's two lists: work requested by threads, and display links that count
 * refreshes. RunDueWork takes requests out one by one under s_Mutex but calls them with it
 * released, so that work can request more work. The links have no lock and must stay on one
 * thread.
 */
#include "Platform/App/MainLoop.h"
#include "Platform/App/Clock.h"
#include "Platform/App/Machine.h"
#include <algorithm>
#include <cassert>
#include <mutex>

namespace App {
namespace {
struct Work {
    double due;
    uint64_t number; // the request's sequence number
    std::function<void()> function;
};
std::mutex s_Mutex;
std::vector<Work>& s_Work = *new std::vector<Work>; // never destroyed: other statics may leave work at their end
uint64_t s_LastNumber;

std::vector<DisplayLink*> s_Links; // null where a link was destroyed during RefreshScreens
bool s_Walking;
} // namespace

void RunOnMainThread(std::function<void()> work, double delaySeconds) {
    // Without a delay the time is 0, so that such requests tie and run in the order they came.
    double due = delaySeconds > 0 ? GetTime() + delaySeconds : 0;
    {
        std::lock_guard lock(s_Mutex);
        s_Work.push_back({due, ++s_LastNumber, std::move(work)});
    }
    Machine::Current().Wake();
}

/// Takes out the work that was due first, among the requests up to lastNumber. Null if none is due.
static std::function<void()> TakeWork(double now, uint64_t lastNumber) {
    std::lock_guard lock(s_Mutex);
    auto first = s_Work.end();
    // The strict < keeps the earlier request among equal times: of the due times 0, 5, 0, at time
    // 6, the first is taken, then the third, then the second.
    for (auto work = s_Work.begin(); work != s_Work.end(); ++work)
        if (work->due <= now && work->number <= lastNumber && (first == s_Work.end() || work->due < first->due))
            first = work;
    if (first == s_Work.end()) return nullptr;
    std::function<void()> function = std::move(first->function);
    s_Work.erase(first);
    return function;
}

void RunDueWork() {
    double now = GetTime();
    uint64_t lastNumber;
    {
        // Work that requests itself again gets a higher number and waits for the next pass;
        // otherwise the loop below might never end.
        std::lock_guard lock(s_Mutex);
        lastNumber = s_LastNumber;
    }
    while (auto work = TakeWork(now, lastNumber)) work();
}

void ForgetMainThreadWork() {
    std::lock_guard lock(s_Mutex);
    s_Work.clear();
}

DisplayLink::DisplayLink(std::function<void()> tick) : m_Tick(std::move(tick)) { s_Links.push_back(this); }

DisplayLink::~DisplayLink() {
    // During a walk, erasing would shift the later links and make RefreshScreens skip one.
    std::replace(s_Links.begin(), s_Links.end(), this, static_cast<DisplayLink*>(nullptr));
    if (!s_Walking) std::erase(s_Links, nullptr);
}

void RefreshScreens() {
    assert(!s_Walking && "a display link must not run the main loop");
    s_Walking = true;
    // Goes by index, as a tick may add a link and so move the vector's storage.
    for (size_t i = 0; i < s_Links.size(); ++i) {
        DisplayLink* link = s_Links[i];
        // An interval of 3 counts 1, 2, then ticks at 3 and starts over, paused or not.
        if (!link || ++link->m_Refreshes < link->frameInterval) continue;
        link->m_Refreshes = 0;
        if (!link->paused) link->m_Tick();
    }
    s_Walking = false;
    std::erase(s_Links, nullptr);
}
} // namespace App
