#pragma once
#include "Runtime/Threads/PlatformThread.h"
#include <atomic>

enum ThreadPriority : int {
    kLowestPriority = 0,
    kBelowNormalPriority = 1,
    kNormalPriority = 2,
    kHighestPriority = 4,
};

/// A thread that runs one function, can be asked to quit, and is joined. After that it can run again.
///     s_Loader.Run([](void* files) -> void* { ... poll IsQuitSignaled ... return nullptr; }, &files);
///     s_Loader.WaitForExit(true);
class Thread {
public:
    using EntryFunction = void* (*)(void* userData);

    Thread() = default;
    explicit Thread(const char* name) : m_Name(name) {} // the name is not copied
    ~Thread() { WaitForExit(true); }
    Thread(const Thread&) = delete;
    Thread& operator=(const Thread&) = delete;

    /// Stack size 0 means the system's default, processor -1 any. Returns false, with a report, if it still runs or
    /// can't be started.
    bool Run(EntryFunction entry, void* userData, size_t stackSize = 0, int processor = -1);
    void WaitForExit(bool signalQuit);

    /// Ignored unless the thread is running. Later runs keep the priority, which is initially normal.
    void SetPriority(int priority);
    int GetPriority() const { return m_Priority; }

    bool IsRunning() const { return m_Running; }
    bool IsQuitSignaled() const { return m_QuitSignaled; }

    void SetName(const char* name) { m_Name = name; } // not copied

private:
    friend PlatformThread;

    PlatformThread m_Platform;
    void* m_UserData = nullptr;
    EntryFunction m_Entry = nullptr;
    std::atomic<bool> m_Running = false;
    std::atomic<bool> m_QuitSignaled = false;
    int m_Priority = kNormalPriority;
    const char* m_Name = nullptr;
};
