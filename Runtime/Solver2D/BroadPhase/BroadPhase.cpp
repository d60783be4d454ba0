#include "Runtime/Solver2D/BroadPhase/BroadPhase.h"

namespace Solver2D {

int BroadPhase::CreateProxy(const AABB& aabb, void* userData) {
    const int proxy = m_Tree.CreateProxy(aabb, userData);
    if (size_t(proxy) >= m_PlaceInMoveBuffer.size()) m_PlaceInMoveBuffer.resize(proxy + 1, kNotMoved);
    ++m_ProxyCount;
    TouchProxy(proxy);
    return proxy;
}

void BroadPhase::DestroyProxy(int proxy) {
    if (const int place = m_PlaceInMoveBuffer[proxy]; place != kNotMoved) {
        m_MoveBuffer[place] = m_MoveBuffer.back();
        m_PlaceInMoveBuffer[m_MoveBuffer[place]] = place;
        m_MoveBuffer.pop_back();
        m_PlaceInMoveBuffer[proxy] = kNotMoved;
    }
    --m_ProxyCount;
    m_Tree.DestroyProxy(proxy);
}

void BroadPhase::TouchProxy(int proxy) {
    if (m_PlaceInMoveBuffer[proxy] != kNotMoved) return;
    m_PlaceInMoveBuffer[proxy] = int(m_MoveBuffer.size());
    m_MoveBuffer.push_back(proxy);
}

void BroadPhase::FindPairs() {
    m_Pairs.clear();
    for (int moved : m_MoveBuffer) {
        auto addPair = [&](int other) {
            // Two moved proxies find each other: the one with the lower ID adds the pair. Each also finds itself.
            const bool isLeftToOther = other <= moved && m_PlaceInMoveBuffer[other] != kNotMoved;
            if (!isLeftToOther) m_Pairs.push_back({std::min(moved, other), std::max(moved, other)});
            return true;
        };
        m_Tree.Query(addPair, m_Tree.GetFatAABB(moved));
    }
    for (int moved : m_MoveBuffer) m_PlaceInMoveBuffer[moved] = kNotMoved;
    m_MoveBuffer.clear();
    std::sort(m_Pairs.begin(), m_Pairs.end()); // the order of contacts must not depend on the shape of the tree
}

} // namespace Solver2D
