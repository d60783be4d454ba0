#pragma once
#include "Runtime/Core/MemLabels.h"

/// How often this thread has taken memory from a heap, by new or under a label; the graphics driver doesn't count. The
/// linker sends the program's calls through here, so a folder of tests that uses this has to be listed in Tests.cmake.
long CountAllocations();
long CountAllocationsOfAllThreads(MemLabel except);
