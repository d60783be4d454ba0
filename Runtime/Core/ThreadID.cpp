#include "Runtime/Core/ThreadID.h"
#include <atomic>
#include <pthread.h>

static std::atomic<ThreadID> s_MainThread = CurrentThreadID();

ThreadID CurrentThreadID() { return pthread_self(); }

void RecordMainThreadID() { s_MainThread = CurrentThreadID(); }
bool IsMainThread() { return s_MainThread == CurrentThreadID(); }
