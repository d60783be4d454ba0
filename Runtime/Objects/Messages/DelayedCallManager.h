#pragma once
#include "Runtime/Objects/Managers/GameManager.h"
#include <deque>
#include <map>
#include <memory_resource>

/// In which passes of a frame a delayed call may run.
enum DelayedCallMode : unsigned {
    kRunInFixedUpdate = 1, // after each fixed step
    kRunInUpdate = 2,      // after Update and after LateUpdate
    kRunAtFrameStart = 4,  // before the fixed steps
    kWaitForNextFrame = 8, // not in the frame in which it was queued
    kRunAfterLevelLoad = 16,
    kRunAfterRendering = 32,
    kRunInAnyPass = kRunInFixedUpdate | kRunInUpdate | kRunAtFrameStart | kRunAfterLevelLoad | kRunAfterRendering
};

/// Calls functions for an object later, once or repeatedly. Calls of a destroyed object are dropped.
class DelayedCallManager : public GlobalGameManager {
    ENGINE_CLASS(DelayedCallManager, GlobalGameManager, 7)
public:
    using Callback = void (*)(Object* object, void* userData);
    using Cleanup = void (*)(void* userData); // runs once when the call has finished or is cancelled
    using Match = bool (*)(void* userData, void* wanted);

    void QueueDelayedCall(Callback callback, Object& object, void* userData, Cleanup cleanup, unsigned modes,
                          double delay, double repeatRate = 0);
    /// Removes the object's calls of that callback, or those of them that match; a call that is running won't repeat.
    void CancelMatchingCalls(const Object& object, Callback callback, Match match = nullptr, void* wanted = nullptr);

    bool HasDueCall(const Object& object, Callback callback);
    bool IsInPass(unsigned modes) const { return m_Passes && m_Passes->modes & modes; }

    void SetTime(double now, int frame); // called by the player when time advances; in seconds
    void Update(unsigned modes);         // runs what is due; calls queued meanwhile wait for the next pass
    ~DelayedCallManager() override;

private:
    /// A call is in two linked lists: that of all calls, in the order in which they run, and its object's bucket.
    struct Call {
        Callback callback = nullptr;
        void* userData = nullptr;
        Cleanup cleanup = nullptr;
        double due = 0;        // its place in the order
        double start = 0;      // from which the next repetition counts
        double repeatRate = 0; // seconds from one repetition to the next; 0 for a single call
        uint64_t pass = 0;     // number of the pass in which it was queued
        InstanceID object = 0;
        int frame = 0; // in which it was queued or last ran
        unsigned modes = 0;
        bool isRunning = false, isCancelled = false;

        Call *previous = nullptr, *next = nullptr;
        Call *nextInBucket = nullptr, **bucketLink = nullptr; // bucketLink: the pointer that points here
    };
    struct Pass {
        Call* next;
        Pass* outer;
        unsigned modes;
    };
    void Insert(Call& call);
    void Remove(Call& call);
    Call*& GetBucket(InstanceID object);
    void AddToBucket(Call& call);
    void GrowBuckets();
    void Finish(Call& call);

    Call m_End = {.previous = &m_End, .next = &m_End}; // sentinel: before the first call and after the last
    // The last call of each due time: the next call for that time goes behind it. Entries come and go every frame, so a
    // pool keeps their memory.
    std::pmr::unsynchronized_pool_resource m_TimesMemory;
    std::pmr::map<double, Call*> m_Times{&m_TimesMemory};
    std::pmr::map<double, Call*>::iterator m_LatestTime = m_Times.end(); // where the latest call was inserted

    std::vector<Call*> m_Buckets = std::vector<Call*>(64); // hashed by the object's ID; the size is a power of two
    size_t m_CallCount = 0;
    std::deque<Call> m_Memory;
    Call* m_FreeCalls = nullptr; // linked by next

    Pass* m_Passes = nullptr;
    double m_Now = 0;
    int m_Frame = 0;
    uint64_t m_PassCount = 0;
};
DelayedCallManager& GetDelayedCallManager();
