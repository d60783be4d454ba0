#pragma once
#include "Runtime/Solver2D/BroadPhase/DynamicTree.h"

namespace Solver2D {

struct Pair {
    int proxyIdA, proxyIdB; // the lower one first
    auto operator<=>(const Pair&) const = default;
};

/// Finds the proxies that may have begun to touch. Only those that are new, left their fat boxes or were touched since
/// the last search are looked up in the tree.
class BroadPhase {
public:
    int CreateProxy(const AABB& aabb, void* userData);
    void DestroyProxy(int proxy);
    void MoveProxy(int proxy, const AABB& aabb, Vec2 displacement) {
        if (m_Tree.MoveProxy(proxy, aabb, displacement)) TouchProxy(proxy);
    }
    void TouchProxy(int proxy); // the next UpdatePairs reports its pairs again

    bool TestOverlap(int a, int b) const { return m_Tree.GetFatAABB(a).Overlaps(m_Tree.GetFatAABB(b)); }
    int GetProxyCount() const { return m_ProxyCount; }
    const DynamicTree& GetTree() const { return m_Tree; }

    /// Calls receiver.AddPair(userDataA, userDataB) once for each pair, in the order of the proxies' IDs. The receiver
    /// must not create or destroy proxies.
    void UpdatePairs(auto& receiver) {
        FindPairs();
        for (Pair pair : m_Pairs)
            receiver.AddPair(m_Tree.GetUserData(pair.proxyIdA), m_Tree.GetUserData(pair.proxyIdB));
    }

private:
    static constexpr int kNotMoved = -1;
    void FindPairs();

    DynamicTree m_Tree;
    int m_ProxyCount = 0;
    HeapArray<int> m_MoveBuffer;
    HeapArray<int> m_PlaceInMoveBuffer; // by proxy, as scripts may rebuild thousands between two steps
    HeapArray<Pair> m_Pairs;
};

} // namespace Solver2D
