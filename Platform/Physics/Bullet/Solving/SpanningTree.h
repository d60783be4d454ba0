#pragma once
#include <cstddef>
#include <vector>

namespace PhysicsKit {

/// Trees that reach all bodies that hang or stand on each other. Clear it, join bodies, and then let it grow from each
/// body that may move.
class SpanningTree {
public:
    static constexpr int kNone = -1;

    void Clear(size_t bodyCount);
    /// Makes two bodies neighbours. Returns false, and does nothing, if that would close a loop.
    bool Join(int a, int b);
    /// Adds a body that isn't in a tree yet as a new root, with all that can be reached from it.
    void GrowFrom(int root);

    const std::vector<int>& GetOrder() const { return m_Order; } // the bodies, each after its parent
    bool Has(int body) const { return m_Nodes[size_t(body)].isInTree; }
    int GetParent(int body) const { return m_Nodes[size_t(body)].parent; } // kNone for a root

private:
    struct Node {
        int parent = kNone;
        int firstNeighbour = kNone;
        bool isInTree = false;
    };
    struct Neighbour {
        int body;
        int next;
    };
    int FindOldest(int body);

    std::vector<Node> m_Nodes;
    std::vector<Neighbour> m_Neighbours;
    std::vector<int> m_Elders; // parents of a union-find forest, to notice loops
    std::vector<int> m_Order;
};

} // namespace PhysicsKit
