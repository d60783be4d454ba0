#pragma once
#include "Runtime/Core/Memory.h"
#include <utility>

/// Working arrays whose capacity should outlast the call that uses them, so that a steady frame allocates nothing:
///     struct SortMemory : ScratchMemory { Vector<Key> keys; };
///     Scratch<SortMemory> memory; // holds whatever the last user left in it
/// A nested use gets memory of its own. Main thread only.
struct ScratchMemory : Labeled<MemLabel::Renderer> {
    virtual ~ScratchMemory() = default;
};

/// Keeps one type's memory between uses.
class ScratchShelf {
public:
    ScratchMemory* Take() { return std::exchange(m_Memory, nullptr); }
    void Put(ScratchMemory* memory);

private:
    friend void ReleaseScratchMemory();
    ScratchMemory* m_Memory = nullptr;
    ScratchShelf* m_Next = nullptr;
    bool m_IsListed = false;
};

void ReleaseScratchMemory(); // when the engine ends

template <class Memory> class Scratch {
public:
    Scratch() : m_Memory(static_cast<Memory*>(s_Shelf.Take())) {
        if (!m_Memory) m_Memory = new Memory;
    }
    ~Scratch() { s_Shelf.Put(m_Memory); }
    Scratch(const Scratch&) = delete;

    Memory* operator->() const { return m_Memory; }
    Memory& operator*() const { return *m_Memory; }

private:
    static inline constinit ScratchShelf s_Shelf;
    Memory* m_Memory;
};
