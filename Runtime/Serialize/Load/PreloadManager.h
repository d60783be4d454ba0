#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/Serialize/Load/PreloadManagerOperation.h"
#include "Runtime/Threads/Mutex.h"
#include "Runtime/Threads/Semaphore.h"
#include "Runtime/Threads/Thread.h"

/// Reads levels and assets on a thread of its own while the game goes on, one operation at a time. Each frame the main
/// thread takes over some of what was read. All but the work itself happens on the main thread.
class PreloadManager : public Labeled<MemLabel::Serialization> {
public:
    ~PreloadManager() { Stop(); }

    void AddOperation(PreloadManagerOperation& operation); // those of the highest priority go first, in their order
    bool IsLoadingOrQueued();

    void UpdateEveryFrame();     // the player loop
    void WaitForAllOperations(); // those that may not activate yet do so now
    void Stop();                 // finishes what is running, drops the rest
    void UpdateMainThread() { UpdateMainThread(kActivateWhenAllowed); }

    // For work that no loading may disturb. An operation that waits for its activation does not count.
    void LockPreloading();
    void UnlockPreloading() { m_LoadingMutex.Unlock(); }

private:
    enum Activation { kActivateWhenAllowed, kActivateNow };
    void UpdateMainThread(Activation activation);
    void CompleteFinishedOperations();

    void StartThread(); // or ends the process
    void ThreadMain();
    PreloadManagerOperation* SelectHighestPriority();

    Mutex m_QueueMutex; // guards these three, and is held for a moment only
    Vector<PreloadManagerOperation*, MemLabel::Serialization> m_Queue, m_Finished; // of each it has a reference
    PreloadManagerOperation* m_Current = nullptr;

    std::atomic<PreloadManagerOperation*> m_Waiting = nullptr; // the current one, when its main-thread step is due
    Mutex m_LoadingMutex;                                      // held while an operation runs
    Semaphore m_Work, m_IntegrationDone;                       // one signal for each operation, and one to stop
    std::atomic<bool> m_IsStopping = false;
    Thread m_Thread{"UlmarPreload"};
};

PreloadManager& GetPreloadManager(); // made on first use
void DeletePreloadManager();         // before the persistent manager goes
