#pragma once
#include "Runtime/Animator/Bindings/AnimatorGenericBindings.h"
#include "Runtime/Animator/Bindings/AvatarTransformBindings.h"
#include "Runtime/Kinetra/Evaluation/Stages.h"
#include "Runtime/Objects/TransformChanges.h"

/// All that a bound animator has made from its avatar and its controller, and the work of a frame that needs nothing
/// else. It points into both assets, so it goes as a whole when either changes.
struct AnimatorRuntime : Labeled<MemLabel::Animation> {
    /// Both return false when out of memory.
    bool BindAvatar(const kinetra::AvatarConstant& constant, const TransformBindingList& transforms,
                    bool hasTransformHierarchy);
    bool BindController(const AnimatorGenericBindings::Source& source);
    ~AnimatorRuntime();

    bool HasController() const { return setBindings; }
    kinetra::ControllerMemory& GetControllerMemory() const { return *memory->m_ControllerMemory; }
    kinetra::ControllerWorkspace& GetControllerWorkspace() const { return *workspace->controllerWorkspace; }
    kinetra::AvatarDataSets GetDataSets() const { return {*avatar, *input, *output, *memory, *workspace}; }

    // The jobs, in the order of a frame. Each may run on a worker thread, beside those of other animators.
    void Evaluate();
    void Retarget();
    void SolveIK();
    void WriteBack(); // writes transforms, whose changes are left pending, or a skeleton pose in world space
    void Finish();    // writes back generic avatars, and takes the pending changes for the main thread to send

    // A stray is a bound transform that a script has moved out of the animator's hierarchy. It is still animated.
    bool HasStrays(); // ask on the main thread before a stage that writes; with any, that stage must run there too
    void TakeTransformChanges(); // those of the hierarchy and of the strays

    kinetra::memory::KinetraAllocator allocator;
    const kinetra::AvatarConstant* avatar = nullptr;
    kinetra::AvatarInput* input = nullptr;
    kinetra::AvatarOutput* output = nullptr;
    kinetra::AvatarMemory* memory = nullptr;
    kinetra::AvatarWorkspace* workspace = nullptr;
    AvatarTransformBindings transformBindings;
    bool hasTransformHierarchy = true;
    Transform* transform = nullptr; // of the animator's game object
    TransformChanges transformChanges;

    const kinetra::ControllerConstant* controller = nullptr;
    const AnimationSetBindings* setBindings = nullptr;
    kinetra::AnimationSetMemory* setMemory = nullptr;
    AnimatorGenericBindings genericBindings;

    float deltaTime = 0;             // the step of the next evaluation, in seconds
    bool hasUnappliedResult = false; // set by an evaluation until its result is applied
};
