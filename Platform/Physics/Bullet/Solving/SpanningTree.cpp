#include "Platform/Physics/Bullet/Solving/SpanningTree.h"
#include <numeric>
#include <utility>

namespace PhysicsKit {

void SpanningTree::Clear(size_t bodyCount) {
    m_Nodes.assign(bodyCount, {});
    m_Neighbours.clear();
    m_Elders.resize(bodyCount);
    std::iota(m_Elders.begin(), m_Elders.end(), 0);
    m_Order.clear();
}

int SpanningTree::FindOldest(int body) {
    while (m_Elders[body] != body) {
        m_Elders[body] = m_Elders[m_Elders[body]];
        body = m_Elders[body];
    }
    return body;
}

bool SpanningTree::Join(int a, int b) {
    const int oldestOfA = FindOldest(a), oldestOfB = FindOldest(b);
    if (oldestOfA == oldestOfB) return false;
    m_Elders[oldestOfA] = oldestOfB;
    for (auto [body, other] : {std::pair(a, b), {b, a}}) {
        m_Neighbours.push_back({other, m_Nodes[body].firstNeighbour});
        m_Nodes[body].firstNeighbour = int(m_Neighbours.size()) - 1;
    }
    return true;
}

void SpanningTree::GrowFrom(int root) {
    if (m_Nodes[root].isInTree) return;
    m_Nodes[root].isInTree = true;
    m_Order.push_back(root);
    for (size_t i = m_Order.size() - 1; i < m_Order.size(); ++i) {
        const int body = m_Order[i];
        for (int link = m_Nodes[body].firstNeighbour; link != kNone; link = m_Neighbours[link].next) {
            Node& neighbour = m_Nodes[m_Neighbours[link].body];
            if (neighbour.isInTree) continue;
            neighbour.isInTree = true;
            neighbour.parent = body;
            m_Order.push_back(m_Neighbours[link].body);
        }
    }
}

} // namespace PhysicsKit
