#include "Runtime/Serialize/Load/PreloadManager.h"
#include "Platform/App/Device.h"
#include "Runtime/Core/Memory/MemoryManager.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Core/ThreadID.h"
#include "Runtime/Core/Time.h"
#include "Runtime/Serialize/Load/LoadingCallbacks.h"
#include "Runtime/Serialize/Persistent/PersistentManager.h"
#include <algorithm>
#include <cassert>
#include <cstdlib>
#include <utility>

void PreloadManager::AddOperation(PreloadManagerOperation& operation) {
    operation.Retain();
    {
        AutoLock lock(m_QueueMutex);
        m_Queue.push_back(&operation);
    }
    m_Work.Signal();
}

bool PreloadManager::IsLoadingOrQueued() {
    AutoLock lock(m_QueueMutex);
    return m_Current || !m_Queue.empty();
}

// ---- the loading thread

void PreloadManager::ThreadMain() {
    GetMemoryManager().SetTempAllocatorSize(256 << 10);
    while (true) {
        m_Work.WaitForSignal();
        if (m_IsStopping) return;
        PreloadManagerOperation* operation = SelectHighestPriority();
        if (!operation) continue; // Stop dropped the operation that this signal was for
        {
            AutoLock lock(m_LoadingMutex);
            operation->RunOnLoadingThread();
        }
        if (operation->NeedsMainThreadStep()) {
            m_Waiting = operation;
            m_IntegrationDone.WaitForSignal();
        }
        AutoLock lock(m_QueueMutex);
        m_Finished.push_back(operation);
        m_Current = nullptr;
    }
}

PreloadManagerOperation* PreloadManager::SelectHighestPriority() {
    AutoLock lock(m_QueueMutex);
    auto next = std::max_element(m_Queue.begin(), m_Queue.end(),
                                 [](auto* a, auto* b) { return a->GetPriority() < b->GetPriority(); });
    if (next == m_Queue.end()) return nullptr;
    m_Current = *next;
    m_Queue.erase(next);
    return m_Current;
}

// ---- the main thread

/// How long a frame may spend on waking loaded objects, in seconds.
static double GetIntegrationBudget(int priority) {
    switch (priority) {
    case kLowestPriority: return 0.002;
    case kNormalPriority: return 0.01;
    case kHighestPriority: return 0.05;
    default: return 0.004;
    }
}

/// On a single processor the main thread must sleep now and then, or the loading thread would starve.
static bool HasOneProcessor() {
    const std::string& model = App::GetDevice().model;
    return model == "iPhone2,1" || model.starts_with("iPhone3,");
}

void PreloadManager::StartThread() {
    constexpr size_t kStackSize = 512 << 10;
    const bool isStarted = m_Thread.Run(
        [](void* manager) -> void* {
            static_cast<PreloadManager*>(manager)->ThreadMain();
            return nullptr;
        },
        this, kStackSize);
    if (isStarted) return;
    PrintToConsole("Nothing can be loaded without a thread for it, quitting player!\n");
    exit(EXIT_FAILURE);
}

void PreloadManager::UpdateMainThread(Activation activation) {
    assert(IsMainThread());
    if (HasOneProcessor()) SleepSeconds(0.001);
    if (!m_Thread.IsRunning() && !m_IsStopping && IsLoadingOrQueued()) StartThread();

    gLoadingCallbacks.flushPendingUploads();
    gLoadingCallbacks.updateProceduralTextures(m_IsStopping);
    GetPersistentManager().IntegrateLoadedObjects(GetIntegrationBudget(m_Thread.GetPriority()));
    PreloadManagerOperation* waiting = m_Waiting;
    if (waiting && (activation == kActivateNow || waiting->GetActivationAllowed())) {
        m_Waiting = nullptr;
        waiting->FinishOnMainThread();
        m_IntegrationDone.Signal();
    }
    CompleteFinishedOperations();
}

void PreloadManager::CompleteFinishedOperations() {
    decltype(m_Finished) finished;
    {
        AutoLock lock(m_QueueMutex);
        finished.swap(m_Finished);
    }
    for (PreloadManagerOperation* operation : finished) {
        operation->InvokeCompletionCallbacks();
        operation->Release();
    }
}

void PreloadManager::UpdateEveryFrame() {
    bool isSynchronous;
    {
        AutoLock lock(m_QueueMutex);
        isSynchronous = (m_Current && m_Current->IsSynchronous()) ||
                        std::any_of(m_Queue.begin(), m_Queue.end(), [](auto* each) { return each->IsSynchronous(); });
    }
    if (isSynchronous)
        WaitForAllOperations();
    else
        UpdateMainThread();
}

static void LetLoadingThreadWork() { SleepSeconds(0.001); }

void PreloadManager::WaitForAllOperations() {
    while (IsLoadingOrQueued()) {
        UpdateMainThread(kActivateNow); // scripts can't allow it during this loop
        if (!GetPersistentManager().HasThreadLoadedObjects()) LetLoadingThreadWork();
    }
}

void PreloadManager::LockPreloading() {
    while (!m_LoadingMutex.TryLock()) { // the loading thread may wait for the main thread
        UpdateMainThread();
        LetLoadingThreadWork();
    }
}

void PreloadManager::Stop() {
    m_IsStopping = true;
    m_Work.Signal();
    while (m_Thread.IsRunning()) {
        UpdateMainThread(kActivateNow);
        LetLoadingThreadWork();
    }
    m_Thread.WaitForExit(false);
    m_IsStopping = false;
    CompleteFinishedOperations();
    for (PreloadManagerOperation* operation : std::exchange(m_Queue, {})) {
        operation->CleanupCompletionCallback();
        operation->Release();
    }
}

static PreloadManager* s_PreloadManager; // no destructor runs if the process exits while loading

PreloadManager& GetPreloadManager() {
    if (!s_PreloadManager) s_PreloadManager = new PreloadManager;
    return *s_PreloadManager;
}
void DeletePreloadManager() { delete std::exchange(s_PreloadManager, nullptr); }
