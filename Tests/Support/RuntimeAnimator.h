#pragma once
#include "Packer/Animation/ControllerPlan.h"
#include "Packer/Animation/MuscleClipBuilder.h"
#include "Runtime/Kinetra/Evaluation/Stages.h"
#include <deque>

/// Gives clips the numbers by which a ControllerPlan refers to them.
class ClipLibrary {
public:
    MotionPlan Add(const MuscleClipBuilder& clip);
    std::vector<const BuiltMuscleClip*> BySlot(const BuiltController& controller) const; // null for unknown numbers

private:
    std::deque<BuiltMuscleClip> m_Clips;
};

/// The animation runtime's data sets for one character, without game objects: what an animator binds and calls. The
/// defaults are the avatar's rest pose. The constants must outlive it.
class RuntimeAnimator {
public:
    RuntimeAnimator(const kinetra::ControllerConstant& controller, std::span<const BuiltMuscleClip* const> clipsBySlot,
                    const kinetra::AvatarConstant* avatar = nullptr);
    RuntimeAnimator(const RuntimeAnimator&) = delete;
    ~RuntimeAnimator();

    void Evaluate(float deltaTime); // state machines, layers and root motion
    void Retarget();                // IK goals and weights may be set after this
    void FinishPose();              // IK, and the global pose of the whole skeleton
    void Step(float deltaTime);     // all three

    float& FloatParameter(std::string_view name);
    int32_t& IntParameter(std::string_view name);
    bool& BoolParameter(std::string_view name);
    void Goto(uint32_t layer, std::string_view state, float normalizedTime = 0, float duration = 0);
    kinetra::StateMachineMemory& Machine(uint32_t index = 0) const;

    // Animated values: floats by their attributes, poses by their paths.
    float Float(std::string_view attribute) const;
    kinetra::xform Local(std::string_view path) const;
    const kinetra::xform& Global(kinetra::HumanBone bone) const;

    kinetra::AvatarDataSets Data() const { return {*avatar, *input, *output, *memory, *workspace}; }

    const kinetra::ControllerConstant& controller;
    const kinetra::AvatarConstant* avatar;
    kinetra::AnimationSet* set;
    kinetra::AnimatorValueSet* valueSet;
    kinetra::AnimationSetMemory* setMemory;
    kinetra::AvatarInput* input;
    kinetra::AvatarOutput* output;
    kinetra::AvatarMemory* memory;
    kinetra::AvatarWorkspace* workspace;

private:
    void BindClips(std::span<const BuiltMuscleClip* const> clips);
    void BindLayersAndParameters();
    void BindSkeleton();
    uint32_t SlotOfParameter(std::string_view name) const;

    kinetra::memory::KinetraAllocator m_Heap; // allocates each block separately, so that sanitizers see overruns
    const kinetra::AvatarConstant m_NoAvatar;
};
