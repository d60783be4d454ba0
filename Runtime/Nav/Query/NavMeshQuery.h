#pragma once
#include "Runtime/Nav/Mesh/NavMesh.h"
#include "Runtime/Nav/Query/QueryFilter.h"
#include "Runtime/Nav/Query/SearchNodes.h"

namespace Nav {

/// A source of more exact heights than those of a polygon's detail triangles. It may be called on any thread.
class HeightQuery {
public:
    virtual ~HeightQuery() = default;
    virtual Result heightOnPolygon(const MeshTile& tile, const Polygon& polygon, const Vector3f& point,
                                   float& height) const = 0;
};

/// Where a path passes from one element to the next: a stretch of edge, or the end of a connector.
struct Portal {
    Vector3f left, right;
    bool leadsToConnector = false;
};

constexpr uint8_t NAV_CORNER_START = 1, NAV_CORNER_END = 2, NAV_CORNER_CONNECTOR = 4;

struct Corner {
    Vector3f point;
    PolyHandle polygon = 0; // the polygon that the path enters here; 0 at its end
    uint8_t flags = 0;
};

struct RayHit {
    float t = 0;            // the fraction of the ray before the wall; FLT_MAX if there is none
    Vector3f point, normal; // where the ray hits the wall
    int pathCount = 0;
};

struct CostedRayHit {
    float t = 0;        // exactly 1 when the ray ends on the mesh
    Vector3f normal;    // the normal of the edge that stopped the ray
    uint32_t flags = 0; // the flags of the polygon where the ray ends, or which the filter refuses; 0 at a wall
    float cost = 0;     // FLT_MAX when the filter stopped it
    float height = 0;   // the height where the ray stops
};

struct EdgeSegment {
    Vector3f start, end;
    PolyHandle neighbour = 0; // 0 for a wall
};

/// Searches one mesh, which it refers to but doesn't own. Only one thread at a time may use a query; no operation
/// allocates. Results go into the caller's arrays, with their number in `count`.
class NavMeshQuery : public Allocated {
public:
    /// With a maxNodes of 0 it can do all but search paths.
    NavMeshQuery(const NavMesh& mesh, int maxNodes);

    const NavMesh& mesh() const { return m_Mesh; }
    void setHeightQuery(const HeightQuery* heightQuery) { m_HeightQuery = heightQuery; } // not owned; may be null
    const HeightQuery* heightQuery() const { return m_HeightQuery; }

    // The surface. A failure leaves the output as it was.
    NearestPolygon findNearestPoly(const Vector3f& center, const Vector3f& extents, const QueryFilter& filter) const;
    Vector3f closestPointOnGround(const MeshTile& tile, const Polygon& polygon, const Vector3f& point) const;
    Result closestPointOnPolygonOrConnector(PolyHandle handle, const Vector3f& point, Vector3f& closest) const;
    /// Gives the point itself if it lies inside.
    Result closestPointOnOutline(PolyHandle handle, const Vector3f& point, Vector3f& closest) const;
    Result polygonHeight(PolyHandle handle, const Vector3f& point, float& height) const;
    bool passes(PolyHandle handle, const QueryFilter& filter) const {
        return filter.passes(m_Mesh.resolveHandle(handle).flags());
    }
    static float travelCost(const Element& element, const QueryFilter& filter); // per unit of length

    // A* over polygons, in slices: start, step while it is running, finish. A goal that can't be reached gives the path
    // to the ground polygon nearest to it.
    Result startPathSearch(PolyHandle start, PolyHandle end, const Vector3f& startPos, const Vector3f& endPos,
                           const QueryFilter& filter);
    Result stepPathSearch(int maxIterations, int* iterationsDone = nullptr);
    Result finishPathSearch(std::span<PolyHandle> path, int& count);
    /// The cheapest path to the last polygon of an existing path for which it is known.
    Result finishPathSearchPartial(std::span<const PolyHandle> existing, std::span<PolyHandle> path, int& count);
    std::span<const SearchNode> searchedNodes() const { return m_NodePool.usedNodes(); }

    // From polygons to points
    Result portalBetween(PolyHandle from, PolyHandle to, Portal& portal) const;
    /// The funnel algorithm. A path that is broken ends early, with NAV_PARTIAL_PATH.
    Result buildStraightPath(const Vector3f& startPos, const Vector3f& endPos, std::span<const PolyHandle> path,
                             std::span<Corner> corners, int& count) const;

    // Around a polygon, in 2D
    /// Moves as far toward endPos as connected polygons allow. The height of `reached` is not looked up.
    Result slideAlongSurface(PolyHandle start, const Vector3f& startPos, const Vector3f& endPos,
                             const QueryFilter& filter, Vector3f& reached, std::span<PolyHandle> visited, int& count);
    Result castRay(PolyHandle start, const Vector3f& startPos, const Vector3f& endPos, const QueryFilter& filter,
                   std::span<PolyHandle> path, RayHit& hit) const;
    Result castRayWithCost(PolyHandle start, const Vector3f& startPos, const Vector3f& endPos,
                           const QueryFilter& filter, CostedRayHit& hit, bool wantsHeight = false) const;
    /// The polygons that can be reached through portals within the radius, without those that overlap an earlier
    /// result. `parents` is empty or as long as `handles`.
    Result nearbyPolygons(PolyHandle start, const Vector3f& center, const QueryFilter& filter, float radius,
                          std::span<PolyHandle> handles, int& count, std::span<PolyHandle> parents = {});
    Result wallSegments(PolyHandle handle, const QueryFilter& filter, bool withPortals, std::span<EdgeSegment> segments,
                        int& count) const;

private:
    struct Search {
        Result status = 0;
        const SearchNode* bestNode = nullptr; // the nearest to the goal so far
        PolyHandle start = 0, end = 0;
        Vector3f endPos;
        QueryFilter filter;
    };

    Result groundHeight(const MeshTile& tile, const Polygon& polygon, const Vector3f& point, float& height) const;
    Vector3f closestPointOn(const MeshTile& tile, const Polygon& polygon, const Vector3f& point) const;
    float estimateRemaining(const Element& element) const;
    /// The node of the link's target, with its position and estimate; null when that can't be entered.
    SearchNode* discover(const SearchNode& best, const PolyLink& link);
    /// Gives the link's target the way through `best`, when that is its first or its cheapest.
    void relax(const SearchNode& best, const PolyLink& link, float costPerUnit);
    void expand(const SearchNode& best);
    Result finishAt(const SearchNode* last, std::span<PolyHandle> path, int& count);

    const NavMesh& m_Mesh;
    const HeightQuery* m_HeightQuery = nullptr;
    Search m_Search;
    SearchNodePool m_SmallNodePool, m_NodePool;
    SearchHeap m_OpenList;
};

} // namespace Nav
