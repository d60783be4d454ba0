/*
 * Turns a flat list of bones into the constant that an avatar is made of, and lays out an ordinary
 * human rig to start from. LinkBones gives the bones parent indices and poses relative to the
 * animator, and both builders work on those nodes. CutOut takes a smaller hierarchy out of them,
 * for the root-motion chain or the human body, and FinishAvatar adds the full skeleton and links
 * the parts. An index into a cut-out part doesn't fit the full list, nor the other way round.
 * Skeletons and poses are allocated from the arena of the avatar's own constant.
 */
#include "Packer/Animation/Rig.h"
#include "Packer/Animation/BlobParts.h"
#include "Packer/Animation/HumanJoints.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Kinetra/Humans/Retarget.h"

using namespace kinetra;

namespace {

/// A bone with its place in the hierarchy. Node 0 is the animator itself.
struct RigNode {
    // Empty for the animator, so a lookup of "" finds node 0.
    std::string path;
    // Lower than the node's own index, which the walk in CutOut relies on; -1 for node 0.
    int parent = -1;
    // The global pose is relative to the animator, even in a part made by CutOut.
    xform local = {}, global = {};
};
using RigNodes = std::vector<RigNode>;

// Without a slash, rfind gives npos, and npos + 1 wraps round to 0, so the whole path is the name.
std::string_view NameOf(std::string_view path) { return path.substr(path.rfind('/') + 1); }

int FindPath(const RigNodes& nodes, std::string_view path) {
    const auto found = std::ranges::find(nodes, path, &RigNode::path);
    return found == nodes.end() ? -1 : int(found - nodes.begin());
}

// The first match in rig order wins where bones in different branches share a name; -1 means there
// is none.
int FindName(const RigNodes& nodes, std::string_view name) {
    const auto found = std::ranges::find(nodes, name, [](const RigNode& node) { return NameOf(node.path); });
    return found == nodes.end() ? -1 : int(found - nodes.begin());
}

// Works in one pass, since a parent's global pose must be known before its child's. "Mast" and
// "Mast/Boom" become nodes 1 and 2, with parents 0 and 1.
RigNodes LinkBones(const Rig& rig) {
    RigNodes nodes(1);
    for (const auto& [path, local] : rig) {
        const size_t slash = path.rfind('/');
        const int parent = slash == path.npos ? 0 : FindPath(nodes, path.substr(0, slash));
        // The bones below one that is left out go too, each with a report of its own, because
        // their parent's path isn't found either.
        if (parent < 0)
            ReportError("The bone \"%s\" is left out: its parent must come before it in the rig.", path.c_str());
        else
            nodes.push_back({path, parent, local, xformMul(nodes[parent].global, local)});
    }
    return nodes;
}

/// Copies the nodes from `root` down to each of the tips into a hierarchy of their own, with its root at the origin.
RigNodes CutOut(const RigNodes& nodes, int root, const std::vector<int>& tips) {
    std::vector<bool> isNeeded(nodes.size());
    // The indices fall on the way up, so the walk stops at the root, or past it for a tip that
    // isn't below it. A tip of -1, a bone the rig lacks, marks nothing.
    for (int node : tips)
        for (; node > root; node = nodes[node].parent) isNeeded[node] = true;

    RigNodes part = {{.path = nodes[root].path}};
    for (size_t i = 0; i < nodes.size(); ++i) {
        if (!isNeeded[i]) continue;
        RigNode node = nodes[i];
        // Indices shift when nodes are skipped, so the parent is found again by its path. One that
        // wasn't copied gives -1, which becomes the root.
        node.parent = std::max(FindPath(part, nodes[node.parent].path), 0);
        // The root's own pose is dropped, so the bone below it has to absorb it. With an unrotated
        // root at y = 1 and the bone 0.5 above it, the local y becomes 1.5.
        if (node.parent == 0) node.local = node.global;
        part.push_back(node);
    }
    return part;
}

// Keeps the order of the nodes, so one index serves for the skeleton, its IDs and the poses from
// MakePose.
Skeleton* MakeSkeleton(const RigNodes& nodes, BuiltAvatar& built) {
    Allocator& arena = built.constant.GetAllocator();
    Skeleton& skeleton = MakeParts<Skeleton>(arena, 1)[0];
    MakeArray(skeleton.m_Count, skeleton.m_Node, nodes.size(), arena);
    MakeArray(skeleton.m_Count, skeleton.m_ID, nodes.size(), arena);
    for (size_t i = 0; i < nodes.size(); ++i) {
        skeleton.m_Node[i].m_ParentId = nodes[i].parent;
        skeleton.m_ID[i] = HashAndKeep(nodes[i].path, built.names);
    }
    return &skeleton;
}

SkeletonPose* MakePose(const RigNodes& nodes, xform RigNode::*which, Allocator& arena) {
    SkeletonPose& pose = MakeParts<SkeletonPose>(arena, 1)[0];
    std::ranges::transform(nodes, MakeArray(pose.m_X, nodes.size(), arena).begin(), which);
    return &pose;
}

/// Adds the whole skeleton to the parts, and makes the constant of them.
void FinishAvatar(const RigNodes& nodes, AvatarParts parts, BuiltAvatar& built) {
    Allocator& arena = built.constant.GetAllocator();
    parts.skeleton = MakeSkeleton(nodes, built);
    parts.skeletonPose = MakePose(nodes, &RigNode::local, arena);
    parts.defaultPose = MakePose(nodes, &RigNode::local, arena);
    const AvatarConstant* linked = CreateAvatarConstant(parts, arena);
    if (!linked) throw std::bad_alloc();
    AvatarConstant& avatar = MakeConstant(built.constant) = *linked;

    // An exposed transform is a child of the animator, and finds its node by its name alone.
    std::ranges::transform(nodes, MakeArray(avatar.m_SkeletonNameIDArray, nodes.size(), arena).begin(),
                           [](const RigNode& node) { return CRC32Name(NameOf(node.path)); });
}

/// Adds what a missing bone would weigh to the bone beside it. Otherwise the centre of mass, which sets the length of a
/// character's steps, would lie too low in a body without a chest.
void ShareMissingMasses(Human& human) {
    constexpr std::pair<HumanBone, HumanBone> kNeighbours[] = {{kChest, kSpine},
                                                               {kNeck, kHead},
                                                               {kLeftShoulder, kLeftUpperArm},
                                                               {kRightShoulder, kRightUpperArm},
                                                               {kLeftToes, kLeftFoot},
                                                               {kRightToes, kRightFoot}};
    // The exchange zeroes the missing bone's mass as it hands it over, so the total stays the
    // same.
    for (const auto& [bone, neighbour] : kNeighbours)
        if (!human.Has(bone)) human.m_HumanBoneMass[neighbour] += std::exchange(human.m_HumanBoneMass[bone], 0.f);
}

// Bones are numbered finger by finger: with three phalanges to a finger, bone 4 is finger 1,
// phalanx 1.
std::string FingerBoneName(bool isLeft, int bone) {
    return std::string(isLeft ? "Left " : "Right ") + GetFingerName(bone / kPhalanxCount) + " " +
           GetPhalanxName(bone % kPhalanxCount);
}

/// Finds the human's bones among the nodes of its skeleton, and gives them their joint frames.
void FitJoints(Human& human, const RigNodes& nodes, Allocator& arena) {
    std::vector<Axes> joints;
    // The ID is taken before the push, so it is the index the new joint is about to get. The node
    // needs a parent, whose rotation goes into the joint.
    const auto addJoint = [&](int node, auto makeJoint, auto... which) {
        human.m_Skeleton->m_Node[node].m_AxesId = int32_t(joints.size());
        joints.push_back(makeJoint(which..., nodes[node].global.q, nodes[nodes[node].parent].global.q));
    };

    for (int bone = 0; bone < HumanBoneCount; ++bone) {
        const int node = FindName(nodes, HumanBoneName(bone));
        human.m_HumanBoneIndex[bone] = node;
        // The hips keep their index but get no joint.
        if (node < 0 || bone == kHips) continue;
        addJoint(node, MakeHumanJoint, bone);
        if (bone == kLeftFoot || bone == kRightFoot)
            joints.back().m_Length = nodes[node].global.t.y; // from the ankle down to the sole
    }
    for (const bool isLeft : {true, false}) {
        // Both hands are made even for a rig without fingers; the flags below tell whether any was
        // found.
        Hand& hand = MakePart(isLeft ? human.m_LeftHand : human.m_RightHand, arena);
        for (int bone = 0; bone < kHandBoneCount; ++bone) {
            const int node = FindName(nodes, FingerBoneName(isLeft, bone));
            hand.m_HandBoneIndex[bone] = node;
            if (node < 0) continue;
            addJoint(node, MakeFingerJoint, bone / kPhalanxCount, isLeft);
            (isLeft ? human.m_HasLeftHand : human.m_HasRightHand) = true;
        }
    }
    CopyArray(human.m_Skeleton->m_AxesArray, joints, arena);
}

} // namespace

BuiltAvatar BuildGenericAvatar(const Rig& rig, std::string_view rootMotionPath) {
    BuiltAvatar built;
    const RigNodes nodes = LinkBones(rig);
    AvatarParts parts;
    RigNodes chain;
    if (!rootMotionPath.empty()) {
        const int bone = FindPath(nodes, rootMotionPath);
        if (bone < 0) {
            ReportError("The rig has no bone \"%s\" to carry its root motion.", std::string(rootMotionPath).c_str());
            return built;
        }
        chain = CutOut(nodes, 0, {bone});
        // Counts in the full list of nodes, not in the chain.
        parts.rootMotionBoneIndex = bone;
        parts.rootMotionSkeleton = MakeSkeleton(chain, built);
        parts.rootMotionBoneX = nodes[bone].global;
    }
    FinishAvatar(nodes, parts, built);
    // Has to follow FinishAvatar, which creates the constant. Without root motion the chain is
    // empty, and so is this pose.
    built.constant->m_RootMotionSkeletonPose = MakePose(chain, &RigNode::local, built.constant.GetAllocator());
    MeasureConstant(built.constant);
    return built;
}

BuiltAvatar BuildHumanoidAvatar(const Rig& rig) {
    BuiltAvatar built;
    const RigNodes nodes = LinkBones(rig);
    std::vector<int> bones;
    for (int bone = 0; bone < HumanBoneCount; ++bone) {
        bones.push_back(FindName(nodes, HumanBoneName(bone)));
        // An optional bone leaves its -1 in the list, which keeps it indexed by human bone.
        if (bones.back() >= 0 || !IsRequiredBone(bone)) continue;
        ReportError("A humanoid's rig needs a bone named \"%s\".", HumanBoneName(bone));
        return built;
    }
    for (const bool isLeft : {true, false})
        for (int bone = 0; bone < kHandBoneCount; ++bone)
            bones.push_back(FindName(nodes, FingerBoneName(isLeft, bone)));

    Allocator& arena = built.constant.GetAllocator();
    // Starting at the hips' parent folds all that lies above into the pose of the hips. Extra
    // nodes between human bones are kept.
    const RigNodes body = CutOut(nodes, nodes[bones[kHips]].parent, bones);
    Human& human = MakeParts<Human>(arena, 1)[0];
    human.m_Skeleton = MakeSkeleton(body, built);
    human.m_SkeletonPose = MakePose(body, &RigNode::local, arena);
    FitJoints(human, body, arena);
    // Comes after FitJoints has filled in the bone indices, and before the centre of mass is
    // worked out.
    ShareMissingMasses(human);

    const SkeletonPose& global = *MakePose(body, &RigNode::global, arena);
    human.m_RootX = {HumanCenterOfMass(human, global), HumanBodyOrientation(human, global)};
    // The rig stands on y = 0, so this is the height of the centre of mass above the ground.
    human.m_Scale = human.m_RootX.t.y;
    FinishAvatar(nodes, {.human = &human}, built);
    MeasureConstant(built.constant);
    return built;
}

xform FindRestPose(const Rig& rig, std::string_view name) {
    const RigNodes nodes = LinkBones(rig);
    const int node = FindName(nodes, name);
    if (node < 0) ReportError("The rig has no bone named \"%s\".", std::string(name).c_str());
    return node < 0 ? xform() : nodes[node].global;
}

Rig MakeHumanoidRig(const HumanProportions& size) {
    Rig rig;
    // Returns a copy of the path, as a reference into the rig could dangle once the next bone is
    // added.
    const auto add = [&](const std::string& parent, const std::string& name, float x, float y, float z = 0) {
        rig.push_back({parent.empty() ? name : parent + "/" + name, {.t = {x, y, z, 0}}});
        return rig.back().path;
    };

    const std::string hips = add("", "Hips", 0, size.ankleHeight + size.shin + size.thigh);
    const std::string spine = add(hips, "Spine", 0, 0.2f * size.torso);
    const std::string chest = add(spine, "Chest", 0, 0.3f * size.torso);
    const std::string neck = add(chest, "Neck", 0, 0.6f * size.torso);
    const std::string head = add(neck, "Head", 0, size.neck);
    add(head, "Jaw", 0, 0, 0.02f);

    for (const auto& [side, out] : {std::pair<std::string, float>{"Left", -1}, {"Right", 1}}) {
        const std::string thigh = add(hips, side + "UpperLeg", out * size.hipWidth / 2, 0);
        const std::string shin = add(thigh, side + "LowerLeg", 0, -size.thigh);
        const std::string foot = add(shin, side + "Foot", 0, -size.shin);
        // Down by the ankle's height again, which puts the toes at y = 0.
        add(foot, side + "Toes", 0, -size.ankleHeight, size.footLength);

        // The spine, chest and shoulder rise by 0.2, 0.3 and 0.5 of the torso, one whole torso
        // above the hips. Sideways, 0.1 and 0.4 make half the shoulder width, 0.2 m by default.
        const std::string shoulder = add(chest, side + "Shoulder", out * 0.1f * size.shoulderWidth, 0.5f * size.torso);
        const std::string arm = add(shoulder, side + "UpperArm", out * 0.4f * size.shoulderWidth, 0);
        const std::string forearm = add(arm, side + "LowerArm", out * size.upperArm, 0);
        add(forearm, side + "Hand", out * size.forearm, 0);

        add(head, side + "Eye", out * 0.035f, 0.1f, 0.08f);
    }
    return rig;
}
