#pragma once
#include <cstddef>

class Thread;

/// The part of Thread that calls the system.
class PlatformThread {
public:
    bool Create(Thread& thread, size_t stackSize, int processor);
    void UpdatePriority(const Thread& thread) const;
    void Join(const Thread& thread);

private:
    static void* ThreadEntry(void* thread);

    unsigned long m_Handle = 0; // 0 while there is no thread
    int m_DefaultPriority = 0;  // the scheduler's default, read right after creation
    int m_Processor = -1;       // as requested; it has no effect, since the scheduler chooses
};

/// Maps a ThreadPriority to the scheduler's range.
int SchedulerPriority(int priority, int minimum, int standard, int maximum);
