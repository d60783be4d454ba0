#pragma once
#include "Runtime/Kinetra/Avatars/AvatarConstant.h"
#include "Runtime/Kinetra/Blobs/OwnedConstant.h"
#include <map>
#include <string>
#include <vector>

// The bones below an animator, and the avatar that is compiled from them:
//     Rig crane = {{"Mast", {}}, {"Mast/Boom", {.t = {0, 4, 0}}}};
//     BuiltAvatar avatar = BuildGenericAvatar(crane);

struct RigBone {
    std::string path;     // the path from the animator
    kinetra::xform local; // the rest pose, relative to the parent
};
using Rig = std::vector<RigBone>; // parents first

struct BuiltAvatar {
    kinetra::OwnedConstant<kinetra::AvatarConstant> constant; // null after a reported mistake in the rig
    std::map<uint32_t, std::string> names;                    // from hashes to paths
};

/// With a root-motion bone, the motion curves of a clip move the animator, and are taken out of that bone.
BuiltAvatar BuildGenericAvatar(const Rig& rig, std::string_view rootMotionPath = {});

/// The rig stands in a T-pose on y = 0 and faces +Z. Its bones are found by their human names: "Hips", "LeftUpperLeg",
/// "Left Thumb Proximal". Each gets a joint frame, and the limits of an ordinary body.
BuiltAvatar BuildHumanoidAvatar(const Rig& rig);

/// Lengths in metres, from joint to joint.
struct HumanProportions {
    float ankleHeight = 0.08f, footLength = 0.14f; // footLength is from the ankle to the toes' joint
    float shin = 0.42f, thigh = 0.42f;
    float hipWidth = 0.2f, shoulderWidth = 0.4f;
    float torso = 0.52f, neck = 0.1f; // torso is from the hip joints to the shoulder joints
    float upperArm = 0.28f, forearm = 0.26f;
};

/// Every human bone but the fingers, unrotated.
Rig MakeHumanoidRig(const HumanProportions& proportions = {});

/// The rest pose of the bone of that name, relative to the animator.
kinetra::xform FindRestPose(const Rig& rig, std::string_view name);
