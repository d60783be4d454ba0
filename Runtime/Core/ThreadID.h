#pragma once

using ThreadID = unsigned long;
ThreadID CurrentThreadID();

/// Makes the calling thread the main one. Until then, that is the thread that loaded the program.
void RecordMainThreadID();
bool IsMainThread();
