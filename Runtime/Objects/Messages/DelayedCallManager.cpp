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
    while (m_End.next != &m_End) Finish(*m_End.next);
}

void DelayedCallManager::SetTime(double now, int frame) {
    m_Now = now;
    m_Frame = frame;
}

// ---- the lists

/// Inserts the call behind all that are due earlier or at the same time.
void DelayedCallManager::Insert(Call& call) {
    if (m_LatestTime == m_Times.end() || m_LatestTime->first != call.due) {
        const auto later = m_Times.lower_bound(call.due);
        Call* lastBefore = later == m_Times.begin() ? &m_End : std::prev(later)->second;
        m_LatestTime = m_Times.try_emplace(later, call.due, lastBefore);
    }
    call.previous = std::exchange(m_LatestTime->second, &call);
    call.next = call.previous->next;
    call.previous->next = call.next->previous = &call;
}

void DelayedCallManager::Remove(Call& call) {
    for (Pass* pass = m_Passes; pass; pass = pass->outer)
        if (pass->next == &call) pass->next = call.next;
    auto isOfSameTime = [&](const Call* other) { return other != &m_End && other->due == call.due; };
    if (!isOfSameTime(call.next)) {
        const auto time = m_Times.find(call.due);
        if (isOfSameTime(call.previous)) {
            time->second = call.previous;
        } else {
            if (m_LatestTime == time) m_LatestTime = m_Times.end();
            m_Times.erase(time);
        }
    }
    call.previous->next = call.next;
    call.next->previous = call.previous;
}

/// Instance IDs grow in steps of 2, so the lowest bit is dropped.
DelayedCallManager::Call*& DelayedCallManager::GetBucket(InstanceID object) {
    return m_Buckets[uint32_t(object) >> 1 & (m_Buckets.size() - 1)];
}

void DelayedCallManager::AddToBucket(Call& call) {
    Call*& first = GetBucket(call.object);
    call.nextInBucket = first;
    call.bucketLink = &first;
    if (first) first->bucketLink = &call.nextInBucket;
    first = &call;
}

void DelayedCallManager::GrowBuckets() {
    m_Buckets.assign(m_Buckets.size() * 2, nullptr);
    for (Call* call = m_End.next; call != &m_End; call = call->next) AddToBucket(*call);
}

// ---- queueing and cancelling

void DelayedCallManager::QueueDelayedCall(Callback callback, Object& object, void* userData, Cleanup cleanup,
                                          unsigned modes, double delay, double repeatRate) {
    if (std::isnan(delay)) delay = 0;                     // NaN has no place in the order
    const double due = m_Now + (delay == 0 ? -1 : delay); // calls without a delay run before delayed ones
    if (m_CallCount++ == m_Buckets.size()) GrowBuckets();
    Call* call = m_FreeCalls ? std::exchange(m_FreeCalls, m_FreeCalls->next) : &m_Memory.emplace_back();
    *call = {.callback = callback,
             .userData = userData,
             .cleanup = cleanup,
             .due = due,
             .start = std::max(due, m_Now),
             .repeatRate = repeatRate,
             .pass = m_PassCount,
             .object = object.GetInstanceID(),
             .frame = m_Frame,
             .modes = modes};
    Insert(*call);
    AddToBucket(*call);
}

/// Unlinks the call before its cleanup runs, which may queue and cancel others.
void DelayedCallManager::Finish(Call& call) {
    Remove(call);
    *call.bucketLink = call.nextInBucket;
    if (call.nextInBucket) call.nextInBucket->bucketLink = call.bucketLink;
    --m_CallCount;
    call.next = std::exchange(m_FreeCalls, &call);
    void* const userData = call.userData;
    if (call.cleanup) call.cleanup(userData);
}

void DelayedCallManager::CancelMatchingCalls(const Object& object, Callback callback, Match match, void* wanted) {
    const InstanceID id = object.GetInstanceID();
    auto find = [&]() -> Call* {
        for (Call* call = GetBucket(id); call; call = call->nextInBucket)
            if (call->object == id && call->callback == callback && !call->isCancelled &&
                (!match || match(call->userData, wanted)))
                return call;
        return nullptr;
    };
    while (Call* call = find()) {
        if (call->isRunning)
            call->isCancelled = true; // Update finishes it after the callback, which still uses the user data
        else
            Finish(*call);
    }
}

bool DelayedCallManager::HasDueCall(const Object& object, Callback callback) {
    const InstanceID id = object.GetInstanceID();
    for (Call* call = GetBucket(id); call; call = call->nextInBucket)
        if (call->object == id && call->callback == callback && call->due <= m_Now) return true;
    return false;
}

// ---- running

void DelayedCallManager::Update(unsigned modes) {
    const double now = m_Now;
    const uint64_t thisPass = ++m_PassCount;
    Pass pass{m_End.next, m_Passes, modes};
    m_Passes = &pass;
    while (pass.next != &m_End && pass.next->due <= now) {
        Call& call = *pass.next;
        pass.next = call.next;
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
            Finish(call);
            continue;
        }
        call.start += call.repeatRate; // a fixed rate: after a long frame it runs more than once
        call.frame = m_Frame;
        Remove(call);
        call.due = call.start;
        Insert(call);
        for (Pass* each = m_Passes; each; each = each->outer) // it may be due again in the running passes
            if (each->next == &m_End || call.due < each->next->due) each->next = &call;
    }
    m_Passes = pass.outer;
}
