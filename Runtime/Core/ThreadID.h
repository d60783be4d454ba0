#pragma once

using ThreadID = unsigned long;
ThreadID CurrentThreadID();

/// The thread that loads the program is the main one, until another records itself.
void RecordMainThreadID();
bool IsMainThread();
