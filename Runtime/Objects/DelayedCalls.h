#pragma once
#include "Runtime/Objects/PPtr.h"
#include <list>

enum DelayedCallMode : unsigned { kRunInFixedUpdate = 1, kRunInUpdate = 2, kWaitForNextFrame = 8, kRunAfterLoad = 16 };

class DelayedCallManager {
public:
    using Callback = void (*)(Object* object, void* userData);
    using Cleanup = void (*)(void* userData);
    void Add(Callback callback, Object& object, void* userData, Cleanup cleanup, unsigned modes, double delay,
             double repeat = 0);
    /// Removes the object's calls of that callback, a call that is running included (it won't repeat).
    void Cancel(const Object& object, Callback callback, bool (*matches)(void*, void*) = nullptr, void* with = nullptr);
    /// Runs what is due; calls added meanwhile wait for the next pass.
    void Update(unsigned modes, double now, int frame);

private:
    struct Call {
        Callback callback;
        PPtr<Object> object;
        void* userData;
        Cleanup cleanup;
        unsigned modes;
        double due, repeat;
        int frame;
        uint64_t pass;
        bool cancelled;
    };
    void Remove(std::list<Call>::iterator call);
    std::list<Call> m_Calls; // by due time; calls that run are at home in m_Running
    std::list<Call> m_Running;
    void Insert(std::list<Call>& from, std::list<Call>::iterator call);
    double m_Now = 0;
    int m_Frame = 0;
    uint64_t m_Pass = 0;
};
