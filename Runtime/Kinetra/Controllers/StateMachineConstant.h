#pragma once
#include "Runtime/Kinetra/Controllers/BlendTreeConstant.h"

// States, and the transitions between them. A machine has one motion set for the layer that owns it, and one more for
// each layer that is synced to it: every state has a blend tree, or none, in each.
namespace kinetra {

/// A condition with an unknown mode never holds, nor does one whose parameter is missing or of another type.
/// An exit time holds in the frame in which the state's normalized time passes it: up to 1 in every cycle, else once.
enum ConditionMode : uint32_t {
    ConditionIf = 1, // a bool or trigger is set
    ConditionIfNot = 2,
    ConditionGreater = 3, // a float or int is above the threshold
    ConditionLess = 4,
    ConditionExitTime = 5,
    ConditionEquals = 6, // an int equals the threshold
    ConditionNotEqual = 7
};

struct ConditionConstant {
    static constexpr const char* kTypeName = "ConditionConstant";
    ConditionMode m_ConditionMode = ConditionIf;
    uint32_t m_EventID = 0; // CRC-32 of the parameter's name
    float m_EventThreshold = 0;
    float m_ExitTime = 0;

    template <class Kind> void Transfer(Kind& t) {
        t.Transfer(m_ConditionMode, "m_ConditionMode");
        t.Transfer(m_EventID, "m_EventID");
        t.Transfer(m_EventThreshold, "m_EventThreshold");
        t.Transfer(m_ExitTime, "m_ExitTime");
    }
};

struct TransitionConstant {
    static constexpr const char* kTypeName = "TransitionConstant";
    BlobArray<OffsetPtr<ConditionConstant>> m_ConditionConstantArray; // all must hold; without any it never starts
    uint32_t m_DestinationState = 0;
    uint32_t m_ID = 0;
    uint32_t m_UserID = 0;
    float m_TransitionDuration = 0; // in normalized time of the source
    float m_TransitionOffset = 0;   // the normalized time at which the destination starts
    bool m_Atomic = true;           // no other transition interrupts it
    bool m_CanTransitionToSelf = false;

    template <class Kind> void Transfer(Kind& t) {
        t.Transfer(m_ConditionConstantArray, "m_ConditionConstantArray");
        t.Transfer(m_DestinationState, "m_DestinationState");
        t.Transfer(m_ID, "m_ID");
        t.Transfer(m_UserID, "m_UserID");
        t.Transfer(m_TransitionDuration, "m_TransitionDuration");
        t.Transfer(m_TransitionOffset, "m_TransitionOffset");
        t.Transfer(m_Atomic, "m_Atomic");
        t.Transfer(m_CanTransitionToSelf, "m_CanTransitionToSelf");
        t.Align();
    }
};

using TransitionArray = BlobArray<OffsetPtr<TransitionConstant>>; // highest priority first

struct LeafInfoConstant {
    static constexpr const char* kTypeName = "LeafInfoConstant";
    BlobArray<uint32_t> m_IDArray; // the clip IDs of a blend tree's leaves, in the order of its nodes
    uint32_t m_IndexOffset = 0;    // the first leaf's slot in the leaf clip table

    template <class Kind> void Transfer(Kind& t) {
        t.Transfer(m_IDArray, "m_IDArray");
        t.Transfer(m_IndexOffset, "m_IndexOffset");
    }
};

struct StateConstant {
    static constexpr const char* kTypeName = "StateConstant";
    TransitionArray m_TransitionConstantArray;
    uint32_t m_MotionSetCount = 0; // the length of the next two arrays
    OffsetPtr<int32_t> m_BlendTreeConstantIndexArray;
    OffsetPtr<LeafInfoConstant> m_LeafInfoArray;
    BlobArray<OffsetPtr<BlendTreeConstant>> m_BlendTreeConstantArray;
    uint32_t m_NameID = 0; // CRC-32 of the name, the full path and the tag
    uint32_t m_PathID = 0;
    uint32_t m_TagID = 0;
    float m_Speed = 1;
    float m_CycleOffset = 0;
    bool m_IKOnFeet = true;
    bool m_Loop = false; // only reported to scripts: whether a clip loops is up to ClipMuscleConstant::m_LoopTime
    bool m_Mirror = false;

    const BlendTreeConstant* TreeOf(uint32_t motionSet) const { // null when the state plays nothing there
        const int32_t index = motionSet < m_MotionSetCount ? m_BlendTreeConstantIndexArray[motionSet] : -1;
        return index < 0 ? nullptr : m_BlendTreeConstantArray[index].Get();
    }

    template <class Kind> void Transfer(Kind& t) {
        t.Transfer(m_TransitionConstantArray, "m_TransitionConstantArray");
        t.Transfer(CountedArray(m_MotionSetCount, m_BlendTreeConstantIndexArray), "m_BlendTreeConstantIndexArray");
        t.Transfer(CountedArray(m_MotionSetCount, m_LeafInfoArray), "m_LeafInfoArray");
        t.Transfer(m_BlendTreeConstantArray, "m_BlendTreeConstantArray");
        t.Transfer(m_NameID, "m_NameID");
        t.Transfer(m_PathID, "m_PathID");
        t.Transfer(m_TagID, "m_TagID");
        t.Transfer(m_Speed, "m_Speed");
        t.Transfer(m_CycleOffset, "m_CycleOffset");
        t.Transfer(m_IKOnFeet, "m_IKOnFeet");
        t.Transfer(m_Loop, "m_Loop");
        t.Transfer(m_Mirror, "m_Mirror");
        t.Align();
    }
};

struct StateMachineConstant {
    static constexpr const char* kTypeName = "StateMachineConstant";
    BlobArray<OffsetPtr<StateConstant>> m_StateConstantArray;
    TransitionArray m_AnyStateTransitionConstantArray; // take priority over a state's own
    uint32_t m_DefaultState = 0;
    uint32_t m_MotionSetCount = 0;

    template <class Kind> void Transfer(Kind& t) {
        t.Transfer(m_StateConstantArray, "m_StateConstantArray");
        t.Transfer(m_AnyStateTransitionConstantArray, "m_AnyStateTransitionConstantArray");
        t.Transfer(m_DefaultState, "m_DefaultState");
        t.Transfer(m_MotionSetCount, "m_MotionSetCount");
    }
};

// A running transition is named by its index in the current state, or by one of these.
inline constexpr uint32_t kFirstAnyStateTransitionID = 20000; // plus the transition's index
inline constexpr uint32_t kGotoTransitionID = 30000;          // requested through GotoStateInfo

/// Returns null for kGotoTransitionID.
const TransitionConstant* GetTransitionByID(const StateMachineConstant& machine, const StateConstant& state,
                                            uint32_t id);

/// The first state whose path or name has the ID, or -1.
int32_t FindStateIndex(const StateMachineConstant& machine, uint32_t id);

} // namespace kinetra
