#pragma once
#include "Runtime/Core/Memory.h"

// Where the solver's two allocators and its growing arrays get their memory.

namespace Solver2D {

inline void* Alloc(size_t size) { return LabeledNew(size, MemLabel::Physics); }
inline void Free(void* memory) { LabeledDelete(memory, MemLabel::Physics); }

template <class T> using HeapArray = Vector<T, MemLabel::Physics>;

} // namespace Solver2D
