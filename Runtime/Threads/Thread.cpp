#include "Runtime/Threads/Thread.h"
#include "Runtime/Core/Report.h"

bool Thread::Run(EntryFunction entry, void* userData, size_t stackSize, int processor) {
    if (m_Running) {
        ReportError("Thread '%s' still runs: wait for its exit before you run it again", m_Name ? m_Name : "");
        return false;
    }
    m_Platform.Join(*this); // the last run may have ended without WaitForExit
    m_QuitSignaled = false;
    m_Entry = entry;
    m_UserData = userData;
    m_Running = true;
    bool created = m_Platform.Create(*this, stackSize, processor);
    if (!created) m_Running = false;
    return created;
}

void Thread::WaitForExit(bool signalQuit) {
    if (m_Running && signalQuit) m_QuitSignaled = true;
    m_Platform.Join(*this);
    m_Running = false;
}

void Thread::SetPriority(int priority) {
    if (!m_Running || priority == m_Priority) return;
    m_Priority = priority;
    m_Platform.UpdatePriority(*this);
}
