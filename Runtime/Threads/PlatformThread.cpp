#include "Runtime/Threads/PlatformThread.h"
#include "Runtime/Core/Memory/MemoryManager.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Threads/Thread.h"
#include <algorithm>
#include <cstdio>
#include <pthread.h>
#include <unistd.h>

void* PlatformThread::ThreadEntry(void* argument) {
    Thread& thread = *static_cast<Thread*>(argument);
    if (thread.m_Name) { // what debuggers and profilers show
        char name[16];
        snprintf(name, sizeof name, "%s", thread.m_Name);
        pthread_setname_np(pthread_self(), name);
    }
    GetMemoryManager().ThreadInitialize();
    void* result = thread.m_Entry(thread.m_UserData);
    GetMemoryManager().ThreadCleanup();
    thread.m_Running = false;
    return result;
}

bool PlatformThread::Create(Thread& thread, size_t stackSize, int processor) {
    m_Processor = processor;
    m_DefaultPriority = 0;

    pthread_attr_t attributes;
    pthread_attr_init(&attributes);
    if (stackSize) pthread_attr_setstacksize(&attributes, std::max(stackSize, size_t(sysconf(_SC_THREAD_STACK_MIN))));
    int error = pthread_create(&m_Handle, &attributes, ThreadEntry, &thread);
    pthread_attr_destroy(&attributes);
    if (error) {
        m_Handle = 0;
        ReportError("Cannot start thread '%s': %d", thread.m_Name ? thread.m_Name : "", error);
        return false;
    }

    int policy;
    sched_param parameters;
    if (pthread_getschedparam(m_Handle, &policy, &parameters) == 0) m_DefaultPriority = parameters.sched_priority;
    if (thread.m_Priority != kNormalPriority) UpdatePriority(thread);
    return true;
}

int SchedulerPriority(int priority, int minimum, int standard, int maximum) {
    switch (priority) {
    case kHighestPriority: return maximum;
    case kNormalPriority: return standard;
    case kBelowNormalPriority: return minimum + (standard - minimum) / 2;
    default: return minimum;
    }
}

void PlatformThread::UpdatePriority(const Thread& thread) const {
    int policy;
    sched_param param;
    if (pthread_getschedparam(m_Handle, &policy, &param) != 0)
        return ReportError("pthread_getschedparam(m_Thread, &policy, &param)");
    int target = SchedulerPriority(thread.m_Priority, sched_get_priority_min(policy), m_DefaultPriority,
                                   sched_get_priority_max(policy));
    if (target == param.sched_priority) return;
    param.sched_priority = target;
    if (pthread_setschedparam(m_Handle, policy, &param) != 0)
        ReportError("pthread_setschedparam(m_Thread, policy, &param)");
}

void PlatformThread::Join(const Thread& thread) {
    if (!m_Handle) return;
    if (pthread_equal(m_Handle, pthread_self()))
        ReportError("***Thread '%s' tried to join itself!***", thread.m_Name ? thread.m_Name : "");
    if (int error = pthread_join(m_Handle, nullptr)) ReportError("Error joining threads: %d", error);
    m_Handle = 0;
}
