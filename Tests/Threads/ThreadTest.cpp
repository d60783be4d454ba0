/*
 * Checks how a Thread is started, asked to quit and joined, how misuse is answered, and that locks
 * keep other threads out. Most thread functions get a pointer to locals of their test, so the test
 * has to wait for the thread before it reads the results or lets the locals go. WaitForExit(true)
 * also asks the function to quit, while WaitForExit(false) just waits for its end.
 */
#include "Runtime/Threads/Thread.h"
#include "Runtime/Core/ThreadID.h"
#include "Runtime/Core/Time.h"
#include "Runtime/Threads/LightweightLock.h"
#include "Runtime/Threads/Mutex.h"
#include "Tests/Support/Reports.h"
#include <chrono>
#include <gmock/gmock.h>

TEST(Thread, RunsUntilItIsAskedToQuit) {
    struct Shared {
        Thread thread{"Worker"};
        Semaphore started;
        ThreadID id = 0;
        bool main = true;
    } shared;
    auto run = [](void* data) -> void* {
        Shared& shared = *static_cast<Shared*>(data);
        shared.id = CurrentThreadID();
        shared.main = IsMainThread();
        // Comes after id and main are set, so the test finds both written once it has the signal.
        shared.started.Signal();
        while (!shared.thread.IsQuitSignaled()) SleepSeconds(0.0001);
        return nullptr;
    };
    for (int round = 0; round < 2; round++) { // a thread can run again after it was joined
        EXPECT_TRUE(shared.thread.Run(run, &shared, 524288, 1));
        shared.started.WaitForSignal();
        EXPECT_TRUE(shared.thread.IsRunning());
        shared.thread.SetPriority(kBelowNormalPriority);
        // The function loops until it is asked to quit, so a wait with false would hang. In the
        // next round it must not find this request still set.
        shared.thread.WaitForExit(true);
        EXPECT_FALSE(shared.thread.IsRunning());
        EXPECT_NE(shared.id, CurrentThreadID());
        EXPECT_FALSE(shared.main);
        EXPECT_TRUE(IsMainThread());
    }
}

TEST(Thread, MisuseIsReported) {
    Thread thread("Loop");
    thread.Run(
        [](void* self) -> void* {
            Thread& thread = *static_cast<Thread*>(self);
            // Called from the thread's own function, where it is certain that the thread still
            // runs.
            EXPECT_FALSE(thread.Run(nullptr, nullptr));
            return nullptr;
        },
        &thread);
    thread.WaitForExit(false);
    EXPECT_THAT(TakeReports(),
                testing::ElementsAre("Thread 'Loop' still runs: wait for its exit before you run it again"));
}

TEST(Thread, PrioritiesSpreadOverTheSchedulersRange) {
    EXPECT_EQ(SchedulerPriority(kHighestPriority, 15, 31, 47), 47);
    EXPECT_EQ(SchedulerPriority(kNormalPriority, 15, 31, 47), 31);
    // Halfway between the lowest and the normal value: (15 + 31) / 2 = 23.
    EXPECT_EQ(SchedulerPriority(kBelowNormalPriority, 15, 31, 47), 23);
    EXPECT_EQ(SchedulerPriority(kLowestPriority, 15, 31, 47), 15);
    EXPECT_EQ(SchedulerPriority(3, 15, 31, 47), 15);

    Thread thread;
    thread.SetPriority(kHighestPriority); // ignored, since the thread isn't running
    EXPECT_EQ(thread.GetPriority(), kNormalPriority);
}

TEST(Mutex, IsLockedForOthersOnly) {
    Mutex mutex;
    // One thread can take the mutex twice without blocking. Both locks last to the end of the
    // test, so the mutex is still held when the other thread asks.
    AutoLock outer(mutex), inner(mutex);
    EXPECT_FALSE(mutex.IsLocked());
    Thread other;
    bool locked = false;
    std::pair arguments(&mutex, &locked);
    other.Run(
        [](void* data) -> void* {
            auto [mutex, locked] = *static_cast<std::pair<Mutex*, bool*>*>(data);
            *locked = mutex->IsLocked();
            return nullptr;
        },
        &arguments);
    other.WaitForExit(false);
    EXPECT_TRUE(locked);
}

template <class Lock> static long CountUnderLock() {
    struct Shared {
        Lock lock;
        // A plain long: if the lock let two threads in, increments could get lost and the sum
        // would fall short of 4 * 20000 = 80000.
        long count = 0;
    } shared;
    Thread threads[4];
    for (Thread& thread : threads)
        thread.Run(
            [](void* data) -> void* {
                Shared& shared = *static_cast<Shared*>(data);
                for (int i = 0; i < 20000; i++) {
                    AutoLock lock(shared.lock);
                    shared.count++;
                }
                return nullptr;
            },
            &shared);
    for (Thread& thread : threads) thread.WaitForExit(false);
    return shared.count;
}

TEST(Locks, LetOneThreadInAtATime) {
    EXPECT_EQ(CountUnderLock<Mutex>(), 80000);
    EXPECT_EQ(CountUnderLock<LightweightLock>(), 80000);
}

TEST(Time, SleepsWholeMicroseconds) {
    auto measure = [](double seconds) {
        auto start = std::chrono::steady_clock::now();
        SleepSeconds(seconds);
        return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
    };
    EXPECT_GE(measure(0.02), 0.02);
    // 0.4 microseconds is less than a whole one, and zero, negative and NaN durations must not
    // turn into a long sleep either.
    for (double none : {0.0000004, 0.0, -1.5, double(NAN)}) EXPECT_LT(measure(none), 0.02);
}
