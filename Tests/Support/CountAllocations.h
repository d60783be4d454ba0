#pragma once
#include "Runtime/Core/MemLabels.h"

/// How often this thread has taken memory from a heap, by new or under a label; the graphics driver doesn't count. The
/// linker sends the calls of every test program through here.
long CountAllocations();
long CountAllocationsOfAllThreads(MemLabel except);
