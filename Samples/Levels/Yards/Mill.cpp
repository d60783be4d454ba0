/*
 * Builds a side-view scene of 2D physics: a windmill, oranges, a chain bridge, a wrecking ball, a
 * buffer and a lorry with balloons. A single Easel goes through all the builders and numbers what
 * it draws, so the order of calls decides what lies in front. Moving things are an unscaled body
 * with scaled shapes, and mostly colliders, as children. Bodies are tied together by joints that
 * take their partner's rigidbody; a joint without a partner is fixed to the world, and its
 * connected anchor is then a point in the scene.
 */
#include "Samples/Levels/Yards/Patterns.h"
#include "Samples/Levels/Yards/Yards.h"
#include "Samples/Scripts/FitWidth.h"
#include "Samples/Scripts/Yards/Hopper.h"
#include "Samples/Scripts/Yards/Tether.h"
#include "Samples/Workshop/Signs.h"
#include "ScriptApi/Graphics/Sprite.h"

namespace {
constexpr float kGround = -2.2f;                      // the height of both banks
constexpr float kLeftBank = -3.2f, kRightBank = 1.8f; // the x at which the banks end

const Color kTimber(0.5f, 0.3f, 0.22f), kIron(0.17f, 0.18f, 0.27f), kCream(1, 0.95f, 0.84f);
const Color kRed(0.87f, 0.26f, 0.22f), kOrange(1, 0.58f, 0.12f), kTeal(0.1f, 0.6f, 0.62f);

/// Draws sprites one unit wide, as a new box or circle collider is. What is drawn later lies in front.
class Easel {
public:
    // Painted once when the easel is built, then shared by everything drawn with it. Colour and
    // size come from the renderer and the transform, so one disc serves for sun, stones and
    // oranges.
    const Ref<Sprite> square = Cut(Patterns::Square), disc = Cut(Patterns::Disc), peak = Cut(Patterns::Peak),
                      haze = Cut(Patterns::Haze), crate = Cut(Patterns::Crate), wheel = Cut(Patterns::Wheel),
                      link = Cut(Patterns::Link), coil = Cut(Patterns::Coil), lattice = Cut(Patterns::Lattice);

    // The sprites are one unit wide, so the scale is the size. A collider added to the returned
    // shape takes on the same size. The parent should be unscaled, or it would stretch the shape
    // as well.
    Ref<Transform> Draw(const Ref<Transform>& parent, const Ref<Sprite>& sprite, Vector2 center, Vector2 size,
                        const Color& color, float degrees = 0) {
        const Ref<Transform> shape = Place(parent, "Shape", center);
        shape->SetLocalScale({size.x, size.y, 1});
        shape->SetLocalRotation(Quaternion::Euler(0, 0, degrees));
        AddComponent(shape, "SpriteRenderer",
                     {{"m_Sprite", sprite}, {"m_Color", color}, {"m_SortingOrder", ++m_Order}});
        return shape;
    }

    void DrawBetween(const Ref<Transform>& scene, const Ref<Sprite>& sprite, const Ref<Transform>& from,
                     const Ref<Transform>& to, float width, const Color& color) {
        // The line starts at the origin with length 1; its width, colour and place in the drawing
        // order are what is settled here, and the two ends are left to the Tether.
        const auto tether = AddScript<Tether>(Draw(scene, sprite, {}, {1, width}, color));
        tether->from = from;
        tether->to = to;
    }

private:
    static Ref<Sprite> Cut(Patterns::Pattern* pattern) {
        const Ref<Texture2D> texture = Paint(pattern, Patterns::Edges::Clamp);
        const float size = float(texture->width());
        // As many pixels per unit as the texture is wide make the sprite one unit wide, and the
        // pivot in its middle lines it up with a new collider. The pattern has to be square, since
        // the width also serves as the height.
        return Sprite::Create(texture, {0, 0, size, size}, {0.5f, 0.5f}, size);
    }

    int m_Order = 0;
};

// The transform takes child shapes; the rigidbody is what joints refer to and what later changes
// of mass or drag are written to. An empty rigidbody stands for the world.
struct Body2D {
    Ref<Transform> transform;
    PackedObject rigidbody;
};
} // namespace

static Body2D PlaceBody(const Ref<Transform>& scene, const char* name, Vector2 position, float mass) {
    const Ref<Transform> transform = Place(scene, name, position);
    // Interpolation smooths the movement in frames that fall between two physics steps.
    return {transform, AddComponent(transform, "Rigidbody2D", {{"m_Mass", mass}, {"m_Interpolate", true}})};
}

// Under a body the collider becomes part of that body, as with a crate; on a shape placed straight
// in the scene, such as a bank or the chute, it stays fixed.
static void MakeBoxSolid(const Ref<Transform>& shape) { AddComponent(shape, "BoxCollider2D"); }
static void MakeDiscSolid(const Ref<Transform>& shape) { AddComponent(shape, "CircleCollider2D"); }

// Draws from back to front: haze, sun, clouds, mountains, hills. None of it has a collider.
static void AddLandscape(const Ref<Transform>& scene, Easel& easel) {
    Ref<Transform> camera = Place(scene, "Camera", {0, 0.6f, -10});
    AddComponent(
        camera, "Camera",
        {{"orthographic", true}, {"orthographic size", 5.4f}, {"m_BackGroundColor", Color(0.33f, 0.55f, 0.78f)}});
    AddScript<FitWidth>(camera)->narrowest = 1.12f; // keeps the windmill and the crates in view
    AddSignpost(camera, "Mill sign", "Day");
    easel.Draw(scene, easel.haze, {0, 2}, {40, 8}, {1, 0.76f, 0.55f});
    easel.Draw(scene, easel.disc, {-0.3f, 0}, {3.4f, 3.4f}, {1, 0.95f, 0.75f, 0.25f});
    easel.Draw(scene, easel.disc, {-0.3f, 0}, {2.3f, 2.3f}, {1, 0.96f, 0.78f});
    for (Vector2 cloud : {Vector2(-3, 4.7f), {2.4f, 2.4f}, {5.6f, 5.1f}})
        for (Vector3 puff :
             {Vector3(-0.6f, 0, 0.5f), {0, 0.16f, 0.85f}, {0.65f, 0.02f, 0.55f}}) // z is the puff's height
            easel.Draw(scene, easel.disc, cloud + Vector2(puff), Vector2(1.8f, 1) * puff.z, {1, 0.94f, 0.9f});
    for (Vector2 summit : {Vector2(-8, 1.2f), {-3.2f, 0.1f}, {2.6f, 0.4f}, {6.8f, 1.4f}})
        easel.Draw(scene, easel.peak, {summit.x, summit.y - 2.5f}, {11, 5}, {0.62f, 0.56f, 0.68f});
    for (Vector2 top : {Vector2(-6.5f, -0.7f), {0, -1.6f}, {6.5f, -0.9f}})
        easel.Draw(scene, easel.disc, {top.x, top.y - 3}, {12, 6}, {0.36f, 0.52f, 0.5f});
}

static void AddBanks(const Ref<Transform>& scene, Easel& easel) {
    constexpr float kWidth = 16, kDepth = 10;
    easel.Draw(scene, easel.square, {0, -8.4f}, {8, 10}, {0.2f, 0.48f, 0.66f, 0.85f});
    // Shifted by half their width so that the inner faces lie exactly at the banks' ends, and by
    // half their depth below so that the tops lie at kGround.
    for (float x : {kLeftBank - kWidth / 2, kRightBank + kWidth / 2}) {
        MakeBoxSolid(
            easel.Draw(scene, easel.square, {x, kGround - kDepth / 2}, {kWidth, kDepth}, {0.27f, 0.2f, 0.24f}));
        easel.Draw(scene, easel.square, {x, kGround - 0.14f}, {kWidth, 0.28f}, {0.42f, 0.64f, 0.3f});
        for (int i = 0; i < 19; ++i) {
            // The sine of the squares scatters the heights irregularly but alike in each build,
            // between 0.6 and 2.4 below the ground. Nineteen stones 0.82 apart reach 7.38 from the
            // middle, within the half width of 8.
            const Vector2 stone{x + 0.82f * float(i - 9), kGround - 1.5f + 0.9f * Mathf::Sin(float(i * i))};
            easel.Draw(scene, easel.disc, stone, {0.42f, 0.24f}, {0.35f, 0.27f, 0.3f});
        }
    }
}

/// Its sails turn on a hinge joint with a motor.
static void AddWindmill(const Ref<Transform>& scene, Easel& easel) {
    const Vector2 hub{-4.6f, 1.1f};
    easel.Draw(scene, easel.peak, {hub.x, kGround + 2.1f}, {2.2f, 4.2f}, {0.93f, 0.82f, 0.7f});
    easel.Draw(scene, easel.square, {hub.x, kGround + 0.4f}, {0.5f, 0.8f}, kTimber);
    easel.Draw(scene, easel.peak, {hub.x, hub.y + 0.35f}, {1.2f, 1.2f}, kRed);

    // Far heavier than an orange of 0.1, so hits hardly slow the sails.
    const Body2D sails = PlaceBody(scene, "Sails", hub, 20);
    for (float degrees : {0, 90, 180, 270}) {
        // Turns the first sail's centre about the hub: (1, 0.16) becomes (-0.16, 1) at 90 degrees.
        // The 0.16 sets each sail to the same side of its arm.
        const Vector2 center = Quaternion::Euler(0, 0, degrees) * Vector3(1, 0.16f, 0);
        MakeBoxSolid(easel.Draw(sails.transform, easel.lattice, center, {1.6f, 0.44f}, kCream, degrees));
    }
    easel.Draw(sails.transform, easel.wheel, {}, {0.55f, 0.55f}, kOrange);
    // No connected body is given, so the hub is held at a point of the scene. The motor aims at 50
    // degrees per second, a turn in 7.2 seconds.
    AddComponent(sails.transform, "HingeJoint2D",
                 {{"m_ConnectedAnchor", hub}, {"m_UseMotor", true}, {"m_Motor.m_MotorSpeed", 50}});
}

/// Oranges roll down a chute onto the sails.
static void AddOranges(const Ref<Transform>& scene, Easel& easel) {
    MakeBoxSolid(easel.Draw(scene, easel.square, {-7.8f, 3.85f}, {5, 0.12f}, kTimber, -14));

    // The shapes are drawn once, into the prefab, so copies of the orange share its two sorting
    // numbers: in front of the sails, behind the banks and the bridge.
    const Ref<Transform> orange = MakePrefab("Orange");
    AddComponent(orange, "Rigidbody2D", {{"m_Mass", 0.1f}, {"m_Interpolate", true}});
    const PackedObject peel = MakeAsset("PhysicsMaterial2D", "Peel", {{"bounciness", 0.4f}});
    AddComponent(easel.Draw(orange, easel.disc, {}, {0.32f, 0.32f}, kOrange), "CircleCollider2D",
                 {{"m_Material", peel}});
    easel.Draw(orange, easel.disc, {0.05f, 0.14f}, {0.16f, 0.08f}, {0.2f, 0.5f, 0.2f});

    const auto hopper = AddScript<Hopper>(Place(scene, "Hopper", {-8.6f, 4.4f, 0}));
    hopper->goods = orange->gameObject();
    hopper->interval = 0.45f;
}

/// Links in a row, each hinged to the one before and the first to the world. Returns the last.
static Body2D AddChain(const Ref<Transform>& scene, Vector2 start, Vector2 step, int count, float linkMass,
                       const std::function<void(const Ref<Transform>& link)>& drawLink) {
    Body2D last;
    for (int i = 0; i < count; ++i) {
        // The centre lies half a step along the link's stretch, and the joint sits on the border
        // to the one before. From 3.6 with a step of -0.3 the first two centres are 3.45 and 3.15,
        // joined at 3.3.
        const Body2D link = PlaceBody(scene, "Link", start + step * (float(i) + 0.5f), linkMass);
        drawLink(link.transform);
        AddComponent(link.transform, "HingeJoint2D",
                     {{"m_Anchor", -step / 2},
                      {"m_ConnectedRigidBody", last.rigidbody},
                      {"m_ConnectedAnchor", i == 0 ? start : step / 2}});
        last = link;
    }
    return last;
}

static void AddBridge(const Ref<Transform>& scene, Easel& easel) {
    constexpr int kPlanks = 10;
    // Ten planks of 0.504 measure 5.04 over a gap of 5.
    constexpr float kLength = (kRightBank - kLeftBank) / kPlanks + 0.004f; // the excess lets it sag
    // Half a plank's thickness below the ground, so the bridge's surface is level with the banks
    // and the wheels meet no step.
    constexpr float kHeight = kGround - 0.08f;
    const Body2D last = AddChain(scene, {kLeftBank, kHeight}, {kLength, 0}, kPlanks, 1, [&](auto& plank) {
        MakeBoxSolid(easel.Draw(plank, easel.square, {}, {kLength - 0.04f, 0.16f}, {0.8f, 0.56f, 0.3f}));
        easel.Draw(plank, easel.disc, {-kLength / 2, 0}, {0.13f, 0.13f}, kIron);
    });
    // AddChain leaves the far end free; this second hinge on the last plank pins it to the right
    // bank. Without it the bridge would hang down from the left.
    AddComponent(last.transform, "HingeJoint2D",
                 {{"m_Anchor", {kLength / 2, 0}}, {"m_ConnectedAnchor", {kRightBank, kHeight}}});
}

/// The ball starts level with its hook, and swings into the crates.
static void AddWreckingBall(const Ref<Transform>& scene, Easel& easel) {
    constexpr int kLinks = 12;
    // The step is horizontal, so the chain starts stretched out to the left and falls as soon as
    // physics runs. The hook lies on the beam drawn below, which has no collider and so does not
    // stop the swing.
    const Vector2 hook{3.6f, 3.7f}, step{-0.3f, 0};
    easel.Draw(scene, easel.square, {7.6f, 0.9f}, {0.26f, 6.2f}, kTimber);
    easel.Draw(scene, easel.square, {6.8f, 3}, {2.3f, 0.16f}, kTimber, -45);
    easel.Draw(scene, easel.square, {5.7f, 3.8f}, {4.8f, 0.26f}, kTimber);

    const Body2D last = AddChain(scene, hook, step, kLinks, 0.5f, [&](auto& link) {
        MakeDiscSolid(easel.Draw(link, easel.link, {}, {0.4f, 0.3f}, kIron));
    });
    const Vector2 ball{-0.5f, 0};
    // The ball is a second shape on the last link, not a body of its own, so the link's mass is
    // raised from 0.5 to 4 for both.
    MakeDiscSolid(easel.Draw(last.transform, easel.disc, ball, {0.9f, 0.9f}, kIron));
    easel.Draw(last.transform, easel.disc, ball + Vector2(0.16f, 0.16f), {0.2f, 0.2f}, {1, 1, 1, 0.3f});
    SetFields(last.rigidbody, {{"m_Mass", 4}});

    constexpr float kCrate = 0.6f;
    for (int i = 0; i < 8; ++i) {
        // Two columns and four rows: i = 5 is column 1, row 2, at x = 4.95 and y = -0.65. The
        // small gaps keep the crates from starting inside one another.
        const Vector2 center{4.3f + (kCrate + 0.05f) * float(i % 2),
                             kGround + (kCrate + 0.02f) * (float(i / 2) + 0.5f)};
        const Body2D crate = PlaceBody(scene, "Crate", center, 0.3f);
        MakeBoxSolid(easel.Draw(crate.transform, easel.crate, {}, {kCrate, kCrate}, Color::white()));
    }
}

/// It hangs on a rope: a distance joint with only a maximum distance.
static void AddBalloon(const Ref<Transform>& scene, Easel& easel, const Body2D& holder, float rope,
                       const Color& color) {
    // In the holder's own coordinates, which serve for the joint and for the knot that the rope is
    // drawn from. The holder must already stand in its place, since the balloon's position is
    // taken from it.
    const Vector2 knot{-0.8f, 0.2f};
    const Body2D balloon =
        PlaceBody(scene, "Balloon", Vector2(holder.transform->position()) + knot + Vector2(1.4f - rope, 0.8f), 0.02f);
    // Negative gravity makes it rise. The drag equals the rope's length, so the two balloons trail
    // differently.
    SetFields(balloon.rigidbody, {{"m_GravityScale", -0.4f}, {"m_LinearDrag", rope}});
    AddComponent(balloon.transform, "DistanceJoint2D",
                 {{"m_ConnectedRigidBody", holder.rigidbody},
                  {"m_ConnectedAnchor", knot},
                  {"m_Distance", rope},
                  {"m_MaxDistanceOnly", true}});
    // Drawn before the balloon, so the rope's end disappears behind it.
    easel.DrawBetween(scene, easel.square, Place(holder.transform, "Knot", knot), balloon.transform, 0.025f, kCream);
    easel.Draw(balloon.transform, easel.disc, {0, 0.28f}, {0.5f, 0.6f}, color);
    easel.Draw(balloon.transform, easel.disc, {-0.09f, 0.4f}, {0.11f, 0.15f}, {1, 1, 1, 0.5f});
}

/// It drives on wheel joints with motors.
static void AddLorry(const Ref<Transform>& scene, Easel& easel) {
    // The wheels' centres are 0.32 lower and their radius is 0.3, so they just touch the ground.
    const Vector2 start{-6.6f, kGround + 0.62f};
    const Body2D lorry = PlaceBody(scene, "Lorry", start, 3);
    // The balloons come before the bodywork so that their ropes pass behind it.
    AddBalloon(scene, easel, lorry, 1.1f, kTeal);
    AddBalloon(scene, easel, lorry, 1.7f, kRed);
    easel.Draw(lorry.transform, easel.square, {0, 0}, {1.9f, 0.4f}, kRed);
    easel.Draw(lorry.transform, easel.square, {0.45f, 0.42f}, {0.66f, 0.5f}, kRed);
    easel.Draw(lorry.transform, easel.square, {0.5f, 0.42f}, {0.42f, 0.3f}, {0.8f, 0.93f, 1});
    easel.Draw(lorry.transform, easel.disc, {0.92f, 0.07f}, {0.16f, 0.16f}, kCream);
    // One outline around the bed and the cab, matching the two red squares drawn above.
    const std::vector<Vector2> outline{{-0.95f, -0.2f}, {0.95f, -0.2f}, {0.95f, 0.2f}, {0.78f, 0.2f},
                                       {0.78f, 0.67f},  {0.12f, 0.67f}, {0.12f, 0.2f}, {-0.95f, 0.2f}};
    AddComponent(lorry.transform, "PolygonCollider2D", {{"m_Poly.m_Paths", std::vector<FieldValue>{outline}}});

    const PackedObject rubber = MakeAsset("PhysicsMaterial2D", "Rubber", {{"friction", 2}});
    for (Vector2 axle : {Vector2(-0.58f, -0.32f), {0.58f, -0.32f}}) {
        // The axle is used twice: added to the start for the wheel's place in the scene, and as
        // the joint's anchor in the lorry's coordinates. Both must agree, or the suspension would
        // start out of place.
        const Body2D wheel = PlaceBody(scene, "Wheel", start + axle, 1);
        AddComponent(easel.Draw(wheel.transform, easel.wheel, {}, {0.6f, 0.6f}, kCream), "CircleCollider2D",
                     {{"m_Material", rubber}});
        AddComponent(lorry.transform, "WheelJoint2D",
                     {{"m_ConnectedRigidBody", wheel.rigidbody},
                      {"m_Anchor", axle},
                      {"m_Suspension.m_Frequency", 4},
                      {"m_UseMotor", true},
                      {"m_Motor", {-330, 5}}}); // degrees per second, torque
    }
}

/// A slider joint keeps the buffer on its line, and a spring joint away from the post.
static void AddBuffer(const Ref<Transform>& scene, Easel& easel) {
    // The buffer is 1 high and its centre 0.6 above the ground, so it clears the ground by 0.1.
    const Vector2 post{7.5f, kGround + 0.6f}, rest{6.2f, post.y};
    const Body2D buffer = PlaceBody(scene, "Buffer", rest, 1);
    easel.DrawBetween(scene, easel.coil, buffer.transform, Place(scene, "Post", post), 0.45f, kIron);
    MakeBoxSolid(easel.Draw(buffer.transform, easel.square, {}, {0.2f, 1}, kTeal));
    AddComponent(buffer.transform, "SliderJoint2D",
                 {{"m_ConnectedAnchor", rest}, {"m_UseLimits", true}, {"m_TranslationLimits", {-1, 0.3f}}});
    AddComponent(buffer.transform, "SpringJoint2D",
                 {{"m_ConnectedAnchor", post},
                  {"m_Distance", post.x - rest.x},
                  {"m_Frequency", 1.5f},
                  {"m_DampingRatio", 0.2f}});
}

void MakeMill(const Ref<Transform>& scene) {
    // One easel for the whole scene, passed by reference: a copy or a second one would repeat
    // sorting numbers. The lorry comes last and so drives in front of the bridge and the buffer.
    Easel easel;
    AddLandscape(scene, easel);
    AddWindmill(scene, easel);
    AddOranges(scene, easel);
    AddBanks(scene, easel);
    AddBridge(scene, easel);
    AddWreckingBall(scene, easel);
    AddBuffer(scene, easel);
    AddLorry(scene, easel);
}
