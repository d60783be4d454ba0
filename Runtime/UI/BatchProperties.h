#pragma once
#include "Runtime/Shaders/PropertyBlock.h"
#include <deque>

namespace UI {

/// The property blocks of one frame's batches. They are used again in the next frame, with the memory that they have;
/// an intermediate renderer's own block would take new memory each time.
class BatchProperties {
public:
    void BeginFrame() { m_Taken = 0; }
    PropertyBlock& TakeBlock() { // empty; it stays where it is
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
