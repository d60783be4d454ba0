#include "Runtime/Camera/Loops/Scratch.h"
#include "Runtime/Core/ThreadID.h"
#include <cassert>

static ScratchShelf* s_FirstShelf;

void ScratchShelf::Put(ScratchMemory* memory) {
    assert(IsMainThread());
    delete std::exchange(m_Memory, memory);
    if (!std::exchange(m_IsListed, true)) m_Next = std::exchange(s_FirstShelf, this);
}

void ReleaseScratchMemory() {
    while (ScratchShelf* shelf = s_FirstShelf) {
        s_FirstShelf = shelf->m_Next;
        delete shelf->Take();
        shelf->m_IsListed = false;
    }
}
