#pragma once
#include "Runtime/Kinetra/Controllers/BlendTree.h"
#include "Runtime/Kinetra/Controllers/StateMachineConstant.h"

// One frame of a state machine: advances the current state, starts, interrupts or finishes a transition, and lists the
// clips to play for the current and the next state. State times are normalized: 1 is one cycle. They count on while a
// state loops, for hours perhaps, so they need a double's precision.
namespace kinetra {

/// A request to jump to a state, which counts once StateMachineMemory::m_ActiveGotoState is set. The machine itself
/// uses it to hand the start time to the destination of a transition.
struct GotoStateInfo {
    uint32_t stateID = 0; // CRC-32 of a name or path; 0 only sets the time of the current state
    float normalizedTime = 0;
    float transitionDuration = 0;
    float transitionTime = 0; // the progress at which the transition begins, from 0 to 1
    float extraTime = 0;      // by which the last state ran past its exit time, in seconds
};

struct StateMachineInput {
    float deltaTime = 0;
    const ValueArray* values = nullptr;      // the parameters
    const float* motionSetWeights = nullptr; // how much each motion set counts in a state's duration
    GotoStateInfo* gotoState = nullptr;
};

struct StateMachineMemory {
    uint32_t m_MotionSetCount = 0;
    OffsetPtr<float> m_MotionSetAutoWeightArray; // fades a layer in and out between states with and without clips
    uint32_t m_CurrentStateIndex = 0;
    uint32_t m_NextStateIndex = 0;
    uint32_t m_TransitionId = 0;
    double m_CurrentStatePreviousTime = 0; // normalized, at the end of the last evaluation
    double m_NextStatePreviousTime = 0;
    float m_CurrentStateDuration = 0; // seconds
    float m_NextStateDuration = 0;
    float m_ExitStateDuration = 0; // not used
    float m_TransitionTime = 0;    // the progress, from 0 to 1
    float m_TransitionDuration = 0;
    float m_TransitionOffset = 0;
    bool m_InInterruptedTransition = false; // the running transition interrupted another
    bool m_InTransition = false;
    bool m_ActiveGotoState = false;
    float footIKWeight = 0;
};

/// A clip to play, with the settings of its leaf and of its state combined.
struct MotionSetLeaf {
    uint32_t leafIndex = 0; // its slot in the leaf clip table
    float weight = 0;
    bool reversed = false;
    bool mirror = false;
    float cycleOffset = 0;
};

struct MotionSetLeafList {
    uint32_t count = 0;
    std::span<MotionSetLeaf> storage;

    std::span<const MotionSetLeaf> Leaves() const { return storage.first(count); }
};

struct StateOutput {
    std::span<MotionSetLeafList> motionSets;
    double time = 0;
    double previousTime = 0;
    bool ikOnFeet = false;
    bool isLeft = false; // at the end of this frame
};

/// In the frame in which a transition completes, it still holds both states.
struct StateMachineOutput {
    float blendFactor = 0;       // the weight of the next state
    float blendStep = 0;         // how far this frame moves the weight, as a share of what was left to 1
    bool hasInterrupted = false; // a transition began in this frame while another was running
    bool hasCut = false;         // a transition took no longer than this frame
    StateOutput current;
    StateOutput next;
};

struct StateMachineWorkspace {
    // One tree is evaluated at a time, so all motion sets share these.
    BlendTreeOutput* treeOutput = nullptr;
    BlendTreeWorkspace* treeWorkspace = nullptr;
    // Set by the caller:
    const ValueArrayConstant* valuesConstant = nullptr; // the layout of the parameters
    bool* triggerConsumed = nullptr; // by bool slot: set when a transition that the trigger started completes
};

StateMachineMemory* CreateStateMachineMemory(const StateMachineConstant& machine, Allocator& allocator);
void DestroyStateMachineMemory(StateMachineMemory* memory, Allocator& allocator);
StateMachineWorkspace* CreateStateMachineWorkspace(const StateMachineConstant& machine, uint32_t leafCapacity,
                                                   Allocator& allocator);
void DestroyStateMachineWorkspace(StateMachineWorkspace* workspace, Allocator& allocator);
StateMachineOutput* CreateStateMachineOutput(const StateMachineConstant& machine, uint32_t leafCapacity,
                                             Allocator& allocator);
void DestroyStateMachineOutput(StateMachineOutput* output, Allocator& allocator);

void EvaluateStateMachine(const StateMachineConstant& machine, const StateMachineInput& input,
                          StateMachineOutput& output, StateMachineMemory& memory, StateMachineWorkspace& workspace,
                          LeafClipTable clips);

} // namespace kinetra
