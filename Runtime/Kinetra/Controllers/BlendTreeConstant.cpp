#include "Runtime/Kinetra/Controllers/BlendTreeConstant.h"
#include <algorithm>
#include <vector>

namespace kinetra {

uint32_t GetBlendTreeMaxLeafCount(const BlendTreeConstant& tree) {
    if (tree.m_NodeArray.empty()) return 0;
    std::vector<uint32_t> counts(tree.m_NodeArray.size());
    for (uint32_t i = tree.m_NodeArray.size(); i-- > 0;) { // children before their parents
        const BlendTreeNodeConstant& node = *tree.m_NodeArray[i];
        uint32_t all = 0, twoNeighbours = 0, previous = 0;
        for (const uint32_t child : node.m_ChildIndices) {
            all += counts[child];
            twoNeighbours = std::max(twoNeighbours, previous + counts[child]);
            previous = counts[child];
        }
        counts[i] = node.IsLeaf() ? 1 : node.m_BlendType == BlendType::OneDimensional ? twoNeighbours : all;
    }
    return counts[0];
}

} // namespace kinetra
