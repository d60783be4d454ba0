/*
 * Builds the quay level out of boxes, cylinders and one cloth mesh. MakeQuay creates the shared
 * paints, sets up camera and weather, and hands scene and paints to one function for each part of
 * the view. Those functions place transforms, hang blocks and poles on them, and attach physics
 * components as lists of stored field values. Nothing here runs during play: the bodies, joints,
 * wheels and cloth, with the Sway and Roller scripts, take over from the placed positions, so
 * these must fit together from the start.
 */
#include "Samples/Levels/Yards/Patterns.h"
#include "Samples/Levels/Yards/Yards.h"
#include "Samples/Scripts/Yards/Roller.h"
#include "Samples/Scripts/Yards/Sway.h"
#include "Samples/Workshop/Props.h"
#include "Samples/Workshop/Signs.h"
#include "Samples/Workshop/Weather.h"
#include "ScriptApi/Graphics/Mesh.h"

// The quay's top is at y = 0, and its edge runs along x.
static constexpr float kEdge = -2, kWaterLevel = -1.2f;
static constexpr float kLane = 0.4f; // the z along which the cart rolls

// The tile counts are for a whole face of the block, so they have to follow its size. Each call
// paints a texture of its own.
static Ref<Material> MakeTiled(const Color& color, Patterns::Pattern* pattern, Vector2 tiles) {
    const Ref<Material> material = MakePaint(color, Paint(pattern, Patterns::Edges::Repeat));
    material->SetMainTextureScale(tiles);
    return material;
}

namespace {
// Created once in MakeQuay and passed by reference, so that blocks of one colour share a material.
struct Paints {
    const Ref<Material> timber = MakePaint({0.5f, 0.33f, 0.2f}), iron = MakePaint({0.18f, 0.19f, 0.23f}),
                        yellow = MakePaint({1, 0.74f, 0.15f}), green = MakePaint({0.15f, 0.5f, 0.42f}),
                        white = MakePaint({0.95f, 0.93f, 0.88f}), tiles = MakePaint({0.55f, 0.25f, 0.2f}),
                        crate = MakeTiled(Color::white(), Patterns::Crate, {1, 1});
};
} // namespace

// Returns the prop it was given, so that placing and turning can be nested in one expression.
static Ref<Transform> Turn(const Ref<Transform>& prop, const Vector3& degrees) {
    prop->SetLocalRotation(Quaternion::Euler(degrees));
    return prop;
}

static Ref<Transform> AddBlock(const Ref<Transform>& parent, const Vector3& center, const Vector3& size,
                               const Ref<Material>& material, const Vector3& degrees = {}) {
    return Turn(PlaceBox(parent, "Block", center, size, material), degrees);
}

static void AddPole(const Ref<Transform>& parent, const Vector3& center, float diameter, float height,
                    const Ref<Material>& material) {
    PlaceCylinder(parent, "Pole", center, diameter / 2, height, material);
}

// Gives a block its collider and returns it, because the cloth in AddBarge has to name the
// colliders that hold it.
static PackedObject MakeSolid(const Ref<Transform>& block) { return AddComponent(block, "BoxCollider"); }

// A kinematic body ignores forces and goes where its transform is moved, yet joints and cloth can
// still be fastened to it. The crane's jib and the barge's boom are both driven this way.
static PackedObject AddSwayingBody(const Ref<Transform>& part, float degrees, float period, float delay) {
    const auto sway = AddScript<Sway>(part);
    sway->degrees = degrees;
    sway->period = period;
    sway->delay = delay;
    return AddComponent(part, "Rigidbody", {{"m_IsKinematic", true}});
}

static void AddWaterfront(const Ref<Transform>& scene, const Paints& paints) {
    const Color stone(0.74f, 0.7f, 0.64f);
    // The box is 1 high and centred 0.5 below the water level, which puts its top exactly there.
    // 700 / 175 makes each ripple tile 4 metres wide.
    AddBlock(scene, {0, kWaterLevel - 0.5f, 0}, {700, 1, 700},
             MakeTiled(Color::white(), Patterns::Ripples, {175, 175}));
    // Reaches from x = -34 to 14 and from the edge back to z = 16, with its top at 0. Both tile
    // counts come to 3 metres a tile: 48 / 16 and 18 / 6.
    MakeSolid(AddBlock(scene, {-10, -1, kEdge + 9}, {48, 2, 18}, MakeTiled(stone, Patterns::Paving, {16, 6})));
    // The extra 0.1 of height lifts this kerb 0.05 above the paving, so the two top faces don't
    // coincide and flicker.
    AddBlock(scene, {-10, -1, kEdge}, {48, 2.1f, 0.4f}, MakeTiled(stone * 0.8f, Patterns::Paving, {20, 1}));
    for (float x = -14; x < 14; x += 4) {
        AddPole(scene, {x, 0.25f, kEdge + 0.1f}, 0.3f, 0.5f, paints.iron);
        AddPole(scene, {x, 0.5f, kEdge + 0.1f}, 0.45f, 0.1f, paints.iron);
        AddPole(scene, {x + 2, -0.9f, kEdge - 0.3f}, 0.3f, 2, paints.timber);
    }

    constexpr float kWidth = 4, kStorey = 1.5f;
    const Color walls[] = {{0.95f, 0.45f, 0.35f}, {1, 0.82f, 0.45f}, {0.5f, 0.72f, 0.85f}, {1, 0.95f, 0.85f}};
    for (int i = 0; i < 7; ++i) {
        // The storeys run 2, 3, 3, 2, 3, 3, 2, as i * i % 3 is 0 or 1. A square with sides of
        // kWidth / sqrt(2), about 2.83, has a diagonal of kWidth, so once turned by 45 degrees its
        // corners meet the tops of the walls.
        const float storeys = float(2 + i * i % 3), height = storeys * kStorey, gable = kWidth / std::sqrt(2.f);
        const Ref<Transform> house = Place(scene, "Warehouse", {-22 + (kWidth + 0.2f) * float(i), 0, 12});
        const Color& wall = walls[i % std::size(walls)];
        AddBlock(house, {0, height / 2, 0}, {kWidth, height, 5}, MakeTiled(wall, Patterns::Facade, {3, storeys}));
        // Only the upper half shows, as the gable. The lower half is hidden in the walls, for
        // which the depth must stay below their 5.
        AddBlock(house, {0, height, 0}, {gable, gable, 4.9f}, MakePaint(wall * 0.8f), {0, 0, 45});
        // Each roof slab is centred halfway up its slope: from the eaves at x = 2 to the ridge at
        // x = 0 and 2 higher, that is x = 1 and 1 higher.
        for (float side : {-1, 1})
            AddBlock(house, {side * kWidth / 4, height + kWidth / 4, 0}, {gable + 0.2f, 0.2f, 5.4f}, paints.tiles,
                     {0, 0, -side * 45});
    }
}

static void AddCrates(const Ref<Transform>& scene, const Paints& paints) {
    constexpr int kRows = 5;
    constexpr float kSize = 0.7f;
    for (int row = 0; row < kRows; ++row)
        for (int i = 0; i < kRows - row; ++i) {
            // Centres each row on the same point, so a crate sits over the gap between two below.
            // Row 0 runs from -2 to 2 steps, row 1 from -1.5 to 1.5.
            const float across = (float(i) - float(kRows - row - 1) / 2) * (kSize + 0.06f);
            // Equal shares in x and z run the wall diagonally across the cart's lane, and the
            // crates' turn of 45 degrees squares them with it. The step of 0.76 shrinks to about
            // 0.75 here, still more than kSize, so neighbours start without overlapping.
            const Vector3 center{-1.5f + 0.7f * across, (float(row) + 0.5f) * kSize, kLane + 0.6f + 0.7f * across};
            const Ref<Transform> crate = AddBlock(scene, center, Vector3::one() * kSize, paints.crate, {0, 45, 0});
            crate->SetName("Crate");
            MakeSolid(crate);
            AddComponent(crate, "Rigidbody", {{"m_Mass", 4}});
        }
}

static void AddCartOnRamp(const Ref<Transform>& scene, const Paints& paints) {
    constexpr float kSlope = 17, kRadius = 0.42f, kTravel = 0.2f;
    const Ref<Transform> foot = Place(scene, "Ramp", {-4.2f, 0, kLane}); // the ramp's z axis points downhill
    // The turn of 90 degrees points z along the scene's x axis, and the slope then tips it
    // downwards. The origin is the foot of the ramp, so negative z is uphill.
    foot->SetEulerAngles({kSlope, 90, 0});
    // Centred 1.5 down with a height of 3, the block has its top face through the foot's origin.
    // Heights in this frame are therefore heights above the slope.
    MakeSolid(AddBlock(foot, {0, -1.5f, -6}, {2.8f, 3, 12}, MakeTiled({0.8f, 0.62f, 0.45f}, Patterns::Paving, {1, 3})));

    // At radius plus travel above the slope, the fully extended wheels just touch it, so the cart
    // neither drops nor starts inside the ramp.
    const Ref<Transform> cart = Place(scene, "Cart", foot->TransformPoint(0, kRadius + kTravel, -6.5f));
    cart->SetRotation(foot->rotation());
    AddComponent(cart, "Rigidbody", {{"m_Mass", 200}, {"m_Drag", 0.29f}});
    MakeSolid(AddBlock(cart, {0, 0.1f, 0}, {1.2f, 0.5f, 2.2f}, paints.green));
    for (float z : {-0.55f, 0.2f}) {
        AddPole(cart, {0, 0.7f, z}, 0.68f, 0.8f, paints.timber);
        AddPole(cart, {0, 0.9f, z}, 0.71f, 0.07f, paints.iron);
    }
    for (float x : {-0.72f, 0.72f})
        for (float z : {-0.7f, 0.7f}) {
            // The collider carries the cart, while the visible wheel is a separate object that
            // Roller turns.
            AddComponent(Place(cart, "Suspension", {x, 0, z}), "WheelCollider",
                         {{"m_Radius", kRadius},
                          {"m_SuspensionDistance", kTravel},
                          {"m_SuspensionSpring.spring", 9000},
                          {"m_SuspensionSpring.damper", 500}});
            // The turn lays the cylinder's axis across the cart. The 0.15 fits the cart at rest: a
            // quarter of 200 kg weighs about 490 N, which presses a spring of 9000 by 0.05 of its
            // 0.2 travel.
            const Ref<Transform> wheel = Turn(Place(cart, "Wheel", {x, -0.15f, z}), {0, 0, -90});
            AddScript<Roller>(wheel)->radius = kRadius;
            AddPole(wheel, {}, 2 * kRadius, 0.12f, paints.iron);
            // Three bars through the hub make six spokes. They are thicker than the wheel, 0.16
            // against 0.12, so they show on both sides.
            for (float degrees : {0, 60, 120})
                AddBlock(wheel, {}, {1.7f * kRadius, 0.16f, 0.07f}, paints.yellow, {0, degrees, 0});
        }
    MakeSolid(AddBlock(scene, {12.5f, 0.4f, kLane + 0.5f}, {0.6f, 0.8f, 5}, paints.timber)); // stops the cart
}

/// The jib is kinematic; cable and load hang from it on ball joints.
static void AddCrane(const Ref<Transform>& scene, const Paints& paints) {
    constexpr float kHeight = 7, kReach = 4.6f, kCable = 2.4f, kLoad = 1.2f;
    const Vector3 base{-0.4f, 0, 6.2f};
    MakeSolid(AddBlock(scene, base + Vector3(0, 0.3f, 0), {1.8f, 0.6f, 1.8f}, paints.iron));
    MakeSolid(AddBlock(scene, base + Vector3(0, kHeight / 2, 0), {0.55f, kHeight, 0.55f}, paints.yellow));

    const Ref<Transform> jib = Place(scene, "Jib", base + Vector3(0, kHeight, 0));
    jib->SetEulerAngles({0, -135, 0});
    // Runs from 1.8 behind the mast, where the counterweight hangs, to 0.2 beyond the point that
    // holds the cable.
    AddBlock(jib, {0, 0.15f, kReach / 2 - 0.8f}, {0.35f, 0.3f, kReach + 2}, paints.yellow);
    AddBlock(jib, {0, 0.8f, 0}, {0.25f, 1.2f, 0.25f}, paints.yellow);
    // Over half its length the stay rises or falls by about 0.55, so it joins the top of the post
    // at 1.4 to the top of the jib at 0.3.
    AddBlock(jib, {0, 0.82f, kReach / 2}, {0.06f, 0.06f, kReach + 0.1f}, paints.iron, {13.5f, 0, 0});
    AddBlock(jib, {0, 0.82f, -0.85f}, {0.06f, 0.06f, 2}, paints.iron, {-33, 0, 0});
    AddBlock(jib, {0, -0.15f, -1.5f}, {0.8f, 0.8f, 0.8f}, paints.iron);
    AddBlock(jib, {0, -0.45f, 0.3f}, {0.95f, 0.9f, 1.1f}, paints.green);

    PackedObject above = AddSwayingBody(jib, 35, 10, 0);
    // The origin of a part is where it hangs from the part above.
    auto hang = [&](const Ref<Transform>& part, float mass) {
        constexpr int kLocked = 0;
        const PackedObject body = AddComponent(part, "Rigidbody", {{"m_Mass", mass}, {"m_AngularDrag", 0.3f}});
        // The exchange connects this part to the body above and leaves its own body in place for
        // the next part, so parts must be hung from the top down. Locking the three motions holds
        // the anchor still but leaves rotation free.
        AddComponent(part, "ConfigurableJoint",
                     {{"m_ConnectedBody", std::exchange(above, body)},
                      {"m_Anchor", Vector3::zero()},
                      {"m_XMotion", kLocked},
                      {"m_YMotion", kLocked},
                      {"m_ZMotion", kLocked}});
    };
    // Needs the jib's final position and rotation, so it comes after both are set. Cable and load
    // belong to the scene, not to the jib, and only joints tie them to it.
    const Vector3 tip = jib->TransformPoint(0, 0, kReach);
    const Ref<Transform> cable = Place(scene, "Cable", tip);
    MakeSolid(AddBlock(cable, {0, -kCable / 2, 0}, {0.06f, kCable, 0.06f}, paints.iron));
    hang(cable, 10);

    // The lower end of the cable, which becomes the pivot because the anchor is the part's origin.
    const Ref<Transform> load = Place(scene, "Load", tip - Vector3(0, kCable, 0));
    AddPole(load, {0, -0.1f, 0}, 0.25f, 0.3f, paints.iron);
    MakeSolid(AddBlock(load, {0, -0.25f - kLoad / 2, 0}, Vector3::one() * kLoad, paints.crate));
    hang(load, 40);
}

/// A grid in x and y that hangs from its origin and faces -z.
static Ref<Mesh> MakeSailMesh(float width, float height) {
    constexpr int kCells = 14, kRow = kCells + 1;
    Array<Vector3> vertices(kRow * kRow);
    Array<Vector2> uv(kRow * kRow);
    Array<int32_t> triangles(6 * kCells * kCells);
    int written = 0;
    for (int i = 0; i < kRow * kRow; ++i) {
        const int x = i % kRow, y = i / kRow;
        // Runs from 0 to 1 over the grid, and the positions below derive from it: y = 1 is the top
        // edge at height 0, and y = 0 hangs a full height lower.
        uv[i] = Vector2(float(x), float(y)) / kCells;
        vertices[i] = {(uv[i].x - 0.5f) * width, (uv[i].y - 1) * height, 0};
        // The last vertex of a row or column starts no cell. Without this the indices would join
        // the ends of different rows and overrun the array, which has room for exactly 14 * 14
        // cells.
        if (x == kCells || y == kCells) continue;
        for (int corner : {0, kRow, kRow + 1, 0, kRow + 1, 1}) triangles[written++] = i + corner;
    }
    const auto mesh = New<Mesh>();
    mesh->SetVertices(vertices);
    mesh->SetUv(uv);
    mesh->SetTriangles(triangles);
    mesh->RecalculateNormals();
    return mesh;
}

/// The sail is pinned to its yard and its boom. The wind fills it, and it flaps as the boom comes round.
static void AddBarge(const Ref<Transform>& scene, const Paints& paints) {
    constexpr float kWidth = 3.4f, kTop = 5.6f, kFoot = 1.9f, kMast = -1.6f, kMiddle = kWidth / 2 + 0.2f;
    const Ref<Transform> barge = Place(scene, "Barge", {6, kWaterLevel, kEdge - 1.8f});
    AddBlock(barge, {0, 0.2f, 0}, {4, 0.9f, 1.8f}, paints.green);
    AddBlock(barge, {0, 0.66f, 0}, {4, 0.12f, 1.95f}, paints.white);
    AddBlock(barge, {0, 0.7f, 0}, {4, 0.1f, 1.6f}, paints.timber);
    for (float x : {-2, 2}) {
        AddPole(barge, {x, 0.2f, 0}, 1.8f, 0.9f, paints.green);
        // The round ends are a hair thinner than the deck layers they overlap, 0.118 against 0.12,
        // so that their faces don't flicker.
        AddPole(barge, {x, 0.66f, 0}, 1.95f, 0.118f, paints.white);
        AddPole(barge, {x, 0.7f, 0}, 1.6f, 0.098f, paints.timber);
    }
    AddPole(barge, {kMast, 3.4f, 0}, 0.18f, 6, paints.timber);

    const Ref<Transform> rig = Place(barge, "Rig", {kMast, 0, 0});
    rig->SetEulerAngles({0, -5, 0});
    // The boom's origin lies on the mast's axis, so turning it swings the whole spar round the
    // mast.
    const Ref<Transform> boom = Place(rig, "Boom", {0, kFoot, 0});
    AddSwayingBody(boom, 30, 9, 3);
    const Vector3 spar{kWidth + 0.4f, 0.14f, 0.14f};
    const PackedObject yardCollider = MakeSolid(AddBlock(rig, {kMiddle, kTop, 0}, spar, paints.timber));
    const PackedObject boomCollider = MakeSolid(AddBlock(boom, {kMiddle, 0, 0}, spar, paints.timber));

    // With its origin at the yard, the sail's top row lies inside the yard's collider and its
    // bottom row, kTop - kFoot lower, inside the boom's. The cloth is held where it touches them
    // at the start, so these heights must agree.
    const Ref<Transform> sail = Place(rig, "Sail", {kMiddle, kTop, 0});
    AddComponent(sail, "InteractiveCloth",
                 {{"m_Mesh", MakeSailMesh(kWidth, kTop - kFoot)},
                  {"m_AttachedColliders", {{yardCollider, false, false}, {boomCollider, false, false}}},
                  {"m_ExternalAcceleration", Vector3(6, 6, -12)},
                  {"m_RandomAcceleration", Vector3(5, 3, 8)},
                  {"m_StretchingStiffness", 0.7f},
                  {"m_Damping", 0.3f},
                  {"m_Thickness", 0.05f}});
    const Ref<Material> canvas = MakeMaterial("Sail");
    canvas->SetMainTexture(Paint(Patterns::Sailcloth, Patterns::Edges::Clamp));
    AddComponent(sail, "ClothRenderer", {{"m_Materials", {canvas}}});
}

void MakeQuay(const Ref<Transform>& scene) {
    const Paints paints;
    AddSignpost(PlaceCamera(scene, {5, 6, -21}, {0.2f, 2.6f, 0}), "Quay sign", "Mill");
    SetWeather(scene, kAfternoon);
    AddWaterfront(scene, paints);
    AddCrates(scene, paints);
    AddCartOnRamp(scene, paints);
    AddCrane(scene, paints);
    AddBarge(scene, paints);
}
