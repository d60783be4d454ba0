#pragma once
#include "Runtime/Kinetra/Avatars/AvatarConstant.h"
#include "Runtime/Kinetra/Clips/MotionOutput.h"
#include "Runtime/Kinetra/Controllers/StateMachine.h"

// What one animator holds for its avatar: the input that it fills, the memory that lasts from frame to frame, scratch,
// and the output. The members that belong to a controller are filled by the animator when it binds one.
namespace kinetra {

struct ControllerMemory;
struct ControllerWorkspace;

struct AvatarInput {
    GotoStateInfo* gotoStates = nullptr; // one for each layer, from New<GotoStateInfo>; freed with the input
    float deltaTime = 0;
    int32_t targetIndex = -1;      // a MatchTarget; values out of range are clamped
    float targetTime = 1;          // normalized
    float feetPivotActive = 1;     // the weight of the correction that keeps the planted foot from sliding in blends
    bool stabilizeFeet = false;    // whether the speed of the foot goals is limited
    bool baseFromFullPose = false; // whether all layers place the body, not only those that move the root
};

/// A blob. Free it with DeallocateBlob, after its controller memory.
struct AvatarMemory {
    OffsetPtr<ControllerMemory> m_ControllerMemory;
    xform m_AvatarX;   // the root, in the world
    xform m_LeftFootX; // the foot goals of the last IK pass
    xform m_RightFootX;
    float4 m_Pivot;             // the point between the feet that the body turns about, relative to the root
    float m_PivotWeight = 0.5f; // 0 at the left foot, 1 at the right
    bool m_FirstEval = true;    // the animator clears it after the first frame in which time passed
    bool m_SkeletonPoseOutputReady = false;
};

struct AvatarWorkspace {
    // For a human:
    SkeletonPose* humanSkeletonPose = nullptr; // local
    SkeletonPose* humanSkeletonGlobalPose = nullptr;
    SkeletonPose* humanSkeletonScratchPose = nullptr;
    HumanPose* humanPoseScratch = nullptr;
    HumanPose* humanRestPose = nullptr; // the pose while nothing animates the human
    // For a root-motion bone:
    SkeletonPose* rootMotionSkeletonPose = nullptr;
    SkeletonPose* rootMotionSkeletonGlobalPose = nullptr;

    ControllerWorkspace* controllerWorkspace = nullptr; // not owned
    xform avatarX;                                      // a human's root after this frame's motion
    // The fastest that any clip of this frame moves each foot goal, in units and in radians a second.
    float leftFootSpeedT = 0, leftFootSpeedQ = 0;
    float rightFootSpeedT = 0, rightFootSpeedQ = 0;
    float footIKWeight = 0; // fades in and out with the states that ask for foot IK
    bool hasCut = false;    // whether a transition took no longer than this frame
};

struct AvatarOutput {
    ValueArray* dynamicValues = nullptr;  // every bound value, from CreateValueArray; freed with the output
    SkeletonPose* skeletonPose = nullptr; // null for a rig with transforms, unless m_Human is set
    MotionOutput* motionOutput = nullptr; // null unless m_Human is set or there is a root-motion bone
    HumanPose* humanPoseBase = nullptr;   // only the layers that move the body; null unless m_Human is set
    HumanPose* humanPose = nullptr;       // all layers, and the IK goals; null unless m_Human is set
};

AvatarInput* CreateAvatarInput(const AvatarConstant& avatar, Allocator& allocator);
void DestroyAvatarInput(AvatarInput* input, Allocator& allocator);
AvatarMemory* CreateAvatarMemory(const AvatarConstant& avatar, Allocator& allocator);
AvatarWorkspace* CreateAvatarWorkspace(const AvatarConstant& avatar, Allocator& allocator);
void DestroyAvatarWorkspace(AvatarWorkspace* workspace, Allocator& allocator);
AvatarOutput* CreateAvatarOutput(const AvatarConstant& avatar, bool hasTransformHierarchy, Allocator& allocator);
void DestroyAvatarOutput(AvatarOutput* output, Allocator& allocator);

} // namespace kinetra
