/*
 * Finds a path over the mesh's polygons and connectors with an A* search that can be spread over
 * many calls. startPathSearch fills m_Search and puts the start on the open list; stepPathSearch
 * then pops the node with the lowest total and expands it, where relax offers ways to its
 * neighbours and discover sets up new ones. The finishing methods go through finishAt, which ends
 * the search and writes the handles by way of the parent pointers.
 */
#include "Runtime/Nav/Geometry.h"
#include "Runtime/Nav/Query/NavMeshQuery.h"
#include "Runtime/Nav/Query/PortalOfLink.h"

namespace Nav {

/// The point of the portal that is nearest to where the path comes from, kept off its ends.
static Vector3f entryPoint(const Portal& portal, const Vector3f& from) {
    constexpr float kShortestSqrWidth = 0.0001f, kMargin = 0.05f;
    const Vector3f across = portal.right - portal.left;
    const float sqrWidth = SqrMagnitude(across);
    // The portal of a connector is a single point, so without this the division below would be by
    // zero.
    if (sqrWidth <= kShortestSqrWidth) return portal.left;
    // With left at x = 0, right at x = 2 and a path from x = -3, the fraction is -6 / 4 = -1.5,
    // which is clamped to 0.05 and gives x = 0.1.
    return portal.left + across * std::clamp(Dot(from - portal.left, across) / sqrWidth, kMargin, 1 - kMargin);
}

float NavMeshQuery::travelCost(const Element& element, const QueryFilter& filter) {
    const auto [tile, polygon, connector] = element;
    if (!element) return FLT_MAX;
    float cost = filter.costPerArea[polygon ? polygon->area() : connector->area];
    if (element.isConnector()) {
        const OffMeshConnector* record = connector;
        // Connector polygons and their records share one order: if the first such polygon is 40,
        // polygon 42 has record 2.
        if (polygon) record = &tile->connectors[polygon - tile->polygons - tile->header->firstConnectorPolygon];
        if (record->cost != OffMeshConnector::kAreaCost) cost = record->cost;
    }
    return cost > 0 ? cost : 0; // a search would go round a loop of negative costs for ever
}

Result NavMeshQuery::startPathSearch(PolyHandle start, PolyHandle end, const Vector3f& startPos, const Vector3f& endPos,
                                     const QueryFilter& filter) {
    // The status is a failure until the checks below are passed, so an early return leaves
    // stepPathSearch nothing to run.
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

// Gives a node its element, heuristic and position when it is first reached. If no portal is
// found, the node stays in the pool as kNodeNew, so relax tries again from the next link to it.
SearchNode* NavMeshQuery::discover(const SearchNode& best, const PolyLink& link) {
    const Element neighbour = m_Mesh.resolveHandle(link.target);
    if (!m_Search.filter.passes(neighbour.flags())) return nullptr;
    SearchNode* node = m_NodePool.obtain(link.target);
    if (!node) {
        m_Search.status |= NAV_NODES_EXHAUSTED;
        return nullptr;
    }
    node->element = neighbour;
    // Zero at the goal, because relax adds the real last leg to endPos to its cost.
    node->heuristic = link.target == m_Search.end ? 0 : estimateRemaining(neighbour);
    Portal portal;
    if (!portalOfLink(best.handle, best.element, link, neighbour, portal)) return nullptr;
    node->pos = entryPoint(portal, best.pos);
    // A partial path ends on the ground: a connector's far end may have none.
    if (node->heuristic < m_Search.bestNode->heuristic && !neighbour.isConnector()) m_Search.bestNode = node;
    return node;
}

void NavMeshQuery::relax(const SearchNode& best, const PolyLink& link, float costPerUnit) {
    const QueryFilter& filter = m_Search.filter;
    SearchNode* node = m_NodePool.find(link.target);
    const bool isNew = !node || node->state == kNodeNew;
    if (isNew) node = discover(best, link);
    if (!node) return;

    float cost = best.cost + distance(best.pos, node->pos) * costPerUnit;
    if (link.target == m_Search.end)
        cost += distance(node->pos, m_Search.endPos) * travelCost(m_Mesh.resolveHandle(link.target), filter);
    const float total = cost + node->heuristic;
    // A known polygon may have left or been disabled since its slice. This is checked last, as few ways are cheaper.
    if (!isNew && !(total < node->total && passes(link.target, filter))) return;

    node->parent = &best;
    node->cost = cost;
    node->total = total;
    // An open node is in the heap already and can only move up, as its total fell. A new or closed
    // one has to be pushed, so closed nodes can reopen.
    if (std::exchange(node->state, NAV_NODE_OPEN) == NAV_NODE_OPEN)
        m_OpenList.update(*node);
    else
        m_OpenList.push(*node);
}

void NavMeshQuery::expand(const SearchNode& best) {
    const PolyHandle parent = best.parent ? best.parent->handle : 0;
    const float costPerUnit = travelCost(best.element, m_Search.filter);
    for (const PolyLink& link : best.element.extraLinks())
        if (link.target != parent) relax(best, link, costPerUnit);
    for (const PolyLink& link : best.element.ownLinks())
        if (link.target != parent) relax(best, link, costPerUnit);
}

// Flattened: the calls between its small steps would cost as much as the steps.
[[gnu::flatten]] Result NavMeshQuery::stepPathSearch(int maxIterations, int* iterationsDone) {
    int ownCount;
    int& iterations = iterationsDone ? *iterationsDone : ownCount;
    iterations = 0;
    Result& status = m_Search.status;
    if (!running(status)) return status;

    // Tiles may have left since the last slice.
    if (!m_Mesh.isHandleValid(m_Search.start) || !m_Mesh.isHandleValid(m_Search.end)) return status = NAV_RESULT_FAILED;
    // The pool hands out nodes in order, so those below this address date from before this slice
    // and their elements may be stale. In the first slice that includes the start node, which gets
    // its element only when popped.
    const SearchNode* firstOfSlice = std::to_address(m_NodePool.usedNodes().end());
    while (iterations < maxIterations && !m_OpenList.empty()) {
        SearchNode& best = m_OpenList.pop();
        best.state = NAV_NODE_CLOSED;
        ++iterations;
        // The goal counts when it is popped, not when it is discovered, since a cheaper way to it
        // may turn up until then.
        if (best.handle == m_Search.end) {
            m_Search.bestNode = &best;
            return status = NAV_RESULT_OK | (status & NAV_RESULT_DETAIL_MASK);
        }
        if (&best < firstOfSlice) { // nodes of this slice are resolved already
            best.element = m_Mesh.resolveHandle(best.handle);
            if (!best.element || (best.parent && !m_Mesh.resolveHandle(best.parent->handle)))
                return status = NAV_RESULT_FAILED;
        }
        expand(best);
    }
    // An empty open list is no failure: bestNode still holds the nearest approach, and
    // finishPathSearch marks the path as partial.
    if (m_OpenList.empty()) status = NAV_RESULT_OK | (status & NAV_RESULT_DETAIL_MASK);
    return status;
}

Result NavMeshQuery::finishAt(const SearchNode* last, std::span<PolyHandle> path, int& count) {
    // Taking the status ends the search, so a second finish fails. A search that is still running
    // yields what it has so far.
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
    // When start equals end the pool was not cleared and may hold nodes of an earlier search, so
    // it mustn't be looked through.
    if (failed(m_Search.status) || m_Search.start == m_Search.end) return finishAt(nullptr, path, count);
    for (size_t i = existing.size(); i-- > 0;)
        if (const SearchNode* node = m_NodePool.find(existing[i]); node && node->state == NAV_NODE_CLOSED)
            return finishAt(node, path, count);
    return NAV_RESULT_FAILED;
}

} // namespace Nav
