/*
 * Builds a street scene whose movement comes from two sources: looping legacy clips, made here key
 * by key, turn the gulls, their wings and a door, while scripts and a shared animator controller
 * move two figures. MakePromenade places the camera, the backdrop and the scaled town first, then
 * the door, which is given the strollers' animators, and last the gulls. Clips address objects by
 * name and path below the object that plays them, so those names must match between clip and
 * hierarchy.
 */
#include "Packer/Animation/LegacyClipBuilder.h" // names engine classes, so it precedes the workshop's `using`

#include "Runtime/Scripting/MathConversion.h"
#include "Samples/Levels/Harbour/Pieces.h"
#include "Samples/Levels/Promenade/Promenade.h"
#include "Samples/Scripts/FitWidth.h"
#include "Samples/Scripts/Promenade/Neighbour.h"
#include "Samples/Scripts/Promenade/Stroller.h"
#include "Samples/Workshop/Figure.h"
#include "Samples/Workshop/Props.h"
#include "Samples/Workshop/Shape.h"
#include "Samples/Workshop/Signs.h"
#include "Samples/Workshop/Weather.h"

using namespace Palette;

constexpr float kTownScale = 1.4f; // so that people fit through its doors
// The street's height in the scene: 1.2 in the town's own units, 1.68 after scaling. Figures stand
// outside the scaled town and use it as it is; the door, a child of the town, divides the scale
// out again.
constexpr float kStreet = 1.2f * kTownScale;

static Quaternionf Turn(const Vector3& degrees) { return ToEngine(Quaternion::Euler(degrees)); }

static void PlayOn(const Ref<Transform>& place, PackedObject clip) {
    AddComponent(place, "Animation", {{"m_Animation", clip}, {"m_Animations", {clip}}});
}

/// Two beats of the wings, and a glide.
static PackedObject MakeWingBeat(float beat) {
    LegacyClipBuilder clip(AnimationWrapMode::Loop);
    // Times are in beats and lifts in degrees. The first and last lifts are equal, so the loop
    // closes without a jerk, and the long stretch from 2.3 to 4 is the glide.
    const TimedValues<float> lifts = {{0, 12}, {0.3f, 40}, {0.8f, -28}, {1.3f, 40}, {1.8f, -28}, {2.3f, 16}, {4, 12}};
    for (const float side : {-1.f, 1.f}) {
        TimedValues<Quaternionf> arm, tip;
        for (const auto& [beats, degrees] : lifts) {
            arm.push_back({beats * beat, Turn({0, 0, side * degrees})});
            // The tip turns relative to the arm that carries it and hangs below it throughout: by
            // 16 degrees at a lift of 40, by 36.4 at -28.
            tip.push_back({beats * beat, Turn({0, 0, side * (0.3f * degrees - 28)})});
        }
        const std::string wing = side < 0 ? "Left wing" : "Right wing";
        clip.Rotation(wing, LoopingCurve(arm)).Rotation(wing + "/Tip", LoopingCurve(tip));
    }
    return clip.Compress().Build("Wing beat");
}

static PackedObject MakeCircling(float seconds) {
    constexpr int kKeys = 8;
    TimedValues<Quaternionf> headings;
    // Nine keys, 45 degrees apart. Interpolation between rotations takes the shorter way, so two
    // keys a full turn apart would give no movement at all. The last key repeats the first heading
    // and closes the loop.
    for (int i = 0; i <= kKeys; ++i)
        headings.push_back({seconds * float(i) / kKeys, Turn({0, -360.f * float(i) / kKeys, 0})});
    return LegacyClipBuilder(AnimationWrapMode::Loop).Rotation("", LinearCurve(headings)).Build("Circle");
}

static void AddGull(const Ref<Transform>& scene, const Vector3& center, float radius, float startDegrees) {
    const Ref<Transform> start = Place(scene, "Gull's round", center);
    // The starting angle needs a transform of its own, because the clip overwrites the rotation of
    // the orbit below it.
    start->SetLocalRotation(Quaternion::Euler(0, startDegrees, 0));
    const Ref<Transform> orbit = Place(start, "Orbit"), gull = Place(orbit, "Gull", {radius, 0, 0});
    // Lifts the outer wing, so the gull leans into its turn.
    gull->SetLocalRotation(Quaternion::Euler(0, 0, 18));
    // A round takes time in proportion to its radius, so the gulls fly equally fast, at about 2.4
    // units per second: 5.2 seconds at radius 2, 7.8 at radius 3.
    PlayOn(orbit, MakeCircling(2.6f * radius));
    PlayOn(gull, MakeWingBeat(0.4f + 0.05f * radius));

    const Ref<Transform> trunk = Place(gull, "Body");
    // The cones are stacked along y; the quarter turn lays them along z, the direction of flight.
    trunk->SetLocalRotation(Quaternion::Euler(90, 0, 0));
    Shape body;
    body.AddCone(Color::white(), {0, -0.3f, 0}, 0.02f, 0.08f, 0.3f, 6);
    body.AddCone(Color::white(), {}, 0.08f, 0.04f, 0.24f, 6);
    body.AddCone(kOchre, {0, 0.24f, 0}, 0.03f, 0, 0.1f, 6);
    body.ShowAt(trunk);

    constexpr float kArm = 0.32f, kTip = 0.36f;
    for (const float side : {-1.f, 1.f}) {
        // The wing beat clip finds the wings and their tips by these names.
        const Ref<Transform> wing = Place(gull, side < 0 ? "Left wing" : "Right wing");
        Shape arm, tip;
        arm.AddBox(Color::white(), {side * kArm / 2, 0, 0}, {kArm, 0.03f, 0.2f});
        arm.ShowAt(wing);
        tip.AddSheet(kSlate, {{0, 0.02f, 0.1f}, {side * kTip, 0.02f, -0.12f}, {0, 0.02f, -0.1f}});
        tip.ShowAt(Place(wing, "Tip", {side * kArm, 0, 0}));
    }
}

/// Fills the doorway of the yellow house. Its lengths are scaled with the town.
static Ref<Neighbour> AddDoor(const Ref<Transform>& town) {
    constexpr float kWidth = 0.75f, kHeight = 1.45f;
    const Ref<Transform> hinge = Place(town, "Door", {-10.72f, kStreet / kTownScale, 0.29f});
    Shape leaf;
    // The leaf reaches from 0 to its full width, so it swings about its edge and not its middle.
    leaf.AddBox(kTeal, {kWidth / 2, 0, 0}, {kWidth, kHeight, 0.05f});
    leaf.AddBox(kChalk, {kWidth / 2, 0.9f, 0}, {0.4f, 0.36f, 0.07f});
    leaf.AddBox(kOchre, {kWidth - 0.1f, 0.68f, 0}, {0.06f, 0.06f, 0.14f});
    leaf.ShowAt(hinge);

    const Quaternionf shut, open = Turn({0, 65, 0});
    // Opens in one second, stands open until 3.5, is shut at 4.5 and rests until 7. The event goes
    // to the scripts on the object that plays the clip, so Neighbour has to sit on the hinge
    // itself.
    PlayOn(hinge,
           LegacyClipBuilder(AnimationWrapMode::Loop)
               .Rotation("", SmoothCurve<Quaternionf>({{0, shut}, {1, open}, {3.5f, open}, {4.5f, shut}, {7, shut}}))
               .Event({.time = 0.8f, .functionName = "DoorOpened", .data = "Wave"})
               .Build("Open and shut"));
    return AddScript<Neighbour>(hinge);
}

/// Back and forth along the street: towards -x at the distance `lane` from the houses, and home again nearer to them.
static Ref<Animator> AddStroller(const Ref<Transform>& figure, float lane) {
    constexpr float kWestEnd = -18.5f, kEastEnd = -8, kWidth = 1.2f;
    figure->SetLocalRotation(Quaternion::Euler(0, -90, 0));
    const Ref<Stroller> stroller = AddScript<Stroller>(figure);
    // With lane 3.1 the way out runs at z = -3.1 and the way home ends at -1.9; with lane 4.7 it
    // is -4.7 and -3.5. The two courses therefore stay apart. The figure's starting z should be
    // -lane, and it already faces west for the first leg.
    stroller->course = {{kWestEnd, kStreet, -lane}, {kEastEnd, kStreet, kWidth - lane}};
    stroller->paces = {"Walk", "Run", "Walk", "Stand"};
    return figure->GetComponent<Animator>();
}

void MakePromenade(const Ref<Transform>& scene) {
    const Vector3 eye(-20, 4.4f, -16.5f), target(-12, 3.3f, -2);
    const Ref<Transform> camera = PlaceCamera(scene, eye, target);
    AddScript<FitWidth>(camera)->narrowest = 1;
    AddSignpost(camera, "Promenade sign", "Day");
    SetWeather(scene, kAfternoon);
    MakeSea(scene, eye, target);
    MakeHills(Place(scene, "Hills", {30, 0, 10}));
    MakeLighthouse(Place(scene, "Lighthouse", {27, 0, 22}), false);

    const Ref<Transform> town = Place(scene, "Town");
    town->SetLocalScale(Vector3::one() * kTownScale);
    MakeTown(town, false);

    // One controller serves both figures, so different builds play the same clips.
    const PackedObject controller = MakeFigureController();
    AddDoor(town)->passersBy = {
        AddStroller(PlaceFigure(scene, "Sailor", {-11.5f, kStreet, -3.1f}, Physique::Lanky, kNavy, controller), 3.1f),
        AddStroller(PlaceFigure(scene, "Cook", {-11.5f, kStreet, -4.7f}, Physique::Stout, kRed, controller), 4.7f)};

    AddGull(scene, {-13, 6, -5}, 2.5f, 60);
    AddGull(scene, {-9, 6.6f, -3.5f}, 3, 150);
    AddGull(scene, {-3, 6.4f, -3}, 2, 200);
}
