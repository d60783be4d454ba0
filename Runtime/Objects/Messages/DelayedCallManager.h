#pragma once
#include "Runtime/Objects/Managers/GameManager.h"
#include <map>
#include <unordered_map>

/// In which passes of a frame a delayed call may run.
enum DelayedCallMode : unsigned {
    kRunInFixedUpdate = 1, // after each fixed step
    kRunInUpdate = 2,      // after Update and after LateUpdate
    kRunAtFrameStart = 4,  // before the fixed steps
    kWaitForNextFrame = 8, // not in the frame in which it was queued
    kRunAfterLevelLoad = 16,
    kRunAfterRendering = 32,
    kRunInAnyPass = 1 | 2 | 4 | 16 | 32
};

/// Functions that are called for an object later, perhaps again and again. Calls of an object that is gone are dropped.
class DelayedCallManager : public GlobalGameManager {
    ENGINE_CLASS(DelayedCallManager, GlobalGameManager, 7)
public:
    using Callback = void (*)(Object* object, void* userData);
    using Cleanup = void (*)(void* userData); // when the call is over, however it ended
    using Match = bool (*)(void* userData, void* wanted);

    void QueueDelayedCall(Callback callback, Object& object, void* userData, Cleanup cleanup, unsigned modes,
                          double delay, double repeatRate = 0);
    /// Removes the object's calls of that callback, or those of them that match; a call that is running won't repeat.
    void CancelMatchingCalls(const Object& object, Callback callback, Match match = nullptr, void* wanted = nullptr);

    void SetTime(double now, int frame); // the player, whenever time moves on
    void Update(unsigned modes);         // runs what is due; calls queued meanwhile wait for the next pass
    ~DelayedCallManager() override;

private:
    struct Call {
        Callback callback;
        InstanceID object;
        void* userData;
        Cleanup cleanup;
        unsigned modes;
        double start, repeatRate; // start: when its repetitions count from
        int frame;
        uint64_t pass;
        bool isRunning, isCancelled;
    };
    using Calls = std::multimap<double, Call>; // by the time when they are due
    using CallsOfObjects = std::unordered_multimap<InstanceID, Calls::iterator>;
    struct Pass {
        Calls::iterator next;
        Pass* outer;
    };
    CallsOfObjects::iterator FindEntry(Calls::iterator call);
    void Finish(Calls::iterator call);
    void Reschedule(Calls::iterator call, double due);

    Calls m_Calls;
    CallsOfObjects m_CallsOfObjects;
    std::vector<Calls::node_type> m_FreeCalls; // a frame that queues as much as the one before allocates nothing
    std::vector<CallsOfObjects::node_type> m_FreeEntries;
    Pass* m_Passes = nullptr;
    double m_Now = 0;
    int m_Frame = 0;
    uint64_t m_PassCount = 0;
};
DelayedCallManager& GetDelayedCallManager();
