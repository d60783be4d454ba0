#include "Runtime/Nav/Crowd/Corridor.h"
#include "Runtime/Nav/Geometry.h"
#include <cstring>
#include <ranges>

namespace Nav {

static constexpr int kMostSlidePolygons = 16;

namespace {
struct Meeting {
    int inPath = -1, inVisited = -1;
};

Meeting findMeeting(HandleSpan path, HandleSpan visited, bool fromEnd) {
    for (int step = 0; step < int(path.size()); ++step) {
        const int index = fromEnd ? int(path.size()) - 1 - step : step;
        if (const auto found = std::ranges::find(visited, path[index]); found != visited.end())
            return {index, int(found - visited.begin())};
    }
    return {};
}

/// Replaces the first `dropped` handles by `head`, and returns the new count.
int replaceHead(std::span<PolyHandle> buffer, int count, int dropped, auto head) {
    const int headCount = int(std::min<size_t>(head.size(), buffer.size()));
    const int kept = std::min(count - dropped, int(buffer.size()) - headCount);
    if (headCount != dropped) memmove(buffer.data() + headCount, buffer.data() + dropped, kept * sizeof(PolyHandle));
    std::copy_n(head.begin(), headCount, buffer.begin());
    return headCount + kept;
}

/// Who walks along a border may slide into the polygon on its other side. The path then leads back round the corner at
/// which the two meet, though the next polygon begins right here.
int crossBorderHere(std::span<PolyHandle> buffer, int count, const Vector3f& position, const NavMeshQuery& query) {
    constexpr int kMostAroundCorner = 8;
    constexpr float kOnBorder = 0.001f;
    for (int next = std::min(count, kMostAroundCorner) - 1; next > 1; --next) {
        Portal portal;
        if (query.portalBetween(buffer[0], buffer[next], portal) == NAV_RESULT_OK && !portal.leadsToConnector &&
            distanceToSegment2D(position, portal.left, portal.right).squared < square(kOnBorder))
            return replaceHead(buffer, count, next, std::views::single(buffer[0]));
    }
    return count;
}
} // namespace

int mergeMovedStart(std::span<PolyHandle> buffer, int count, HandleSpan visited) {
    const auto [inPath, inVisited] = findMeeting(buffer.first(count), visited, true);
    if (inPath < 0) return count;
    return replaceHead(buffer, count, inPath + 1, std::views::reverse(visited.subspan(inVisited)));
}

int mergeMovedEnd(std::span<PolyHandle> buffer, int count, HandleSpan visited) {
    const auto [inPath, inVisited] = findMeeting(buffer.first(count), visited, false);
    if (inPath < 0) return count;
    const int added = std::min(int(visited.size()) - inVisited, int(buffer.size()) - inPath);
    std::copy_n(visited.begin() + inVisited, added, buffer.begin() + inPath);
    return inPath + added;
}

int mergeShortcut(std::span<PolyHandle> buffer, int count, HandleSpan visited) {
    const auto [inPath, inVisited] = findMeeting(buffer.first(count), visited, true);
    return inVisited <= 0 ? count : replaceHead(buffer, count, inPath, visited.first(inVisited));
}

void Corridor::init(const NavMesh& mesh, int capacity) {
    m_Mesh = &mesh;
    m_Buffer.resize(capacity);
    m_Count = 0;
    m_IsValid = true;
    m_IsPartial = false;
    markStale(false);
}

void Corridor::reset(PolyHandle polygon, const Vector3f& point) {
    m_Position = m_Target = point;
    m_Buffer[0] = polygon;
    m_Count = 1;
    m_IsValid = true;
    m_IsPartial = false;
    markStale(false);
}

void Corridor::extendTrail(HandleSpan crossed) { m_Trail.count = mergeMovedEnd(m_Trail.items, m_Trail.count, crossed); }

void Corridor::setPath(const Vector3f& target, const NavMeshQuery& query, HandleSpan path, bool isPartial) {
    m_Count = replaceHead(m_Buffer, 0, 0, path);
    m_IsValid = m_Count > 0;
    m_IsPartial = isPartial;
    Vector3f onGround = target;
    query.polygonHeight(lastPolygon(), target, onGround.y);
    m_Target = onGround;
}

void Corridor::jumpToTarget() {
    extendTrail(path());
    m_Position = m_Target;
    m_Buffer[0] = lastPolygon();
    m_Count = 1;
}

Result Corridor::findCorners(Corners& corners, int max, const NavMeshQuery& query) const {
    constexpr float kGoalReached = 0.01f, kCornerPassed = 0.0001f;
    Corner found[std::size(Corners().items)];
    assert(max <= std::ssize(found));
    int count;
    const Result result = query.buildStraightPath(m_Position, m_Target, path(), std::span(found, max), count);

    corners.clear();
    for (const Corner& corner : std::span(found, count)) {
        const bool isConnector = corner.flags & NAV_CORNER_CONNECTOR;
        // An agent that turns before it has passed the corner walks into the wall. With small steps it never gets out.
        const float reach = corner.flags ? kGoalReached : kCornerPassed;
        if (corners.empty() && !isConnector && sqrDistance2D(corner.point, m_Position) <= square(reach)) continue;
        corners.push(corner);
        if (isConnector) break;
    }
    return NAV_RESULT_OK | (result & NAV_PARTIAL_PATH);
}

void Corridor::movePosition(const Vector3f& point, NavMeshQuery& query, const QueryFilter& filter) {
    constexpr int kMostSlides = 16;
    if (sqrDistance2D(m_Position, point) == 0) return;
    for (int slide = 0; slide < kMostSlides; ++slide) {
        PolyHandle visited[kMostSlidePolygons];
        int count;
        Vector3f reached;
        const Result result =
            query.slideAlongSurface(firstPolygon(), m_Position, point, filter, reached, visited, count);
        if (failed(result)) return setValid(false);
        const int countBefore = m_Count;
        m_Count = mergeMovedStart(m_Buffer, m_Count, HandleSpan(visited, count));
        if (m_Count > countBefore) m_Count = crossBorderHere(m_Buffer, m_Count, reached, query);
        extendTrail(HandleSpan(visited, count));

        // A teleport may cross more polygons than one slide records. The position must stay over the first polygon.
        const bool isCut = result & NAV_BUFFER_FULL;
        if (isCut) query.closestPointOnOutline(firstPolygon(), reached, reached);
        m_Position = {reached.x, m_Position.y, reached.z};
        query.polygonHeight(firstPolygon(), reached, m_Position.y);
        if (!isCut) return;
    }
}

void Corridor::moveTarget(const Vector3f& point, NavMeshQuery& query, const QueryFilter& filter) {
    PolyHandle visited[kMostSlidePolygons];
    int count;
    Vector3f reached;
    if (failed(query.slideAlongSurface(lastPolygon(), m_Target, point, filter, reached, visited, count)))
        return setValid(false);
    m_Count = mergeMovedEnd(m_Buffer, m_Count, HandleSpan(visited, count));
    m_Target = reached;
    query.polygonHeight(lastPolygon(), reached, m_Target.y);
}

void Corridor::shortcutToVisible(const Vector3f& next, const NavMeshQuery& query, const QueryFilter& filter) {
    constexpr float kNearlyThere = 0.99f;
    PolyHandle crossed[32];
    RayHit hit;
    query.castRay(firstPolygon(), m_Position, next, filter, crossed, hit);
    if (hit.pathCount > 1 && hit.t > kNearlyThere)
        m_Count = mergeShortcut(m_Buffer, m_Count, HandleSpan(crossed, hit.pathCount));
}

bool Corridor::shortcutTopology(NavMeshQuery& query, const QueryFilter& filter) {
    constexpr int kIterations = 8;
    if (m_Count <= 2) return false;
    if (failed(query.startPathSearch(firstPolygon(), lastPolygon(), m_Position, m_Target, filter))) return false;
    if (failed(query.stepPathSearch(kIterations))) return false;

    PolyHandle found[kIterations];
    int count;
    if (failed(query.finishPathSearchPartial(path(), found, count))) return false;
    m_Count = mergeShortcut(m_Buffer, m_Count, HandleSpan(found, count));
    return true;
}

bool Corridor::enterConnector(PolyHandle connector, Vector3f& entry, Vector3f& exit) {
    const HandleSpan handles = path();
    const int index = int(std::ranges::find(handles, connector) - handles.begin());
    if (index == m_Count) return false;
    // Checked before anything changes: for the next search, the corridor must still start at its position.
    if (failed(m_Mesh->connectorEndPoints(index ? handles[index - 1] : 0, connector, entry, exit))) return false;
    extendTrail(handles.first(std::min<size_t>(index + 2, handles.size())));
    if (index > 0) m_Count = replaceHead(m_Buffer, m_Count, index + 1, HandleSpan());
    m_Position = exit;
    return true;
}

} // namespace Nav
