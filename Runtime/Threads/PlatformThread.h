#pragma once
#include <cstddef>

class Thread;

/// The system's side of a Thread.
class PlatformThread {
public:
    bool Create(Thread& thread, size_t stackSize, int processor);
    void UpdatePriority(const Thread& thread) const;
    void Join(const Thread& thread);

private:
    static void* ThreadEntry(void* thread);

    unsigned long m_Handle = 0; // 0 while there is no thread
    int m_DefaultPriority = 0;  // the scheduler's own, read right after creation
    int m_Processor = -1;       // as asked for; the scheduler is left to choose
};

/// Where an engine priority lies in the scheduler's range.
int SchedulerPriority(int priority, int minimum, int standard, int maximum);
