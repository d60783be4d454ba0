/*
 * Builds a human figure in code: a rig from body measures, a skinned mesh around it, an avatar
 * with its Animator and, on request, a ragdoll. PlaceFigure makes the rig first, because the
 * Tailor reads the joints' rest positions from it. AddTrunk, AddHead, AddLeg and AddArm then add
 * tubes and blocks whose corners are recorded with their bones, and Finish finds the weights again
 * by position. Bone indices, bind poses and placed bones must all follow the rig's order.
 * AddRagdoll works on a figure that is already placed and finds its bones by name.
 */
#include "Packer/Animation/AnimatorAssets.h" // names engine classes, so it precedes the workshop's `using`

#include "Samples/Workshop/Figure.h"
#include "Samples/Workshop/Shape.h"
#include <algorithm>
#include <map>

namespace {

const Color kSkin = Rgb(0xE8B48C), kTrousers = Rgb(0x46506A), kBoots = Rgb(0x5A4034), kCap = Rgb(0x24344F);
const Color kTrim = Rgb(0xF7F0E1), kHair = Rgb(0x8A5A36);

// `size` sets where the joints are, the other two how thick the flesh around them is, so the same
// rings fit both physiques. Measures that a body leaves out keep the defaults of HumanProportions.
struct Body {
    HumanProportions size;
    float girth = 1; // thickness of trunk and limbs; 1 is slim
    float belly = 1; // multiplies the waist's girth
};

// Shin and thigh add up to 0.92 here, against 0.58 for the stout body.
constexpr Body kLanky{
    .size = {
        .shin = 0.46f, .thigh = 0.46f, .hipWidth = 0.18f, .shoulderWidth = 0.4f, .upperArm = 0.3f, .forearm = 0.28f}};
constexpr Body kStout{.size = {.shin = 0.29f,
                               .thigh = 0.29f,
                               .hipWidth = 0.25f,
                               .shoulderWidth = 0.58f,
                               .torso = 0.54f,
                               .neck = 0.06f,
                               .upperArm = 0.23f,
                               .forearm = 0.22f},
                      .girth = 1.35f,
                      .belly = 1.2f};

/// A cross-section of a limb. It follows one bone, or stays half-way between the two of a joint.
struct Ring {
    Color color; // colours the surface up to the next ring
    Vector3 center;
    // Diameters, not radii, along x and z before the tube's direction turns them.
    float width, depth;
    // If `otherBone` is empty, the ring follows `bone` alone.
    std::string bone, otherBone = {};
};

/// Builds a skinned mesh around a rig in its rest pose.
class Tailor {
public:
    // The rig is held by reference, so it must outlive the Tailor.
    explicit Tailor(const Rig& rig) : m_Rig(rig) {}

    Vector3 At(const std::string& bone) const {
        const kinetra::float4 place = FindRestPose(m_Rig, bone).t;
        return {place.x, place.y, place.z};
    }

    /// The rings follow each other along the Y axis, as `direction` turns it.
    void AddTube(const Quaternion& direction, const std::vector<Ring>& rings) {
        // Each pair of neighbours makes one loft in the colour of the first, so the last ring's
        // colour has no effect, and a single ring adds nothing.
        for (size_t i = 1; i < rings.size(); ++i)
            m_Shape.AddLoft(rings[i - 1].color, Trace(rings[i - 1], direction), Trace(rings[i], direction));
    }

    // The block rises from `foot` by `size.y`. Both ends are bound to one bone, so it moves
    // rigidly.
    void AddBlock(const Color& color, const Vector3& foot, const Vector3& size, const std::string& bone) {
        const Shape::Outline lower = Shape::Rectangle(foot, size.x, size.z);
        const Shape::Outline upper = Shape::Rectangle(foot + Vector3(0, size.y, 0), size.x, size.z);
        m_Shape.AddLoft(color, Bind(lower, bone, bone), Bind(upper, bone, bone));
    }

    Ref<Mesh> Finish(const Ref<Material>& material) const {
        const Ref<Mesh> mesh = m_Shape.MakeMesh(material);
        Array<BoneWeight> weights;
        // Weights must match the finished mesh's vertices one for one, so each vertex looks its
        // weight up by place. This needs each vertex to lie where a bound corner was recorded. If
        // corners share a place, the first one recorded wins.
        for (const Vector3& vertex : mesh->vertices())
            weights.Add(std::ranges::find(m_Corners, vertex, &BoundCorner::place)->weight);
        Array<Matrix4x4> bindPoses;
        // The rest pose is taken to have no rotation or scale, so a shift by the bone's negative
        // place leads into its space: with a bone at height 0.9, a vertex at 1 comes to lie at
        // 0.1.
        for (const RigBone& bone : m_Rig)
            bindPoses.Add(Matrix4x4::TRS(-At(NameOf(bone)), Quaternion::identity(), Vector3::one()));
        mesh->SetBoneWeights(weights);
        mesh->SetBindposes(bindPoses);
        return mesh;
    }

private:
    struct BoundCorner {
        Vector3 place;
        BoneWeight weight;
    };

    // Keeps what follows the last slash: "Hips/Spine" gives "Spine". Without a slash, rfind
    // returns npos, which wraps to 0 when 1 is added, so the whole path remains.
    static std::string NameOf(const RigBone& bone) { return bone.path.substr(bone.path.rfind('/') + 1); }
    // An unknown name yields the rig's size, one past the last bone, so names must be spelt as in
    // the rig.
    int IndexOf(const std::string& bone) const { return int(std::ranges::find(m_Rig, bone, NameOf) - m_Rig.begin()); }

    // Two halves serve both cases: with two bones the corner stays half-way between them, and with
    // the same bone twice they add up to a full weight. The outline is returned unchanged, so that
    // the call can stand among AddLoft's arguments.
    Shape::Outline Bind(Shape::Outline outline, const std::string& bone, const std::string& otherBone) {
        const BoneWeight weight{
            .weight0 = 0.5f, .weight1 = 0.5f, .boneIndex0 = IndexOf(bone), .boneIndex1 = IndexOf(otherBone)};
        for (const Vector3& corner : outline) m_Corners.push_back({corner, weight});
        return outline;
    }

    Shape::Outline Trace(const Ring& ring, const Quaternion& direction) {
        constexpr int kCorners = 8;
        // Eight corners lie 45 degrees apart. A turn by 22.5 brings the middle of a side to where
        // a corner was.
        const Quaternion flatSideFirst = Quaternion::Euler(0, 180.f / kCorners, 0);
        Shape::Outline outline = Shape::Circle({}, 0.5f, kCorners);
        // The order matters: the circle is scaled while it lies flat, then turned to the tube's
        // direction, and moved last. Scaling after the turn would stretch other axes than the
        // ring's width and depth.
        for (Vector3& corner : outline)
            corner = ring.center + direction * Vector3::Scale(flatSideFirst * corner, {ring.width, 1, ring.depth});
        return Bind(outline, ring.bone, ring.otherBone.empty() ? ring.bone : ring.otherBone);
    }

    const Rig& m_Rig;
    Shape m_Shape;
    std::vector<BoundCorner> m_Corners;
};

Vector3 Up(float height) { return {0, height, 0}; }

void AddTrunk(Tailor& tailor, const Body& body, const Color& jersey) {
    // The hips' width grows from the distance between the hip joints: 0.18 + 0.16 = 0.34 for the
    // lanky body, 0.25 + 0.16 * 1.35 = 0.466 for the stout one.
    const float hips = body.size.hipWidth + 0.16f * body.girth, shoulders = body.size.shoulderWidth;
    // The belly's factor widens the waist and deepens it: the stout body gets 0.486 by about
    // 0.356, the lanky one 0.3 by 0.22.
    const float waist = 0.3f * body.girth * body.belly, depth = 0.22f * body.girth, belly = depth * body.belly;
    const Vector3 chest = tailor.At("Chest"), neck = tailor.At("Neck");
    // The rings climb from the hips to the head. Where two bones are named, the ring bends
    // half-way between them, which spreads the bend over the neighbouring stretches. The trim
    // reaches only to the next ring, 0.06 higher, and so forms a band.
    tailor.AddTube(Quaternion::identity(),
                   {{kTrousers, tailor.At("Hips") - Up(0.09f), hips * 0.8f, depth * 0.7f, "Hips"},
                    {kTrousers, tailor.At("Hips"), hips, depth, "Hips"},
                    {jersey, tailor.At("Spine"), waist * 1.04f, belly, "Hips", "Spine"},
                    {kTrim, chest, waist * 1.08f, belly * 1.04f, "Spine", "Chest"},
                    {jersey, chest + Up(0.06f), waist * 1.12f, belly * 1.04f, "Chest"},
                    {jersey, neck - Up(0.11f), shoulders * 0.95f, depth * 1.05f, "Chest"},
                    {jersey, neck - Up(0.02f), shoulders * 0.9f, depth * 0.75f, "Chest"},
                    {kSkin, neck + Up(0.02f), 0.13f, 0.13f, "Chest", "Neck"},
                    {kSkin, tailor.At("Head") + Up(0.01f), 0.1f, 0.1f, "Neck", "Head"}});
}

// Takes no Body, so both physiques have the same head. All of it follows the head bone alone and
// keeps its shape in any pose.
void AddHead(Tailor& tailor) {
    const Vector3 head = tailor.At("Head") + Vector3(0, -0.03f, 0.01f);
    tailor.AddTube(Quaternion::identity(), {{kSkin, head + Vector3(0, 0, 0.02f), 0.14f, 0.15f, "Head"},
                                            {kSkin, head + Up(0.07f), 0.21f, 0.22f, "Head"},
                                            {kTrim, head + Up(0.18f), 0.22f, 0.23f, "Head"},
                                            {kCap, head + Up(0.21f), 0.23f, 0.24f, "Head"},
                                            {kCap, head + Up(0.27f), 0.25f, 0.26f, "Head"}});
    // Positive z is the front, where the toes point as well, so this block juts forwards and the
    // hair sits behind.
    tailor.AddBlock(kCap, head + Vector3(0, 0.18f, 0.13f), {0.17f, 0.015f, 0.1f}, "Head");
    tailor.AddBlock(kHair, head + Vector3(0, 0.08f, -0.075f), {0.19f, 0.099f, 0.085f}, "Head");
    tailor.AddBlock(kSkin, head + Vector3(0, 0.075f, 0.115f), {0.035f, 0.05f, 0.04f}, "Head");
    for (const float x : {-0.04f, 0.04f})
        tailor.AddBlock(kCap, head + Vector3(x, 0.125f, 0.1f), {0.022f, 0.028f, 0.016f}, "Head");
}

// `side` is the prefix of the bones' names. The places come from the rig, so nothing needs
// mirroring here.
void AddLeg(Tailor& tailor, const Body& body, const std::string& side) {
    const std::string thigh = side + "UpperLeg", shin = side + "LowerLeg", foot = side + "Foot", toes = side + "Toes";
    const float girth = body.girth;
    const Vector3 ankle = tailor.At(foot), ball = tailor.At(toes);
    // Three rings, 0.08 apart, share the knee's bend: the outer two follow one bone each, and the
    // middle one goes half-way with both.
    tailor.AddTube(Quaternion::identity(),
                   {{kBoots, ankle - Up(0.02f), 0.09f * girth, 0.11f, foot},
                    {kTrousers, ankle + Up(0.1f), 0.11f * girth, 0.115f * girth, shin},
                    {kTrousers, tailor.At(shin) - Up(0.08f), 0.125f * girth, 0.135f * girth, shin},
                    {kTrousers, tailor.At(shin), 0.125f * girth, 0.15f * girth, thigh, shin},
                    {kTrousers, tailor.At(shin) + Up(0.08f), 0.14f * girth, 0.15f * girth, thigh},
                    {kTrousers, tailor.At(thigh) - Up(0.03f), 0.165f * girth, 0.19f * girth, "Hips", thigh}});

    const float width = 0.11f * girth;
    // The shoe needs its own tube, as it runs forwards: 90 degrees about x turn the tube's y axis
    // to z, and a ring's depth becomes its height. The centres sink with the heights to keep the
    // sole level: half of 0.08, times the cosine of 22.5 degrees for the flat side, is about
    // 0.037, and half of 0.05 gives 0.023.
    tailor.AddTube(Quaternion::Euler(90, 0, 0),
                   {{kBoots, ankle + Vector3(0, -0.035f, -0.07f), width * 0.9f, 0.1f, foot},
                    {kBoots, ball + Up(0.037f), width, 0.08f, foot, toes},
                    {kBoots, ball + Vector3(0, 0.023f, 0.08f), width * 0.8f, 0.05f, toes}});
}

void AddArm(Tailor& tailor, const Body& body, const std::string& side, float outwards, const Color& jersey) {
    const std::string arm = side + "UpperArm", forearm = side + "LowerArm", hand = side + "Hand";
    const float girth = body.girth;
    const Vector3 out(outwards, 0, 0), wrist = tailor.At(hand);
    // The arms stretch sideways in the rest pose. For the right one, -90 degrees about z turn the
    // tube's y axis to positive x, and for the left one, 90 degrees turn it to negative x. Width
    // then runs up and down and depth from front to back, so the hand, 0.05 by 0.11, lies flat.
    // `out` has the same sign, which makes its offsets run towards the fingers on both sides.
    tailor.AddTube(Quaternion::Euler(0, 0, -90 * outwards),
                   {{jersey, tailor.At(arm) - out * 0.12f - Up(0.02f), 0.11f * girth, 0.13f * girth, side + "Shoulder"},
                    {jersey, tailor.At(arm), 0.125f * girth, 0.125f * girth, side + "Shoulder", arm},
                    {jersey, tailor.At(arm) + out * 0.09f, 0.11f * girth, 0.11f * girth, arm},
                    {jersey, tailor.At(forearm), 0.1f * girth, 0.115f * girth, arm, forearm},
                    {jersey, tailor.At(forearm) + out * 0.06f, 0.095f * girth, 0.095f * girth, forearm},
                    {kTrim, wrist - out * 0.05f, 0.08f * girth, 0.08f * girth, forearm},
                    {kSkin, wrist, 0.06f * girth, 0.07f * girth, forearm, hand},
                    {kSkin, wrist + out * 0.07f, 0.05f, 0.11f, hand},
                    {kSkin, wrist + out * 0.15f, 0.03f, 0.07f, hand}});
}

} // namespace

Ref<Transform> PlaceFigure(const Ref<Transform>& parent, const char* name, const Vector3& position, Physique physique,
                           const Color& jersey, PackedObject controller) {
    const Body& body = physique == Physique::Lanky ? kLanky : kStout;
    const Rig rig = MakeHumanoidRig(body.size);
    Tailor tailor(rig);
    AddTrunk(tailor, body, jersey);
    AddHead(tailor);
    // Left lies at negative x, so `outwards` points away from the trunk on either side.
    for (const auto& [side, outwards] : {std::pair{"Left", -1.f}, {"Right", 1.f}}) {
        AddLeg(tailor, body, side);
        AddArm(tailor, body, side, outwards, jersey);
    }

    // Without a parent the figure becomes a prefab, and `position` has no effect.
    const Ref<Transform> figure = parent ? Place(parent, name, position) : MakePrefab(name);
    const std::vector<Ref<Transform>> bones = PlaceRig(figure, rig);
    const Ref<Material> paint = MakePaint(Color::white());
    // A centre and a full size: 0.9 to each side and 1.3 up and down. The box is fixed instead of
    // following the pose, so a larger body or a wider motion needs a larger one.
    const Bounds withinReach({}, {1.8f, 2.6f, 1.8f}); // around the hips, in any pose
    AddComponent(Place(figure, "Skin"), "SkinnedMeshRenderer",
                 {{"m_Mesh", tailor.Finish(paint)},
                  {"m_Bones", bones},
                  {"m_RootBone", bones[0]},
                  {"m_AABB", withinReach},
                  {"m_DirtyAABB", false},
                  {"m_Materials", {paint}}});

    // The clips put the feet where the actor had them; wider hips need them further apart.
    BuiltAvatar avatar = BuildHumanoidAvatar(rig);
    kinetra::Human& human = *avatar.constant->m_Human;
    // Half of the difference in hip width, measured in units of the avatar's scale: hips of the
    // default width at scale 1 give 0, and narrower ones a negative spacing. It has to be set
    // before MakeAvatar, to which the avatar is moved.
    human.m_FeetSpacing = (body.size.hipWidth / human.m_Scale - HumanProportions().hipWidth) / 2;
    AddComponent(
        figure, "Animator",
        {{"m_Avatar", MakeAvatar(name, std::move(avatar))}, {"m_Controller", controller}, {"m_ApplyRootMotion", true}});
    return figure;
}

// Gives eleven bones a capsule and a body, and joins all but the hips to a parent. The bodies
// start out kinematic, so physics doesn't move them until that is switched off. Call it while the
// figure is in its rest pose, as the capsules and the joints' limits are taken from the pose it
// finds.
void AddRagdoll(const Ref<Transform>& figure) {
    struct Limb {
        const char *bone, *end; // a capsule reaches from joint to joint
        const char* parent;
        float radius, mass;
        Vector3 axis = {};                            // of the twist
        float lowTwist = 0, highTwist = 0, swing = 0; // in degrees from the rest pose
    };
    const Vector3 right(1, 0, 0), down(0, -1, 0), up(0, 1, 0);
    // A parent must stand before its children, because the loop looks its body up in `bodies`.
    // Knees and elbows have no swing and twist to one side only, which makes them hinges. The
    // arms' axes are opposite, up and down, so that the same limits suit both sides.
    const Limb limbs[] = {{"Hips", "Spine", nullptr, 0.15f, 15},
                          {"Chest", "Neck", "Hips", 0.16f, 20, right, -20, 20, 10},
                          {"Head", nullptr, "Chest", 0.1f, 5, right, -40, 25, 25},
                          {"LeftUpperLeg", "LeftLowerLeg", "Hips", 0.07f, 8, right, -20, 70, 30},
                          {"LeftLowerLeg", "LeftFoot", "LeftUpperLeg", 0.06f, 5, right, -80, 0, 0},
                          {"RightUpperLeg", "RightLowerLeg", "Hips", 0.07f, 8, right, -20, 70, 30},
                          {"RightLowerLeg", "RightFoot", "RightUpperLeg", 0.06f, 5, right, -80, 0, 0},
                          {"LeftUpperArm", "LeftLowerArm", "Chest", 0.05f, 3, up, -90, 30, 90},
                          {"LeftLowerArm", "LeftHand", "LeftUpperArm", 0.04f, 2, up, -130, 0, 0},
                          {"RightUpperArm", "RightLowerArm", "Chest", 0.05f, 3, down, -90, 30, 90},
                          {"RightLowerArm", "RightHand", "RightUpperArm", 0.04f, 2, down, -130, 0, 0}};
    std::map<std::string, Ref<Transform>> bones;
    // Inactive children are included. Names must be unique below the figure, since a later bone
    // would replace an earlier one of the same name.
    for (const Ref<Transform>& bone : figure->GetComponentsInChildren<Transform>(true))
        bones[bone->name().Utf8()] = bone;
    std::map<std::string, PackedObject> bodies;
    for (const Limb& limb : limbs) {
        const Ref<Transform> bone = bones[limb.bone];
        // The way to the next joint, in the bone's own space. The head has no next joint and gets
        // 0.2 upwards instead.
        const Vector3 way = limb.end ? bone->InverseTransformPoint(bones[limb.end]->position()) : up * 0.2f;
        // A capsule can only lie along one of its bone's axes, so the longer part decides: the
        // outstretched arms get x, the legs and trunk y.
        const int direction = std::abs(way.x) > std::abs(way.y) ? 0 : 1; // along x or y
        AddComponent(bone, "CapsuleCollider",
                     {{"m_Direction", direction},
                      {"m_Radius", limb.radius},
                      {"m_Height", way.magnitude()},
                      {"m_Center", way / 2}});
        bodies[limb.bone] =
            AddComponent(bone, "Rigidbody", {{"m_Mass", limb.mass}, {"m_AngularDrag", 3}, {"m_IsKinematic", true}});
        // The hips have no parent and so no joint: they are the root from which the other bodies
        // hang. Each joint sits at its bone's origin.
        if (limb.parent)
            AddComponent(bone, "CharacterJoint",
                         {{"m_ConnectedBody", bodies[limb.parent]},
                          {"m_Anchor", Vector3()},
                          {"m_Axis", limb.axis},
                          {"m_SwingAxis", Vector3(0, 0, 1)},
                          {"m_LowTwistLimit.limit", limb.lowTwist},
                          {"m_HighTwistLimit.limit", limb.highTwist},
                          {"m_Swing1Limit.limit", limb.swing}});
    }
}
