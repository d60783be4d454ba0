#pragma once
#include "Runtime/Solver2D/Base/Heap.h"
#include <cassert>

namespace Solver2D {

/// The nodes that a traversal has yet to visit. Only a very deep tree makes it use the heap.
class GrowableStack {
public:
    explicit GrowableStack(int first) { Push(first); }

    bool IsEmpty() const { return m_Size == 0; }
    void Push(int node) {
        if (m_Size < kInlineCapacity) [[likely]]
            m_Inline[m_Size] = node;
        else
            m_Overflow.push_back(node);
        ++m_Size;
    }
    int Pop() {
        assert(!IsEmpty());
        if (--m_Size < kInlineCapacity) [[likely]]
            return m_Inline[m_Size];
        const int node = m_Overflow.back();
        m_Overflow.pop_back();
        return node;
    }

private:
    static constexpr size_t kInlineCapacity = 256;
    int m_Inline[kInlineCapacity];
    size_t m_Size = 0;
    HeapArray<int> m_Overflow;
};

} // namespace Solver2D
