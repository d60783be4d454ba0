/*
 * Turns text maps into navigation tiles and runs path searches and other queries on them. A map
 * becomes a plan, WriteTileSet makes bytes of it, and a mesh loads those bytes. TestNavMesh keeps
 * the bytes, the mesh and a query together for tests that look at paths. ExerciseTileSet takes
 * bytes from anywhere and drives queries, a crowd and carving over them, mostly for the sake of
 * running the code, as it checks little of what comes back.
 */
#include "Tests/Support/TestNavMeshes.h"
#include "Runtime/Nav/Crowd/AgentCrowd.h"
#include "Runtime/Navigation/Carving/CarveMesh.h"
#include <cstdlib>
#include <random>

using namespace Nav;

NavMeshPlan PlanFromMap(const std::vector<std::string>& rows, float squareSize) {
    NavMeshPlan plan;
    plan.tileSize = 4 * squareSize;
    // Holes add nothing to the plan. With squares of 2, a '3' in row 1, column 3 becomes a
    // rectangle at (6, 0, 2) with area 3.
    for (size_t z = 0; z < rows.size(); ++z)
        for (size_t x = 0; x < rows[z].size(); ++x)
            if (const char mark = rows[z][x]; mark == '.' || isdigit(mark))
                plan.AddRectangle(Vector3f{float(x), 0, float(z)} * squareSize, squareSize, squareSize,
                                  mark == '.' ? 0 : mark - '0');
    return plan;
}

std::vector<std::string> MakeRandomMap(int size, int holesInHundred, unsigned seed) {
    // The standard fixes the numbers that mt19937 yields, so a seed gives the same map on every
    // platform. A standard distribution in place of the % below wouldn't promise that.
    std::mt19937 random(seed);
    std::vector<std::string> rows(size, std::string(size, '.'));
    for (std::string& row : rows)
        for (char& mark : row)
            if (int(random() % 100) < holesInHundred) mark = '#';
    return rows;
}

// Members are built in the order of their declaration: the tile bytes, the mesh, then the query,
// which gets the mesh while it is still empty. The tiles are loaded last.
TestNavMesh::TestNavMesh(const NavMeshPlan& plan, int searchNodes) : set(WriteTileSet(plan)), query(mesh, searchNodes) {
    if (failed(mesh.loadTileSet(set.bytes))) abort();
}

NearestPolygon TestNavMesh::At(const Vector3f& point) const {
    constexpr float kTolerance = 0.002f;
    // The search is narrow sideways but tolerates a difference in height. The polygon found may
    // still lie beside the point, so the sideways distance is measured again: 0.01 is too far,
    // while 0.5 above the ground is fine.
    const NearestPolygon nearest = query.findNearestPoly(point, {kTolerance, 1, kTolerance}, filter);
    const bool isUnder = std::hypot(nearest.point.x - point.x, nearest.point.z - point.z) <= kTolerance;
    return isUnder ? nearest : NearestPolygon();
}

static TestNavMesh::Path Search(NavMeshQuery& query, const NearestPolygon& from, const NearestPolygon& to,
                                const QueryFilter& filter, int iterationsPerSlice) {
    constexpr int kLongest = 1024;
    query.startPathSearch(from.handle, to.handle, from.point, to.point, filter);
    // A small iterationsPerSlice makes a search stop and resume many times, and the default is
    // large enough for one slice to do for a test map.
    while (running(query.stepPathSearch(iterationsPerSlice))) {}

    TestNavMesh::Path path{0, std::vector<PolyHandle>(kLongest), std::vector<Corner>(kLongest)};
    int count;
    path.result = query.finishPathSearch(path.polygons, count);
    // Has to be trimmed before the next call, which takes the polygons as its corridor. count is
    // then used again, for the corners.
    path.polygons.resize(count);
    query.buildStraightPath(from.point, to.point, path.polygons, path.corners, count);
    path.corners.resize(count);
    return path;
}

TestNavMesh::Path TestNavMesh::FindPath(const Vector3f& from, const Vector3f& to, int iterationsPerSlice) {
    return Search(query, At(from), At(to), filter, iterationsPerSlice);
}

// ---- stored tiles

static void ExerciseQueries(NavMeshQuery& query, const NearestPolygon& from, const NearestPolygon& to) {
    const QueryFilter filter;
    const TestNavMesh::Path path = Search(query, from, to, filter, 16);
    // An incomplete path may end elsewhere, so its ends aren't checked.
    if (path.IsComplete() && (path.polygons.front() != from.handle || path.polygons.back() != to.handle)) abort();

    PolyHandle handles[16];
    EdgeSegment segments[8];
    RayHit hit;
    CostedRayHit costedHit;
    Vector3f reached;
    int count;
    query.castRay(from.handle, from.point, to.point, filter, handles, hit);
    query.castRayWithCost(from.handle, from.point, to.point, filter, costedHit, true);
    query.slideAlongSurface(from.handle, from.point, to.point, filter, reached, handles, count);
    query.nearbyPolygons(from.handle, from.point, filter, 5, handles, count);
    query.wallSegments(from.handle, filter, true, segments, count);
}

bool ExerciseTileSet(std::span<const uint8_t> bytes) {
    constexpr size_t kMostPlaces = 12;
    Nav::NavMesh mesh;
    if (failed(mesh.loadTileSet(bytes))) return false;
    std::vector<NearestPolygon> places;
    for (int slot = 0; slot < mesh.tileSlotCount(); ++slot) {
        const MeshTile& tile = mesh.tileAtSlot(slot);
        // An empty slot has no header. The limit keeps the work small however many polygons the
        // bytes hold. A polygon's handle is its tile's handle with the index in the low bits.
        for (int i = 0; tile.header && i < tile.header->polygonCount && places.size() < kMostPlaces; ++i)
            places.push_back({mesh.tileHandleOf(tile) | i, tile.corner(tile.polygons[i], 0)});
    }
    if (places.empty()) return true;

    mesh.addRunTimeConnector(places.front().point, places.back().point, 0, true, 0);
    AgentCrowd crowd(4, 100);
    crowd.attachNavMesh(mesh, 5);
    for (size_t i = 0; i < places.size(); ++i) {
        // Pairs the places from both ends: of 12, place 0 goes to 11 and place 5 to 6.
        const NearestPolygon& goal = places[places.size() - 1 - i];
        ExerciseQueries(crowd.query(), places[i], goal);
        if (const int agent = crowd.admitAgent(places[i].point, {}); agent >= 0) crowd.requestDestination(agent, goal);
    }

    // Carving and restoring tiles makes the agents' handles stale.
    Context context;
    CarveShape shape{{}, {0.3f, 1, 0.3f}};
    shape.localToWorld.SetTranslate(places[places.size() / 2].point);
    // Lets the agents plan and walk for two seconds before the ground changes.
    for (int frame = 0; frame < 4; ++frame) crowd.update(context, 0.5f, nullptr);
    mesh.restoreTileFromSet(bytes, 0);
    for (int slot = 0; slot < mesh.tileSlotCount(); ++slot) CarveTile(mesh, slot, {&shape, 1});
    // This update is the one that meets the stale handles.
    crowd.update(context, 0.5f, nullptr);
    return true;
}

std::vector<uint8_t> MakeVariedTileSet(bool hasHeightMesh) {
    NavMeshPlan plan = PlanFromMap({"#.#..", "###3."});
    plan.hasHeightMesh = hasHeightMesh;
    plan.polygons[1].middleHeight = 0.3f;
    // Squares are 2 wide and tiles 8, so the fifth column lies in a second tile. The first
    // connector spans the hole between x = 4 and 6, and the second leads from the second tile back
    // to the first.
    plan.connectors = {{{3, 0, 1}, {7, 0, 1}}, {{9, 0, 3}, {3, 0, 1.5f}, false}};
    return WriteTileSet(plan).bytes;
}
