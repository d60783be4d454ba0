#pragma once
#include "Runtime/Shaders/PropertyBlock.h"
#include <deque>

namespace UI {

/// Pool of the property blocks of one frame's batches. The next frame reuses them with their memory, where a block
/// owned by an intermediate renderer would allocate each time.
class BatchProperties {
public:
    void BeginFrame() { m_Taken = 0; }
    /// Returns an empty block, which is valid until the next BeginFrame.
    PropertyBlock& TakeBlock() {
        if (m_Taken == m_Blocks.size()) m_Blocks.emplace_back();
        PropertyBlock& block = m_Blocks[m_Taken++];
        block.Clear();
        return block;
    }

private:
    std::deque<PropertyBlock> m_Blocks;
    size_t m_Taken = 0;
};

} // namespace UI
