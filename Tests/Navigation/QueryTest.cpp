// Tiles, connectors, searches and carving, without a game object.
#include "Runtime/Nav/Geometry.h"
#include "Runtime/Navigation/Carving/CarveMesh.h"
#include "Runtime/Navigation/HeightMeshQuery.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/TestNavMeshes.h"
#include <cstring>
#include <gmock/gmock.h>
#include <random>
#include <set>

using namespace Nav;
using testing::ElementsAre;

namespace {
using Map = std::vector<std::string>;
using Square = std::pair<int, int>;

// The reference answer for the searches: squares joined by a side, never by a corner. Both
// directions are checked against the number of rows, so the map must be square. A start that isn't
// open ground reaches nothing.
std::set<Square> FloodFill(const Map& map, Square start) {
    std::set<Square> reached;
    for (std::vector<Square> open{start}; !open.empty();) {
        const auto [x, z] = open.back();
        open.pop_back();
        // The cast turns -1 into a huge number, so one comparison rejects both ends of the range.
        if (size_t(x) >= map.size() || size_t(z) >= map.size() || map[z][x] != '.') continue;
        // Only a square that is new adds its neighbours, which is what ends the loop.
        if (reached.insert({x, z}).second) open.insert(open.end(), {{x + 1, z}, {x - 1, z}, {x, z + 1}, {x, z - 1}});
    }
    return reached;
}

/// Squares side by side become one rectangle at random, so that edges meet in part and rectangles cross tiles.
NavMeshPlan PlanWithUnevenEdges(const Map& map, std::mt19937& random) {
    NavMeshPlan plan;
    // A tile is four squares wide, so a longer run of squares lies across a tile border.
    plan.tileSize = 8;
    for (int z = 0; z < int(map.size()); ++z)
        for (int x = 0, length; x < int(map.size()); x += length) {
            // This must come before the test for blocked ground, because continue still adds the
            // length to x.
            length = 1;
            if (map[z][x] != '.') continue;
            while (x + length < int(map.size()) && map[z][x + length] == '.' && random() % 2) ++length;
            plan.AddRectangle({2.f * x, 0, 2.f * z}, 2.f * length, 2);
        }
    return plan;
}

// Checks 33 points on each stretch between corners; a step of 1/32 is exact in binary, so t does
// reach 1. The polygons of the path aren't compared, only whether there is ground under each
// point. A path with fewer than two corners passes.
testing::AssertionResult StaysOnMesh(const TestNavMesh& world, const TestNavMesh::Path& path) {
    for (size_t i = 1; i < path.corners.size(); ++i)
        for (float t = 0; t <= 1; t += 1.f / 32) {
            // A link's range is kept in 255ths of its edge.
            const Vector3f point = pointAlong(path.corners[i - 1].point, path.corners[i].point, t);
            const NearestPolygon ground = world.query.findNearestPoly(point, {0.1f, 1, 0.1f}, world.filter);
            if (!ground.handle || distance2D(ground.point, point) > 8.f / 255)
                return testing::AssertionFailure() << "off the mesh at " << point.x << ", " << point.z;
        }
    return testing::AssertionSuccess();
}

// The rotation is a quaternion about the y axis, hence the half angles.
CarveShape Box(const Vector3f& center, const Vector3f& halfExtents, float radians = 0) {
    CarveShape shape{{}, halfExtents};
    shape.localToWorld.SetTR(center, {0, std::sin(radians / 2), 0, std::cos(radians / 2)});
    return shape;
}

void CarveAll(TestNavMesh& world, const std::vector<CarveShape>& shapes) {
    // Each tile gets the whole list of shapes, so a box across a border is carved on both sides of
    // it.
    for (int slot = 0; slot < world.mesh.tileSlotCount(); ++slot) CarveTile(world.mesh, slot, shapes);
}
} // namespace

TEST(NavSearch, FindsACompletePathExactlyWhenAFloodFillDoes) {
    int complete = 0, partial = 0;
    for (unsigned seed = 0; seed < 60; ++seed) {
        std::mt19937 random(seed);
        const Map map = MakeRandomMap(16, 20 + seed % 30, seed);
        const bool isUneven = seed % 2;
        // Odd seeds use merged rectangles and even seeds the plain squares, so both kinds of edges
        // meet the same checks.
        TestNavMesh world(isUneven ? PlanWithUnevenEdges(map, random) : PlanFromMap(map));
        const auto somewhereIn = [&](Square square) {
            // Gives 0.05 to 0.94 of a square, which keeps the points off its edges, where two
            // polygons would be equally near.
            const auto inside = [&] { return 0.05f + float(random() % 90) / 100; };
            return Vector3f{2 * (square.first + inside()), 0, 2 * (square.second + inside())};
        };
        for (int attempt = 0; attempt < 40; ++attempt) {
            const Square from(random() % 16, random() % 16), to(random() % 16, random() % 16);
            if (map[from.second][from.first] != '.' || map[to.second][to.first] != '.') continue;
            const Vector3f start = somewhereIn(from), end = somewhereIn(to);
            const TestNavMesh::Path path = world.FindPath(start, end, 1 + attempt);
            // A search that can't reach its goal still succeeds, with a partial path; completeness
            // is compared separately below.
            ASSERT_TRUE(succeeded(path.result));
            ASSERT_EQ(path.IsComplete(), FloodFill(map, from).contains(to)) << seed;
            ++(path.IsComplete() ? complete : partial);
            if (!path.IsComplete()) continue;
            // The first search was run with a last argument between 1 and 40, this one with the
            // default, and both must cross the same polygons.
            ASSERT_EQ(path.polygons, world.FindPath(start, end).polygons) << "slices must not matter";
            ASSERT_LT(distance(path.corners.back().point, end), 0.001f);
            ASSERT_TRUE(StaysOnMesh(world, path)) << seed;
        }
    }
    // These keep the test from passing on maps that yield nearly only one kind of result.
    EXPECT_GT(complete, 200);
    EXPECT_GT(partial, 200);
}

TEST(NavSearch, GoesStraightThroughARoomWithDoors) {
    NavMeshPlan plan;
    plan.tileSize = 32;
    // The room covers x from 6 to 26 and z from 6 to 18. The doors touch only parts of its two
    // long sides, and everything fits into one tile.
    plan.AddRectangle({6, 0, 6}, 20, 12);
    for (const float x : {6.f, 9.f, 21.f}) plan.AddRectangle({x, 0, 4}, 1.5f, 2);
    for (const float x : {8.f, 9.5f, 24.f}) plan.AddRectangle({x, 0, 18}, 1.5f, 2);
    TestNavMesh world(plan);
    std::mt19937 random(1);
    const auto somewhere = [&] { return Vector3f{6.5f + float(random() % 19), 0, 6.5f + float(random() % 11)}; };
    for (int i = 0; i < 200; ++i) {
        const Vector3f from = somewhere(), to = somewhere();
        const TestNavMesh::Path path = world.FindPath(from, to);
        float length = 0;
        for (size_t k = 1; k < path.corners.size(); ++k)
            length += distance(path.corners[k - 1].point, path.corners[k].point);
        // The room is convex, so the shortest way between two points inside is the straight line,
        // whatever the doors do to its edges.
        ASSERT_NEAR(length, distance(from, to), 0.001f);
    }
    // From the door at x = 6 on one side to the door at x = 24 on the other.
    EXPECT_TRUE(world.FindPath({7, 0, 4.5f}, {25, 0, 19.5f}).IsComplete());
}

TEST(NavSearch, RespectsCostsMasksAndItsLimits) {
    const Map map = {".3.", "..."};
    TestNavMesh world(PlanFromMap(map));
    const Vector3f west{1, 0, 0.5f}, east{5, 0, 0.5f};
    // Straight through the middle square takes three polygons. At cost 10, two units across it
    // cost more than the way round through the second row, which takes five.
    EXPECT_EQ(world.FindPath(west, east).polygons.size(), 3u);
    world.filter.costPerArea[3] = 10;
    EXPECT_EQ(world.FindPath(west, east).polygons.size(), 5u);
    // A negative cost must neither trap the search nor keep it from the goal.
    world.filter.costPerArea[3] = -10;
    EXPECT_TRUE(world.FindPath(west, east).IsComplete());
    world.filter.passMask = 1;
    // The mask now shuts out the square of area 3. The four corners are the start, (2, 0, 2), (4,
    // 0, 2) and the end.
    EXPECT_EQ(world.FindPath(west, east).corners.size(), 4u);

    // With room for four nodes the search gets from square 0 to square 3, which covers x from 6 to
    // 8, and the partial path ends there.
    TestNavMesh corridor(PlanFromMap({"........"}), 4);
    const TestNavMesh::Path cut = corridor.FindPath({1, 0, 1}, {15, 0, 1});
    EXPECT_EQ(cut.result, NAV_RESULT_OK | NAV_NODES_EXHAUSTED | NAV_PARTIAL_PATH);
    EXPECT_EQ(cut.polygons.back(), corridor.At({7, 0, 1}).handle);

    PolyHandle three[3];
    int count;
    corridor.query.startPathSearch(cut.polygons[0], cut.polygons[2], {1, 0, 1}, {5, 0, 1}, corridor.filter);
    corridor.query.stepPathSearch(100);
    // The path has three polygons and the buffer three places. Filling the last place is already
    // reported as full, though nothing is cut off.
    EXPECT_EQ(corridor.query.finishPathSearch(three, count), NAV_RESULT_OK | NAV_BUFFER_FULL);
}

TEST(NavSearch, FailsWhenATileThatItHasReachedLeavesBetweenSlices) {
    // Squares 0 to 3 lie in the first tile, 4 to 7 in the middle one. After five steps square 5 is
    // next; after eight it is square 8 of the last tile, whose parent, square 7, goes with the
    // middle tile.
    for (const int steps : {5, 8}) { // the next node lies in the middle tile, or only its parent does
        TestNavMesh world(PlanFromMap({"............"}));
        const NearestPolygon from = world.At({1, 0, 1}), to = world.At({23, 0, 1});
        world.query.startPathSearch(from.handle, to.handle, from.point, to.point, world.filter);
        ASSERT_TRUE(running(world.query.stepPathSearch(steps)));
        world.mesh.releaseTile(world.mesh.tileHandleOf(*world.mesh.tileOfHandle(world.At({11, 0, 1}).handle)));
        EXPECT_EQ(world.query.stepPathSearch(100), NAV_RESULT_FAILED) << steps;
    }
}

TEST(NavQueries, RespectLinksThatCoverPartOfAnEdge) {
    NavMeshPlan plan;
    plan.tileSize = 9;
    plan.AddRectangle({0, 0, 0}, 9, 9);
    // This neighbour touches the side at x = 9 only from z = 3 to z = 6, so the link covers the
    // middle third of that side.
    plan.AddRectangle({9, 0, 3}, 9, 3, 3);
    TestNavMesh world(plan);
    const Vector3f start{8, 0, 1};
    const PolyHandle wide = world.At(start).handle;

    const TestNavMesh::Path path = world.FindPath(start, {12, 0, 4});
    // The straight line would cross x = 9 at z = 1.75, below the opening, so the path has to bend
    // at its lower end.
    ASSERT_EQ(path.corners.size(), 3u);
    // One 255th of a side 9 long is about 0.035, hence the tolerance.
    EXPECT_LT(distance(path.corners[1].point, {9, 0, 3}), 0.04f);

    RayHit hit;
    CostedRayHit costed;
    PolyHandle crossed[4];
    world.query.castRay(wide, start, {10, 0, 1}, world.filter, crossed, hit);
    world.query.castRayWithCost(wide, start, {10, 0, 1}, world.filter, costed);
    // At z = 1 the side is wall. The ray runs from x = 8 to x = 10 and meets it halfway, and the
    // normal points back at the start.
    EXPECT_EQ(hit.t, 0.5f);
    EXPECT_EQ(costed.t, 0.5f);
    EXPECT_EQ(hit.normal, (Vector3f{-1, 0, 0}));
    EXPECT_EQ(costed.normal, hit.normal);

    world.filter.costPerArea[3] = 5;
    world.query.castRay(wide, {8, 0, 4}, {11, 0, 4}, world.filter, crossed, hit);
    world.query.castRayWithCost(wide, {8, 0, 4}, {11, 0, 4}, world.filter, costed);
    // With nothing hit, the plain ray reports FLT_MAX, whereas the ray with costs reports 1.
    EXPECT_EQ(hit.t, FLT_MAX);
    EXPECT_EQ(hit.pathCount, 2);
    EXPECT_EQ(costed.t, 1);
    // One unit in the wide polygon at cost 1 and two units in area 3 at cost 5 make 11.
    EXPECT_NEAR(costed.cost, 1 + 2 * 5, 0.001f);

    FixedList<EdgeSegment, 8> segments;
    world.query.wallSegments(wide, world.filter, true, segments.items, segments.count);
    // Three whole sides, plus the fourth split into wall, opening and wall, make six. Without
    // openings five remain.
    EXPECT_EQ(segments.count, 6);
    world.query.wallSegments(wide, world.filter, false, segments.items, segments.count);
    EXPECT_EQ(segments.count, 5);

    Vector3f reached;
    int count;
    world.query.slideAlongSurface(wide, start, {7, 0, -2}, world.filter, reached, crossed, count);
    // The target lies beyond the wall at z = 0, so the move keeps its x and stops at the wall.
    EXPECT_LT(distance(reached, {7, 0, 0}), 0.001f);
}

TEST(NavTiles, SquaresJoinWhateverTheirSize) {
    // Vertices are computed at very different scales, and squares must still find their
    // neighbours, also across the border between the tiles.
    for (float size : {0.02f, 0.1f, 0.7f, 3.3f, 100.f}) {
        TestNavMesh world(PlanFromMap({"........"}, size));
        EXPECT_TRUE(world.FindPath({size / 2, 0, size / 2}, {size * 7.5f, 0, size / 2}).IsComplete()) << size;
    }
}

TEST(NavTiles, HandlesGoStaleAndLinksComeBackWithARestoredTile) {
    TestNavMesh world(PlanFromMap({"............"}));
    const Vector3f west{1, 0, 1}, middle{11, 0, 1}, east{23, 0, 1};
    const PolyHandle before = world.At(middle).handle;
    ASSERT_EQ(world.mesh.releaseTile(before), NAV_RESULT_OK);
    // Releasing the tile has made the handle stale, so a second release is refused.
    EXPECT_EQ(world.mesh.releaseTile(before), kBadArgument);
    EXPECT_FALSE(world.FindPath(west, east).IsComplete());

    // More often than there are generations or links.
    for (int i = 0; i < 1500; ++i) ASSERT_EQ(world.mesh.restoreTileFromSet(world.set.bytes, 1), NAV_RESULT_OK);
    // The slot is filled again, but a handle from before the release must not match the new tile.
    EXPECT_FALSE(world.mesh.isHandleValid(before));
    EXPECT_TRUE(world.FindPath(west, east).IsComplete());
}

TEST(NavTiles, ARestoredTileIsPickedByItsSlotAndNotByItsPlaceInTheSet) {
    std::vector<uint8_t> bytes = WriteTileSet(PlanFromMap({"........"})).bytes;
    const auto entries = bytes.begin() + sizeof(TileSetHeader);
    // Two tiles of four squares take equally many bytes, so turning the entries by half swaps
    // them. The tile for slot 0 now comes second, and picking by position would bring back the
    // wrong one.
    std::rotate(entries, entries + (bytes.end() - entries) / 2, bytes.end());
    Nav::NavMesh mesh;
    ASSERT_EQ(mesh.loadTileSet(bytes), NAV_RESULT_OK);
    ASSERT_EQ(mesh.restoreTileFromSet(bytes, 0), NAV_RESULT_OK);
    EXPECT_EQ(mesh.tileAtSlot(0).header->x, 0);
}

TEST(NavTiles, AConnectorJoinsTwoLayersOfACellUntilOneLeaves) {
    for (bool isUpperFirst : {false, true}) {
        NavMeshPlan lower = PlanFromMap({"."}), upper;
        // The connector is stored with the lower layer and ends at height 5, where only the upper
        // layer has ground. It has to be joined whichever of the two tiles comes first.
        lower.connectors = {{{1, 0, 1}, {1, 5, 1}}};
        upper.tileSize = lower.tileSize;
        upper.AddRectangle({0, 5, 0}, 2, 2);
        std::vector<uint8_t> sets[] = {WriteTileSet(lower).bytes, WriteTileSet(upper).bytes};

        TestNavMesh world(NavMeshPlan{});
        world.mesh.setUp({{}, 8, 8, 2, 16}, 2);
        PolyHandle tiles[2];
        for (int layer : {int(isUpperFirst), int(!isUpperFirst)}) {
            // Each set holds a single tile, so its data follows one header and one entry.
            const auto blob = std::span(sets[layer]).subspan(sizeof(TileSetHeader) + sizeof(TileSetEntry));
            // Both tiles are for the same cell and are told apart only by the layer, which has to
            // be written before the insertion.
            TileSections::of(blob.data()).header->layer = layer;
            ASSERT_EQ(world.mesh.insertTile(blob, 0, 0, &tiles[layer]), NAV_RESULT_OK);
        }
        EXPECT_TRUE(world.FindPath({1, 5, 1}, {1, 0, 1}).IsComplete());

        world.mesh.releaseTile(tiles[0]);
        // The upper polygon has no neighbours, so its only link came from the connector and must
        // go with the lower tile.
        EXPECT_EQ(world.mesh.resolveHandle(tiles[1]).polygon->linkHead, NAV_NO_LINK);
    }
}

TEST(NavTiles, DamagedSetsAreRefusedOrHarmless) {
    const std::vector<uint8_t> good = MakeVariedTileSet(false);
    ASSERT_TRUE(ExerciseTileSet(good));
    ASSERT_TRUE(ExerciseTileSet(MakeVariedTileSet(true)));
    for (size_t i = 0; i < good.size(); ++i) {
        // Each shorter prefix, from no bytes up to all but the last, must be refused.
        EXPECT_FALSE(ExerciseTileSet({good.data(), i}));
        for (uint8_t mask : {0x01, 0x40, 0xFF}) {
            std::vector<uint8_t> damaged = good;
            damaged[i] ^= mask;
            // The result isn't checked, because a flipped bit may still leave a usable set; the
            // set only has to be handled without a crash.
            ExerciseTileSet(damaged);
        }
    }
    TakeReports(); // carving reports tiles whose handles have no room for the pieces

    std::vector<uint8_t> otherVersion = good;
    // Changes the version in the header of the first tile, not that of the set.
    ++otherVersion[sizeof(TileSetHeader) + sizeof(TileSetEntry) + offsetof(TileHeader, version)];
    EXPECT_EQ(Nav::NavMesh().loadTileSet(otherVersion), NAV_RESULT_FAILED | NAV_BAD_VERSION);
    // 1024 tiles need 10 bits of a handle and 4096 polygons 12. One more bit for polygons is too
    // many.
    EXPECT_EQ(Nav::NavMesh().setUp({{}, 1, 1, 1024, 4096}, 1), NAV_RESULT_OK);
    EXPECT_EQ(Nav::NavMesh().setUp({{}, 1, 1, 1024, 8192}, 1), kBadArgument);
}

TEST(NavConnectors, BothKindsJoinSearchesWithinAndBetweenTiles) {
    const Vector3f west{0.5f, 0, 0.5f}, start{1, 0, 1};
    for (bool isBaked : {true, false})
        for (bool bothWays : {true, false})
            for (const Vector3f end : {Vector3f{5, 0, 1}, Vector3f{9, 0, 1}}) {
                NavMeshPlan plan = PlanFromMap({".#.#."});
                if (isBaked) plan.connectors = {{start, end, bothWays}};
                TestNavMesh world(plan);
                const PolyHandle connector = isBaked ? world.set.connectorHandles[0]
                                                     : world.mesh.addRunTimeConnector(start, end, 7, bothWays, 2);
                const Vector3f east = end + Vector3f{0.5f, 0, 0.5f};

                const TestNavMesh::Path path = world.FindPath(west, east);
                ASSERT_TRUE(path.IsComplete());
                // Corner 0 is the start of the path, so corner 1 is where the connector is
                // entered.
                EXPECT_EQ(path.corners[1].flags, NAV_CORNER_CONNECTOR);
                EXPECT_EQ(path.corners[1].polygon, connector);
                EXPECT_EQ(world.FindPath(east, west).IsComplete(), bothWays);
                Vector3f entry, exit;
                // Asked from the polygon at the far end, the entry is the connector's end and the
                // exit its start.
                world.mesh.connectorEndPoints(path.polygons.back(), connector, entry, exit);
                EXPECT_LT(distance(entry, end) + distance(exit, start), 0.001f);

                const uint32_t changes = world.mesh.changeCount();
                if (isBaked)
                    world.mesh.setConnectorEnabled(connector, false);
                else
                    world.mesh.removeRunTimeConnector(connector);
                // Both ways of switching a connector off must move the change count.
                EXPECT_NE(world.mesh.changeCount(), changes);
                EXPECT_FALSE(world.FindPath(west, east).IsComplete());
                EXPECT_FALSE(world.FindPath(east, west).IsComplete());
            }
}

TEST(NavConnectors, StaleHandlesReachNothingAndIndicesStayInTheirBits) {
    TestNavMesh world(PlanFromMap({".#."}));
    const auto add = [&] { return world.mesh.addRunTimeConnector({1, 0, 1}, {5, 0, 1}, 0, true, 0); };
    const PolyHandle first = add();
    world.mesh.removeRunTimeConnector(first);
    const uint32_t changes = world.mesh.changeCount();
    world.mesh.removeRunTimeConnector(first);
    // Removing a connector that is already gone still moves the change count.
    EXPECT_NE(world.mesh.changeCount(), changes);
    // The freed index is used again and gives the same handle. The next connector needs another
    // index, so it gets another handle.
    EXPECT_EQ(add(), first);
    EXPECT_NE(add(), first);

    world.mesh.restoreTileFromSet(world.set.bytes, 0);
    // A failed addition returns 0 and ends the loop. Two indices belong to the ground squares; the
    // connectors added before the tile was restored no longer take any.
    uint32_t count = 0;
    while (add()) ++count;
    EXPECT_EQ(count, world.mesh.indexCapacity() - 2);
    // The index is in use again, but the handle is from before the tile was restored and finds
    // nothing.
    EXPECT_EQ(world.mesh.runTimeConnectorOf(first), nullptr);
}

TEST(NavCarving, HullsAreBevelledWhereTheyAreTurned) {
    const auto countPlanes = [](const CarveShape& shape) { return MakeCarveHull(shape, {}, 0.5f, 2).count; };
    // 0.087 radians are about 5 degrees, where the six planes of a box are enough. At 0.785, about
    // 45 degrees, four bevels are added.
    EXPECT_EQ(countPlanes(Box({}, {1, 1, 1}, 0.087f)), 6);
    EXPECT_EQ(countPlanes(Box({}, {1, 1, 1}, 0.785f)), 10);
    CarveShape flat = Box({}, {1, 1, 1});
    flat.localToWorld.Scale({1, 0, 1});
    // A box without height has no volume and gives no planes.
    EXPECT_EQ(countPlanes(flat), 0);
}

TEST(NavCarving, TakesExactlyTheHullsAndLeavesTheRestJoined) {
    for (unsigned seed = 0; seed < 150; ++seed) {
        std::mt19937 random(seed);
        const auto between = [&](float low, float high) { return low + (high - low) * float(random() % 1000) / 1000; };
        TestNavMesh world(PlanFromMap(Map(8, "........")));
        std::vector<CarveShape> shapes;
        // The boxes are too far apart to enclose ground. Every third set has its sides on the polygons' edges.
        for (const Vector3f& near : {Vector3f{4, 0, 4}, {12, 0, 4}, {8, 0, 11}})
            shapes.push_back(seed % 3 ? Box(near + Vector3f{between(-1, 1), 0, between(-1, 1)},
                                            {between(0.1f, 1.2f), 1, between(0.1f, 1.2f)}, between(0, 3))
                                      : Box(near, {0.5f * float(1 + random() % 3), 1, 0.5f * float(1 + random() % 3)}));
        CarveAll(world, shapes);

        for (int sample = 0; sample < 150; ++sample) {
            const Vector3f point{between(0.1f, 15.9f), 0, between(0.1f, 15.9f)};
            // For one hull the largest plane distance is negative inside and positive outside. The
            // smallest of these over all hulls is negative as soon as one contains the point: 0.3
            // and 2 give 0.3, but -0.2 and 2 give -0.2.
            float outside = FLT_MAX;
            for (const CarveShape& shape : shapes) {
                float farthest = -FLT_MAX;
                for (const Plane& plane : MakeCarveHull(shape, {}, 0.5f, 2))
                    farthest = std::max(farthest, plane.GetDistance(point));
                outside = std::min(outside, farthest);
            }
            // This close to a hull's side, rounding may decide either way.
            if (std::abs(outside) < 0.01f) continue;
            ASSERT_EQ(world.At(point).handle != 0, outside > 0) << seed << " at " << point.x << ", " << point.z;
            if (outside < 0 || sample % 3) continue;
            // The start is a corner of the mesh that no box reaches, so every point outside the
            // hulls must be reachable from it.
            const TestNavMesh::Path path = world.FindPath({0.1f, 0, 15.9f}, point);
            ASSERT_TRUE(path.IsComplete()) << seed << " to " << point.x << ", " << point.z;
            ASSERT_TRUE(StaysOnMesh(world, path)) << seed;
        }
    }
}

TEST(NavCarving, NeighboursAreJoinedBothWaysWhereSliversAreLeft) {
    TestNavMesh world(PlanFromMap({"....", "....", "....", "...."}, 10));
    // The third box covers x from 7 to 11 and z from 27 to 31, so it cuts across the edges at x =
    // 10 and z = 30 and leaves narrow strips beside them.
    CarveAll(world, {Box({1, 0, 34}, {1, 2, 1}), Box({7, 0, 33}, {1, 2, 1}), Box({9, 0, 29}, {2, 2, 2})});
    const MeshTile& tile = world.mesh.tileAtSlot(0);
    for (int index = 0; index < tile.header->polygonCount; ++index)
        for (const PolyLink& link : tile.linksOf(tile.polygons[index]))
            EXPECT_TRUE(world.mesh.resolveHandle(link.target).ownLinks().find(world.mesh.tileHandleOf(tile) | index))
                << index;
}

TEST(NavCarving, PiecesKeepTheirHeightMeshAndTheTileItsConnectors) {
    NavMeshPlan plan = PlanFromMap({".#."}, 8);
    plan.hasHeightMesh = true;
    plan.polygons[0].middleHeight = 0.8f;
    // The connector starts at the corner (8, 0, 8) of the first square, so after carving it must
    // hang on to the piece that has this corner.
    plan.connectors = {{{8, 0, 8}, {17, 0, 4}}};
    TestNavMesh world(plan);
    const HeightMeshQuery heights;
    world.query.setHeightQuery(&heights);
    CarveAll(world, {Box({4, 0, 2}, {0.2f, 1, 0.2f})});

    EXPECT_FALSE(world.At({4, 0, 2}).handle);
    EXPECT_NEAR(world.At({4, 0, 4}).point.y, 0.8f, 0.001f);
    // The square is 8 wide and rises from 0 at its edge to 0.8 in the middle. One unit in from the
    // edge is a quarter of the way, hence 0.2.
    EXPECT_NEAR(world.At({1, 0, 4}).point.y, 0.2f, 0.001f);
    // The gap between the squares can be passed only by the connector, and the way to it leads
    // round the hole.
    EXPECT_TRUE(world.FindPath({4, 0, 0.5f}, {20, 0, 4}).IsComplete());
}

TEST(NavCarving, IsRefusedWhenHandlesHaveNoRoomForThePieces) {
    std::vector<uint8_t> bytes = WriteTileSet(PlanFromMap({"."}, 8)).bytes;
    const int32_t capacity = 2;
    // Lowers the capacity in the set's header before loading. A hole in the middle of the single
    // polygon leaves more than two pieces.
    memcpy(&bytes[offsetof(TileSetHeader, setup.polygonCapacity)], &capacity, sizeof capacity);
    Nav::NavMesh mesh;
    mesh.loadTileSet(bytes);
    const CarveShape shape = Box({4, 0, 4}, {1, 1, 1});
    CarveTile(mesh, 0, {&shape, 1});
    EXPECT_THAT(TakeReports(), ElementsAre(testing::HasSubstr("Too many polygons created")));
    // The refused carving must leave the tile as it was, with its one polygon.
    EXPECT_EQ(mesh.tileAtSlot(0).header->polygonCount, 1);
}
