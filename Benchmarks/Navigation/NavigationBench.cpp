/*
 * Measures path search through a maze, the update of a walking crowd, and the carving of a tile.
 * SearchPathPlainly and SearchPath cross the same maze between the same points, the first with the
 * bare PlainSearch as a yardstick. Both report the polygons they expanded, so a slower step can be
 * told from a longer search. UpdateCrowd runs two crowd sizes at the same density, and
 * RestoreAndCarveTile resets and cuts one tile over and over.
 */
#include "Runtime/Nav/Crowd/AgentCrowd.h"
#include "Runtime/Nav/Geometry.h"
#include "Runtime/Navigation/Carving/CarveMesh.h"
#include "Tests/Support/TestNavMeshes.h"
#include <benchmark/benchmark.h>
#include <map>
#include <queue>

using namespace Nav;

namespace {
constexpr int kMazeSize = 48;
// A square of the map is two metres wide, so 1 and 2 * 48 - 1 = 95 are the middles of the first
// and the last square.
constexpr Vector3f kMazeStart{1, 0, 1}, kMazeEnd{2 * kMazeSize - 1, 0, 2 * kMazeSize - 1};

NavMeshPlan PlanMaze() {
    std::vector<std::string> map = MakeRandomMap(kMazeSize, 25, 3);
    // Opens 4 by 4 squares in two opposite corners, so that start and end do not lie in a wall.
    // For i = 5 these are map[1][1] and map[46][46].
    for (int i = 0; i < 16; ++i) map[i / 4][i % 4] = map[kMazeSize - 1 - i / 4][kMazeSize - 1 - i % 4] = '.';
    return PlanFromMap(map);
}

/// A* with a binary heap over adjacency arrays, with no tiles, handles, filters or heights. It has the same graph: a
/// node lies where its portal is entered, and the estimate is the distance from its polygon to the goal.
class PlainSearch {
public:
    // Flattens the mesh in two passes: the first numbers the polygons, the second stores their
    // corners and ways. One pass would not do, since a link can lead to a polygon that gets its
    // number later.
    explicit PlainSearch(TestNavMesh& world) {
        for (int slot = 0; slot < world.mesh.tileSlotCount(); ++slot) {
            const MeshTile& tile = world.mesh.tileAtSlot(slot);
            for (int i = 0; i < tile.header->polygonCount; ++i)
                indices.emplace(world.mesh.tileHandleOf(tile) | i, int(indices.size()));
        }
        m_Places.resize(indices.size());
        for (const auto& [handle, index] : indices) {
            const Element element = world.mesh.resolveHandle(handle);
            m_Places[index].corners = element.tile->cornersOf(*element.polygon);
            for (const PolyLink& link : element.ownLinks()) {
                Portal portal;
                world.query.portalBetween(handle, link.target, portal);
                // The lookup relies on the first pass having numbered the target, because
                // operator[] would insert a missing handle with number 0.
                m_Places[index].ways.push({indices[link.target], portal});
            }
        }
    }

    // Returns the number of expanded polygons, not a path. All nodes are reset first, and a cost
    // of FLT_MAX then marks a node that has not been reached.
    int Run(int start, int end) {
        m_Nodes.assign(m_Places.size(), {});
        m_Nodes[start] = {kMazeStart, 0};
        std::priority_queue<std::pair<float, int>, std::vector<std::pair<float, int>>, std::greater<>> open;
        int expanded = 0;
        // Stops once the goal has the smallest total, not when it is first reached, as a cheaper
        // way to it may still be open. An empty queue means that there is no way.
        for (open.push({0, start}); !open.empty() && open.top().second != end;) {
            const auto [total, index] = open.top();
            open.pop();
            const Node& node = m_Nodes[index];
            // A node that gets cheaper is pushed again and its old entry stays. If a total of 12
            // drops to 10, the 10 is expanded first, and the 12 is skipped here when it comes up.
            if (total > node.cost + node.estimate) continue;
            ++expanded;
            for (const auto& [target, portal] : m_Places[index].ways) {
                if (target == node.parent) continue;
                Node& next = m_Nodes[target];
                // The point and the estimate are fixed when the node is first reached. A cheaper
                // way found later changes just the cost and the parent.
                if (next.cost == FLT_MAX) {
                    const float t = distanceToSegment2D(node.point, portal.left, portal.right).t;
                    // Keeps the point off the portal's ends: a nearest point at t = 0 moves in to
                    // 5% of the width.
                    next.point = pointAlong(portal.left, portal.right, std::clamp(t, 0.05f, 0.95f));
                    // The factor keeps the estimate a little below the true distance, so rounding
                    // hardly lifts it above: 100 metres count as 99.9.
                    next.estimate = 0.999f * distance(kMazeEnd, clampToPolygon2D(kMazeEnd, m_Places[target].corners));
                }
                const float cost = node.cost + distance(node.point, next.point);
                if (cost >= next.cost) continue;
                next.cost = cost;
                next.parent = index;
                open.push({cost + next.estimate, target});
            }
        }
        return expanded;
    }

    // Public, because callers have to turn handles into the numbers that Run takes.
    std::map<PolyHandle, int> indices;

private:
    struct Place {
        PolygonCorners corners;
        FixedList<std::pair<int, Portal>, NAV_POLY_MAX_VERTS> ways;
    };
    struct Node {
        Vector3f point;
        float cost = FLT_MAX, estimate = 0;
        int parent = -1;
    };
    std::vector<Place> m_Places;
    std::vector<Node> m_Nodes;
};
} // namespace

static void SearchPathPlainly(benchmark::State& state) {
    TestNavMesh world(PlanMaze());
    PlainSearch search(world);
    const int start = search.indices[world.At(kMazeStart).handle], end = search.indices[world.At(kMazeEnd).handle];
    int expanded = 0;
    for (auto _ : state) benchmark::DoNotOptimize(expanded = search.Run(start, end));
    state.counters["expanded"] = expanded;
}
BENCHMARK(SearchPathPlainly);

/// Should take at most 1.5 times as long as SearchPathPlainly.
static void SearchPath(benchmark::State& state) {
    TestNavMesh world(PlanMaze(), 4096);
    const PolyHandle start = world.At(kMazeStart).handle, end = world.At(kMazeEnd).handle;
    PolyHandle path[256];
    int expanded = 0, count;
    for (auto _ : state) {
        world.query.startPathSearch(start, end, kMazeStart, kMazeEnd, world.filter);
        // With this limit the search runs to its end in a single call.
        world.query.stepPathSearch(INT32_MAX, &expanded);
        // Writing out the path is timed as well, which PlainSearch does not do.
        if (world.query.finishPathSearch(path, count) != NAV_RESULT_OK)
            state.SkipWithError("The maze has no way through.");
    }
    state.counters["expanded"] = expanded;
}
BENCHMARK(SearchPath);

/// One agent for every eight square metres walks to and fro over eight metres, on one thread. The time for each agent
/// should grow by at most 1.5 times from 100 to 2,000 agents.
static void UpdateCrowd(benchmark::State& state) {
    // The agents stand in a square grid: 100 make a side of 10, and 2,000 a side of 45.
    const int count = int(state.range(0)), side = int(std::ceil(std::sqrt(count)));
    // Agents are 2.83 metres apart, the root of 8, which is 1.42 squares. A side of 10 needs 14 +
    // 4 = 18 squares, where the extra four leave room for the walks beyond the outer homes.
    const size_t squares = size_t(side * 1.42f) + 4;
    TestNavMesh world(PlanFromMap({squares, std::string(squares, '.')}));
    AgentCrowd crowd(count, 100 * count); // enough iterations that no agent waits for a path
    crowd.attachNavMesh(world.mesh, 0.5f);
    // Even legs end four metres to one side of the home and odd legs four metres to the other, so
    // a leg is eight metres long. The direction turns by 2.4 radians from one agent to the next,
    // so paths cross.
    const auto placeOf = [&](int i, int leg) {
        const Vector3f home{4 + 2.83f * float(i % side), 0, 4 + 2.83f * float(i / side)};
        return home + Vector3f{std::cos(2.4f * i), 0, std::sin(2.4f * i)} * (leg % 2 ? 4 : -4);
    };
    for (int i = 0; i < count; ++i) crowd.admitAgent(placeOf(i, 0), {});

    // The path queue takes eight requests an update.
    constexpr int kFramesPerLeg = 256;
    Context context;
    int frame = 0;
    const auto runFrame = [&] {
        // Spreads the requests over the leg: frame 5 serves agents 5, 261, 517 and so on. With
        // 2,000 agents that is at most 8 in a frame, which the queue can just take.
        for (int i = frame % kFramesPerLeg; i < count; i += kFramesPerLeg)
            crowd.requestDestination(i, crowd.findNearest(i, placeOf(i, 1 + frame / kFramesPerLeg)));
        crowd.update(context, 0.01f, nullptr);
        ++frame;
    };
    while (frame < kFramesPerLeg) runFrame();
    // The untimed first leg has given each agent a destination.
    for (auto _ : state) runFrame();
    state.SetItemsProcessed(state.iterations() * count);

    // Agents at the edge of the crowd have fewer neighbours to avoid, and a small crowd has a larger share of them.
    double neighbours = 0;
    for (int i = 0; i < count; ++i) neighbours += crowd.agent(i).neighbours.count;
    state.counters["neighbours"] = neighbours / count;
}
// A fixed 512 iterations are two whole legs, so both sizes are measured over the same phases of
// the walk.
BENCHMARK(UpdateCrowd)->Arg(100)->Arg(2000)->Iterations(512);

static void RestoreAndCarveTile(benchmark::State& state) {
    TestNavMesh world(PlanFromMap({12, std::string(12, '.')}));
    CarveShape shape{{}, {1.5f, 1, 0.5f}};
    // The map reaches from 0 to 24 metres, so the shape sits in its middle, turned by about 33
    // degrees so that its sides do not line up with the squares.
    shape.localToWorld.SetTR({12, 0, 12}, Normalize(Quaternionf{0, 0.3f, 0, 1}));
    for (auto _ : state) {
        // Has to come before the carving, which would otherwise start from the tile that the last
        // iteration cut.
        world.mesh.restoreTileFromSet(world.set.bytes, 4);
        CarveTile(world.mesh, 4, {&shape, 1});
    }
}
BENCHMARK(RestoreAndCarveTile);
