#include "Runtime/Nav/Geometry.h"
#include "Runtime/Nav/Query/NavMeshQuery.h"

namespace Nav {

static constexpr float kHeuristicScale = 0.999f; // never more than the true distance, whatever the rounding

/// The point of the portal that is nearest to where the path comes from, kept off its ends.
static Vector3f entryPoint(const Portal& portal, const Vector3f& from) {
    constexpr float kShortestSqrWidth = 0.0001f, kMargin = 0.05f;
    const Vector3f across = portal.right - portal.left;
    const float sqrWidth = SqrMagnitude(across);
    if (sqrWidth <= kShortestSqrWidth) return portal.left;
    return portal.left + across * std::clamp(Dot(from - portal.left, across) / sqrWidth, kMargin, 1 - kMargin);
}

float NavMeshQuery::estimateRemaining(const Element& element) const {
    const Vector3f& goal = m_Search.endPos;
    if (element.connector)
        return std::min(distance(goal, element.connector->start), distance(goal, element.connector->end));
    return kHeuristicScale * distance(goal, closestPointOn(*element.tile, *element.polygon, goal));
}

Result NavMeshQuery::startPathSearch(PolyHandle start, PolyHandle end, const Vector3f& startPos, const Vector3f& endPos,
                                     const QueryFilter& filter) {
    m_Search = {NAV_RESULT_FAILED, nullptr, start, end, endPos, filter};
    if (!m_Mesh.isHandleValid(start) || !m_Mesh.isHandleValid(end)) return kBadArgument;
    if (!passes(start, filter)) return NAV_RESULT_FAILED;
    if (start == end) return m_Search.status = NAV_RESULT_OK;

    m_NodePool.clear();
    m_OpenList.clear();
    SearchNode* node = m_NodePool.obtain(start);
    if (!node) return NAV_RESULT_FAILED | NAV_NODES_EXHAUSTED;
    node->pos = startPos;
    node->total = node->heuristic = estimateRemaining(m_Mesh.resolveHandle(start));
    node->state = NAV_NODE_OPEN;
    m_OpenList.push(*node);
    m_Search.bestNode = node;
    return m_Search.status = NAV_RESULT_RUNNING;
}

void NavMeshQuery::expand(const SearchNode& best, const Element& element) {
    const PolyHandle parent = best.parent ? best.parent->handle : 0;
    const float costPerUnit = travelCost(element, m_Search.filter);
    for (const LinkChain links : {element.extraLinks(), element.ownLinks()})
        for (const PolyLink& link : links) {
            if (link.target == parent) continue;
            const Element neighbour = m_Mesh.resolveHandle(link.target);
            if (!m_Search.filter.passes(neighbour.flags())) continue;
            SearchNode* node = m_NodePool.obtain(link.target);
            if (!node) {
                m_Search.status |= NAV_NODES_EXHAUSTED;
                continue;
            }

            const bool isGoal = link.target == m_Search.end, isNew = node->state == kNodeNew;
            if (isNew) {
                Portal portal;
                if (!portalOfLink(best.handle, element, link, neighbour, portal)) continue;
                node->pos = entryPoint(portal, best.pos);
                node->heuristic = isGoal ? 0 : estimateRemaining(neighbour);
                // A partial path ends on the ground: a connector's far end may have none.
                if (node->heuristic < m_Search.bestNode->heuristic && !neighbour.isConnector())
                    m_Search.bestNode = node;
            }
            float cost = best.cost + distance(best.pos, node->pos) * costPerUnit;
            if (isGoal) cost += distance(node->pos, m_Search.endPos) * travelCost(neighbour, m_Search.filter);
            const float total = cost + node->heuristic;
            if (!isNew && !(total < node->total)) continue;

            node->parent = &best;
            node->cost = cost;
            node->total = total;
            if (std::exchange(node->state, NAV_NODE_OPEN) == NAV_NODE_OPEN)
                m_OpenList.update(*node);
            else
                m_OpenList.push(*node);
        }
}

Result NavMeshQuery::stepPathSearch(int maxIterations, int* iterationsDone) {
    int ownCount;
    int& iterations = iterationsDone ? *iterationsDone : ownCount;
    iterations = 0;
    Result& status = m_Search.status;
    if (!running(status)) return status;

    // Tiles may have left since the last slice.
    if (!m_Mesh.isHandleValid(m_Search.start) || !m_Mesh.isHandleValid(m_Search.end)) return status = NAV_RESULT_FAILED;
    while (iterations < maxIterations && !m_OpenList.empty()) {
        SearchNode& best = m_OpenList.pop();
        best.state = NAV_NODE_CLOSED;
        ++iterations;
        if (best.handle == m_Search.end) {
            m_Search.bestNode = &best;
            return status = NAV_RESULT_OK | (status & NAV_RESULT_DETAIL_MASK);
        }
        const Element element = m_Mesh.resolveHandle(best.handle);
        if (!element || (best.parent && !m_Mesh.resolveHandle(best.parent->handle))) return status = NAV_RESULT_FAILED;
        expand(best, element);
    }
    if (m_OpenList.empty()) status = NAV_RESULT_OK | (status & NAV_RESULT_DETAIL_MASK);
    return status;
}

Result NavMeshQuery::finishAt(const SearchNode* last, std::span<PolyHandle> path, int& count) {
    const Result status = std::exchange(m_Search.status, 0);
    count = 0;
    if (status == 0 || failed(status) || path.empty()) return NAV_RESULT_FAILED;
    const Result result = NAV_RESULT_OK | (status & NAV_RESULT_DETAIL_MASK);
    if (m_Search.start != m_Search.end) return result | writePathTo(last, path, count);
    path[count++] = m_Search.start;
    return result;
}

Result NavMeshQuery::finishPathSearch(std::span<PolyHandle> path, int& count) {
    const SearchNode* last = m_Search.bestNode;
    const Result result = finishAt(last, path, count);
    return succeeded(result) && last && last->handle != m_Search.end ? result | NAV_PARTIAL_PATH : result;
}

Result NavMeshQuery::finishPathSearchPartial(std::span<const PolyHandle> existing, std::span<PolyHandle> path,
                                             int& count) {
    count = 0;
    if (existing.empty()) return NAV_RESULT_FAILED;
    if (failed(m_Search.status) || m_Search.start == m_Search.end) return finishAt(nullptr, path, count);
    for (size_t i = existing.size(); i-- > 0;)
        if (const SearchNode* node = m_NodePool.find(existing[i]); node && node->state != kNodeNew)
            return finishAt(node, path, count);
    return NAV_RESULT_FAILED;
}

} // namespace Nav
