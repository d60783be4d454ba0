#pragma once
#include "Runtime/Core/MemLabels.h"

/// How often this thread has taken memory from a heap, by new or under a label. The linker sends the program's calls
/// through here (see Tests.cmake); those of the graphics driver don't count.
long CountAllocations();
long CountAllocationsOfAllThreads(MemLabel except);
