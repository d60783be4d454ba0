#include "Runtime/Objects/Messages/DelayedCallManager.h"
#include "Runtime/Objects/InstanceIDMap.h"
#include "Runtime/Transfer/Transfer.h"
#include <algorithm>
#include <cmath>

template <class Kind> void DelayedCallManager::Transfer(Kind& transfer) { Super::Transfer(transfer); }
IMPLEMENT_TRANSFER(DelayedCallManager)

DelayedCallManager& GetDelayedCallManager() {
    return *GetManagerInSlot<DelayedCallManager>(ManagerSlot::DelayedCallManager);
}

DelayedCallManager::~DelayedCallManager() {
    while (!m_Calls.empty()) Finish(m_Calls.begin());
}

void DelayedCallManager::SetTime(double now, int frame) { m_Now = now, m_Frame = frame; }

void DelayedCallManager::QueueDelayedCall(Callback callback, Object& object, void* userData, Cleanup cleanup,
                                          unsigned modes, double delay, double repeatRate) {
    if (std::isnan(delay)) delay = 0;               // it has no place among the others
    double due = m_Now + (delay == 0 ? -1 : delay); // without a delay it goes before those that have waited
    std::pair<const double, Call> value(due, {callback, object.GetInstanceID(), userData, cleanup, modes,
                                              std::max(due, m_Now), repeatRate, m_Frame, m_PassCount, false, false});
    Calls::iterator call;
    if (m_FreeCalls.empty())
        call = m_Calls.insert(value);
    else {
        m_FreeCalls.back().key() = due;
        m_FreeCalls.back().mapped() = value.second;
        call = m_Calls.insert(std::move(m_FreeCalls.back()));
        m_FreeCalls.pop_back();
    }
    if (m_FreeEntries.empty())
        m_CallsOfObjects.emplace(object.GetInstanceID(), call);
    else {
        m_FreeEntries.back().key() = object.GetInstanceID();
        m_FreeEntries.back().mapped() = call;
        m_CallsOfObjects.insert(std::move(m_FreeEntries.back()));
        m_FreeEntries.pop_back();
    }
}

DelayedCallManager::CallsOfObjects::iterator DelayedCallManager::FindEntry(Calls::iterator call) {
    auto entry = m_CallsOfObjects.equal_range(call->second.object).first;
    while (entry->second != call) ++entry;
    return entry;
}

/// Out of everything before its clean-up runs, which may queue and cancel more.
void DelayedCallManager::Finish(Calls::iterator call) {
    for (Pass* pass = m_Passes; pass; pass = pass->outer)
        if (pass->next == call) ++pass->next;
    m_FreeEntries.push_back(m_CallsOfObjects.extract(FindEntry(call)));
    auto [callback, object, userData, cleanup, modes, start, repeatRate, frame, pass, isRunning, isCancelled] =
        call->second;
    m_FreeCalls.push_back(m_Calls.extract(call));
    if (cleanup) cleanup(userData);
}

void DelayedCallManager::CancelMatchingCalls(const Object& object, Callback callback, Match match, void* wanted) {
    auto find = [&] {
        auto [entry, end] = m_CallsOfObjects.equal_range(object.GetInstanceID());
        for (; entry != end; ++entry) {
            Call& call = entry->second->second;
            if (call.callback == callback && !call.isCancelled && (!match || match(call.userData, wanted)))
                return entry->second;
        }
        return m_Calls.end();
    };
    for (auto call = find(); call != m_Calls.end(); call = find()) {
        if (call->second.isRunning)
            call->second.isCancelled = true; // its user data is in use
        else
            Finish(call);
    }
}

void DelayedCallManager::Reschedule(Calls::iterator call, double due) {
    for (Pass* pass = m_Passes; pass; pass = pass->outer)
        if (pass->next == call) ++pass->next;
    auto entry = FindEntry(call);
    auto node = m_Calls.extract(call);
    node.key() = due;
    entry->second = call = m_Calls.insert(std::move(node));
    for (Pass* pass = m_Passes; pass; pass = pass->outer)
        if (pass->next == m_Calls.end() || due < pass->next->first) pass->next = call;
}

void DelayedCallManager::Update(unsigned modes) {
    const double now = m_Now;
    const uint64_t thisPass = ++m_PassCount;
    Pass pass{m_Calls.begin(), m_Passes};
    m_Passes = &pass;
    while (pass.next != m_Calls.end() && pass.next->first <= now) {
        Calls::iterator current = pass.next++;
        Call& call = current->second;
        if (call.pass >= thisPass || call.isRunning || !(call.modes & modes) ||
            (call.modes & kWaitForNextFrame && call.frame == m_Frame))
            continue;
        Object* object = InstanceIDMap::Find(call.object);
        if (object) {
            call.isRunning = true;
            call.callback(object, call.userData);
            call.isRunning = false;
        }
        if (!object || call.repeatRate <= 0 || call.isCancelled || object->IsDestroyed()) {
            Finish(current);
            continue;
        }
        call.start += call.repeatRate; // it keeps its beat: after a long frame it runs more than once
        call.frame = m_Frame;
        Reschedule(current, call.start);
    }
    m_Passes = pass.outer;
}
