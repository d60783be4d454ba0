#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/Serialize/Load/PreloadManagerOperation.h"
#include "Runtime/Threads/Mutex.h"
#include "Runtime/Threads/Semaphore.h"
#include "Runtime/Threads/Thread.h"

/// Reads levels and assets on a thread of its own while the game goes on, one operation at a time. Each frame the main
/// thread wakes some of the objects that were read. All public functions belong to the main thread.
class PreloadManager : public Labeled<MemLabel::Serialization> {
public:
    ~PreloadManager() { Stop(); }

    void AddOperation(PreloadManagerOperation& operation); // highest priority first, then oldest first
    bool IsLoadingOrQueued();

    void UpdateEveryFrame();     // called by the player loop
    void WaitForAllOperations(); // activates them even where that isn't allowed yet
    void Stop();                 // finishes the running operation, drops the others
    void UpdateMainThread() { UpdateMainThread(kActivateWhenAllowed); }

    // Between these two calls no operation reads anything. One that waits for its activation doesn't delay the lock.
    void LockPreloading();
    void UnlockPreloading() { m_LoadingMutex.Unlock(); }

private:
    enum Activation { kActivateWhenAllowed, kActivateNow };
    void UpdateMainThread(Activation activation);
    void CompleteFinishedOperations();

    void StartThread(); // ends the process if that fails
    void ThreadMain();
    PreloadManagerOperation* SelectHighestPriority();

    Mutex m_QueueMutex; // guards the next three members; held only briefly
    Vector<PreloadManagerOperation*, MemLabel::Serialization> m_Queue, m_Finished; // owns a reference to each
    PreloadManagerOperation* m_Current = nullptr;

    std::atomic<PreloadManagerOperation*> m_Waiting = nullptr; // m_Current, once its main-thread step is due
    Mutex m_LoadingMutex;                                      // held while an operation runs
    Semaphore m_Work, m_IntegrationDone;                       // one signal for each operation, and one to stop
    std::atomic<bool> m_IsStopping = false;
    Thread m_Thread{"UlmarPreload"};
};

PreloadManager& GetPreloadManager(); // made on first use
void DeletePreloadManager();         // to be called before DeletePersistentManager
