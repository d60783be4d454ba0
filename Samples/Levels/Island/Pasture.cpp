/*
 * Builds a walled meadow: a walkable mesh with a hole in the shape of the wall, the wall and gate
 * that stand in that hole, and a flock with stops on both sides. The mesh, stones, colliders and
 * gate all take their x from the constants below, so that they agree. AddPasture gives the
 * terrains to the mesh and hangs everything else under one transform. Shapes follow the uneven
 * ground through OnGround, while the mesh stays level.
 */
#include "Samples/Levels/Island/Pasture.h"
#include "Packer/Navigation/LevelNavMesh.h"
#include "Samples/Levels/Harbour/Palette.h"
#include "Samples/Scripts/Island/FieldGate.h"
#include "Samples/Workshop/Props.h"
#include "Samples/Workshop/Shape.h"

using namespace Palette;

namespace {
// The wall runs along x, through the origin.
constexpr float kWallWest = -12, kCreep = -7, kGateWest = 0, kGateEast = 4.5f, kWallEast = 10;
constexpr float kWallThickness = 0.7f, kSheepRadius = 0.6f;
constexpr float kClearance = kWallThickness / 2 + kSheepRadius;

Vector3 OnGround(float x, float z) { return {x, IslandHeight(x, z), z}; }

void AddNavMesh(const std::array<IslandHalf, 2>& halves) {
    constexpr float kEast = 15, kDepth = 9;
    constexpr float kGateway = kGateWest + kSheepRadius, kWayRound = kWallEast + kSheepRadius;
    // The gateway is drawn in by a sheep's radius on both sides, so it can be walked from 0.6 to
    // 3.9 although the gap is 0 to 4.5. The mesh begins at the wall's west end, which leaves no
    // way round there; in the east it goes on to 15. With the origin at x = 0, tiles meet at 0, so
    // a column ends there and no polygon crosses over.
    constexpr float xs[] = {kWallWest, -6, 0, kGateway, kGateEast - kSheepRadius, kWayRound, kEast};
    constexpr float zs[] = {-kDepth, -kClearance, kClearance, kDepth};
    // The navigation mesh is level: where the ground rises, the sheep take their height from the terrains.
    const auto corner = [](float x, float z) { return Vector3f{x, kMeadowHeight, z}; };

    NavMeshPlan plan;
    plan.origin = {0, 0, -kDepth};
    plan.tileSize = 2 * kDepth;
    plan.agentRadius = kSheepRadius;
    for (size_t row = 0; row + 1 < std::size(zs); ++row)
        for (size_t column = 0; column + 1 < std::size(xs); ++column) {
            const float west = xs[column], east = xs[column + 1], south = zs[row], north = zs[row + 1];
            // Comparing floats for equality works because west is copied from the same constants.
            // Of the middle row only 0.6 to 3.9 and 10.6 to 15 are kept, so 14 of the 18 cells
            // become polygons.
            if (south == -kClearance && west != kGateway && west != kWayRound) continue; // the wall
            plan.polygons.push_back(
                {{corner(west, south), corner(west, north), corner(east, north), corner(east, south)}});
        }
    // The creep is no polygon but a link. Its ends, 1.5 from the wall's middle line, lie beyond
    // the clearance of 0.95 and so on the mesh.
    plan.connectors.push_back({corner(kCreep, -1.5f), corner(kCreep, 1.5f)});

    std::vector<TerrainUnderNavMesh> terrains;
    for (const IslandHalf& half : halves) terrains.push_back({half.place->position(), half.data});
    SetLevelNavMesh(WriteTileSet(plan), terrains);
}

void AddWall(const Ref<Transform>& pasture) {
    constexpr float kCreepWidth = 1.3f, kCreepHeight = 1.4f;
    Shape wall;
    const auto addStones = [&](float from, float to) {
        AddComponent(Place(pasture, "Stones", OnGround((from + to) / 2, 0)), "BoxCollider",
                     {{"m_Size", Vector3(to - from, 2, kWallThickness)}});
        // Rounding down makes each stone at least 1 long: the 4.35 west of the creep give 4 stones
        // of about 1.09. A stretch shorter than 1 would get a collider but no stones.
        const int count = int(to - from);
        const float length = (to - from) / float(count);
        for (int i = 0; i < count; ++i) {
            const float x = from + (float(i) + 0.5f) * length, chance = Scatter(i, count);
            wall.AddBox(Color::Lerp(kStone, kSand, float(i % 3) / 5), OnGround(x, 0),
                        {length, 0.8f + 0.25f * chance, kWallThickness});
        }
    };
    addStones(kWallWest, kCreep - kCreepWidth / 2);
    addStones(kCreep + kCreepWidth / 2, kGateWest);
    addStones(kGateEast, kWallEast);
    for (float side : {-1.f, 1.f})
        wall.AddBox(kStone, OnGround(kCreep + side * (kCreepWidth / 2 + 0.2f), 0), {0.45f, kCreepHeight, 0.8f});
    wall.AddBox(kSlate, OnGround(kCreep, 0) + Vector3(0, kCreepHeight, 0), {kCreepWidth + 1.1f, 0.25f, 1});
    for (float x : {kGateWest, kGateEast}) wall.AddBox(kTar, OnGround(x, 0), {0.35f, 1.7f, 0.8f});
    wall.ShowAt(Place(pasture, "Wall"));
}

void AddGate(const Ref<Transform>& pasture) {
    constexpr float kWidth = kGateEast - kGateWest, kThickness = 0.12f;
    Shape bars;
    for (float y : {0.3f, 0.7f, 1.1f}) bars.AddBox(kRed, {kWidth / 2, y, 0}, {kWidth, 0.2f, kThickness});
    for (float x : {0.3f, kWidth / 2, kWidth - 0.3f}) bars.AddBox(kRed, {x, 0.15f, 0}, {0.2f, 1.3f, 2 * kThickness});
    // The bars are built from x = 0 eastwards, so turning this transform swings the gate about its
    // west end, and the obstacle below it swings along.
    const Ref<Transform> hinge = Place(pasture, "Gate", OnGround(kGateWest, 0));
    bars.ShowAt(hinge);
    AddScript<FieldGate>(hinge);

    // An obstacle carves a box around its own origin.
    const Ref<Transform> leaf = Place(hinge, "Leaf", {kWidth / 2, 0, 0});
    // With a radius of 0.5 the box is 1 wide before scaling, so the scale makes it as long and
    // thin as the gate, 4.5 by 0.12.
    leaf->SetLocalScale({kWidth, 1, kThickness});
    AddComponent(leaf, "NavMeshObstacle",
                 {{"m_Carve", true}, {"m_Radius", 0.5f}, {"m_Height", 1}, {"m_MoveThreshold", 0.15f}});
}

/// It faces +z.
Shape ShapeSheep(const Color& wool) {
    const Color face = Rgb(0x35302F);
    Shape sheep;
    for (float x : {-0.25f, 0.25f})
        for (float z : {-0.38f, 0.38f}) sheep.AddBox(face, {x, 0, z}, {0.14f, 0.45f, 0.14f});
    // Neighbouring lofts share a ring, so the fleece has no gaps. The circle is centred on z = 0,
    // so the stretch lengthens the body without shifting it.
    const auto ring = [](float y, float size) {
        Shape::Outline outline = Shape::Circle({0, y, 0}, size, 8);
        for (Vector3& corner : outline) corner.z *= 1.45f;
        return outline;
    };
    sheep.AddLoft(wool, ring(0.35f, 0.38f), ring(0.6f, 0.54f));
    sheep.AddLoft(wool, ring(0.6f, 0.54f), ring(0.95f, 0.52f));
    sheep.AddLoft(wool, ring(0.95f, 0.52f), ring(1.17f, 0.3f));
    sheep.AddBox(face, {0, 0.8f, 0.85f}, {0.32f, 0.36f, 0.48f});
    sheep.AddBox(face, {0, 1.04f, 0.72f}, {0.68f, 0.08f, 0.14f});
    return sheep;
}

void AddSheep(const Ref<Transform>& pasture) {
    constexpr int kFlock = 9, kBlackSheep = 4, kStops = 6;
    const Ref<Material> whitePaint = MakePaint(Color::white()), blackPaint = MakePaint(Color::white());
    const Ref<Mesh> white = ShapeSheep(kChalk).MakeMesh(whitePaint), black = ShapeSheep(kSlate).MakeMesh(blackPaint);
    for (int i = 0; i < kFlock; ++i) {
        // They alternate between the two sides of the wall.
        std::vector<Vector3> stops;
        // k flips the sign of z from stop to stop, and i / 2 gives sheep in pairs the same side.
        // Because kStops is even, the first and the last stop are on opposite sides too. For a
        // Scatter from 0 to 1, x stays within -10 to 11 and z is 3 to 8 from the wall, which is
        // inside the mesh.
        for (int k = 0; k < kStops; ++k)
            stops.push_back(OnGround(-10 + 21 * (float(i) + 2 * Scatter(i, k)) / (kFlock + 1),
                                     ((i / 2 + k) % 2 ? 1 : -1) * (3 + 5 * Scatter(k, i + kFlock))));
        const Ref<Transform> sheep = Place(pasture, "Sheep", stops.back());
        sheep->SetLocalRotation(Quaternion::Euler(0, 360 * Scatter(i, kStops), 0));
        AddComponent(sheep, "NavMeshAgent",
                     {{"m_Radius", kSheepRadius},
                      {"m_Height", 1.2f},
                      {"m_BaseOffset", 0},
                      {"m_Speed", 1.4f + 0.6f * Scatter(kStops, i)},
                      {"m_AngularSpeed", 240},
                      {"avoidancePriority", 50 + i}});
        AddComponent(sheep, "Wanderer", {{"m_Stops", stops}, {"m_Rest", 2 + i % 4}});
        AddMesh(sheep, i == kBlackSheep ? black : white, i == kBlackSheep ? blackPaint : whitePaint);
    }
}
} // namespace

void AddPasture(const Ref<Transform>& scene, const std::array<IslandHalf, 2>& halves) {
    const Ref<Transform> pasture = Place(scene, "Pasture");
    AddNavMesh(halves);
    AddWall(pasture);
    AddGate(pasture);
    AddSheep(pasture);
}
