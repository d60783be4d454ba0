#pragma once
#include "Runtime/Kinetra/Controllers/AnimationSet.h"
#include "Runtime/Kinetra/Evaluation/AvatarData.h"

// What one animator holds for its controller. `values` is the layout of the animator's AnimatorValueSet.
namespace kinetra {

/// A layer's result in one frame of a transition.
struct BlendingState {
    OffsetPtr<ValueArray> m_DynamicValuesBlending;
    OffsetPtr<ValueArrayMask> m_DynamicValuesBlendingMask;
    OffsetPtr<MotionOutput> m_MotionBlending; // null without root motion
    OffsetPtr<HumanPose> m_HumanPoseBlending; // null without a human
    float m_BlendFactor = 0;
    float deltaTime = 0; // seconds in which the motion's step was taken
};

/// A blob, see BlobArray.h.
struct ControllerMemory {
    uint32_t m_StateMachineCount = 0;
    OffsetPtr<OffsetPtr<StateMachineMemory>> m_StateMachineMemory;
    uint32_t m_LayerCount = 0;                                          // the length of the next three arrays
    OffsetPtr<BlendingState> m_InteruptedTransitionsBlendingStateArray; // what an interrupting transition blends from
    OffsetPtr<BlendingState> m_LastBlendArray;                          // of the last frame that was in a transition
    OffsetPtr<float> m_LayerWeights;
    OffsetPtr<ValueArray> m_Values; // the parameters
};

/// The slots that a layer's clips are sampled into before they are blended.
struct BlendingClips {
    ValueArray** values = nullptr;
    MotionOutput** motions = nullptr; // null without root motion
    HumanPose** humanPoses = nullptr; // null without a human
    float* weights = nullptr;
    uint32_t count = 0;
};

/// A clip that was played in this frame, for its events.
struct ClipInfo {
    int32_t clipID = -1; // AnimationSetClip::clipID
    int32_t layerIndex = 0;
    float weight = 0;       // within its layer
    float previousTime = 0; // seconds
    float time = 0;
    bool reverse = false;
};

struct ControllerWorkspace {
    StateMachineWorkspace** stateMachineWorkspaces = nullptr;
    StateMachineOutput** stateMachineOutputs = nullptr;
    uint32_t stateMachineCount = 0;
    float* motionSetWeights = nullptr;
    bool* triggerConsumed = nullptr; // one for each bool slot of the parameters

    // The clip being sampled:
    ValueArray* startValues = nullptr;
    ValueArray* stopValues = nullptr;
    ValueArrayMask* clipValuesMask = nullptr;

    // The layer being blended:
    BlendingClips* blendingClips = nullptr;
    ValueArray* layerValues = nullptr;
    ValueArrayMask* layerValuesMask = nullptr;
    MotionOutput* layerMotion = nullptr; // null without root motion
    HumanPose* layerHumanPose = nullptr; // null without a human

    ValueArrayMask* outputValuesMask = nullptr; // the values that no layer has written yet
    uint32_t clipInfoCount = 0;
    ClipInfo* clipInfos = nullptr;
};

ControllerMemory* CreateControllerMemory(const ControllerConstant& controller, const AvatarConstant& avatar,
                                         const ValueArrayConstant& values, Allocator& allocator);
void DestroyControllerMemory(ControllerMemory* memory, Allocator& allocator);

ControllerWorkspace* CreateControllerWorkspace(const ControllerConstant& controller, const AvatarConstant& avatar,
                                               const AnimationSet& set, const ValueArrayConstant& values,
                                               Allocator& allocator);
void DestroyControllerWorkspace(ControllerWorkspace* workspace, Allocator& allocator);

} // namespace kinetra
