#include "Runtime/Kinetra/Controllers/StateMachine.h"
#include "Runtime/Kinetra/Controllers/Conditions.h"
#include <algorithm>
#include <cassert>

namespace kinetra {
namespace {

/// One frame of one machine.
class StateMachineStep {
public:
    const StateMachineConstant& machine;
    const StateMachineInput& input;
    StateMachineOutput& output;
    StateMachineMemory& memory;
    StateMachineWorkspace& workspace;
    LeafClipTable clips;

    void Run();

private:
    const StateConstant& State(uint32_t index) const { return *machine.m_StateConstantArray[index]; }
    const TransitionConstant* RunningTransition() const {
        return GetTransitionByID(machine, State(memory.m_CurrentStateIndex), memory.m_TransitionId);
    }

    float EvaluateStateMotionSets(const StateConstant& state, StateOutput& result);
    void EvaluateState(uint32_t index, StateOutput& result, double& time, float& duration);
    void UpdateAutoWeights();

    void BeginTransition(uint32_t id, uint32_t destination, float duration, float offset, float progress);
    bool StartGoto();
    std::optional<float> StartFirstThatHolds(const TransitionArray& transitions, uint32_t firstID);
    std::optional<float> SearchTransitions();
    void AdvanceTransition(float step);
    void FinishTransition();
};

/// Lists the tree's weighted leaves by their slots in the clip table.
void ListLeaves(std::span<const BlendTreeLeaf> leaves, const StateConstant& state, const LeafInfoConstant& info,
                MotionSetLeafList& list) {
    const uint32_t* searchFrom = info.m_IDArray.begin(); // the leaves come in order, and a clip may come twice
    const uint32_t* const end = info.m_IDArray.end();
    for (const BlendTreeLeaf& leaf : leaves) {
        const uint32_t* found = std::find(searchFrom, end, leaf.clipID);
        if (found == end) continue;
        searchFrom = found + 1;
        assert(list.count < list.storage.size());
        list.storage[list.count++] = {.leafIndex = info.m_IndexOffset + uint32_t(found - info.m_IDArray.begin()),
                                      .weight = leaf.weight,
                                      .reversed = leaf.reversed != (state.m_Speed < 0),
                                      .mirror = leaf.mirror != state.m_Mirror,
                                      .cycleOffset = leaf.cycleOffset + state.m_CycleOffset};
    }
}

/// Returns the state's duration at a speed of 1. Each motion set blends its own over those before it, by its weight.
float StateMachineStep::EvaluateStateMotionSets(const StateConstant& state, StateOutput& result) {
    const BlendTreeInput parameters{workspace.valuesConstant, input.values};
    BlendTreeOutput& tree = *workspace.treeOutput;
    float duration = 0;
    for (uint32_t set = 0; set < machine.m_MotionSetCount; ++set) {
        if (!state.TreeOf(set)) continue;
        const LeafInfoConstant& info = state.m_LeafInfoArray[set];
        const uint32_t count = EvaluateBlendTree(*state.TreeOf(set), parameters, tree, *workspace.treeWorkspace, clips,
                                                 info.m_IndexOffset);
        ListLeaves(tree.leaves.first(count), state, info, result.motionSets[set]);
        const float weight = input.motionSetWeights[set];
        duration = duration * (1 - weight) + tree.duration * weight;
    }
    return duration;
}

void StateMachineStep::EvaluateState(uint32_t index, StateOutput& result, double& time, float& duration) {
    const StateConstant& state = State(index);
    result.ikOnFeet = state.m_IKOnFeet;
    duration = EvaluateStateMotionSets(state, result) / std::abs(state.m_Speed);

    // At speed 0 the time stands still, and transitions run as if the state lasted for 1 second.
    const bool isHeld = !std::isfinite(duration);
    if (isHeld) duration = 1;
    const auto toNormalized = [&](float seconds) { return isHeld ? 0 : duration == 0 ? seconds : seconds / duration; };

    GotoStateInfo& request = *input.gotoState;
    if (memory.m_ActiveGotoState && request.stateID == 0) {
        result.time = request.normalizedTime + toNormalized(request.extraTime);
        result.previousTime = result.time - toNormalized(input.deltaTime);
        memory.m_ActiveGotoState = false;
        request.extraTime = 0;
    } else {
        result.previousTime = time;
        result.time = time + toNormalized(input.deltaTime);
    }
    time = result.time;
}

/// Fades each motion set in or out when only one of the two states has clips in it, and foot IK when only one asks for
/// it. After an interruption, each weight goes on from what the interrupted transition left.
void StateMachineStep::UpdateAutoWeights() {
    for (uint32_t set = 0; set < machine.m_MotionSetCount; ++set) {
        const bool inCurrent = output.current.motionSets[set].count, inNext = output.next.motionSets[set].count;
        float& weight = memory.m_MotionSetAutoWeightArray[set];
        if (memory.m_InInterruptedTransition)
            weight = std::lerp(weight, inNext ? 1.f : 0.f, output.blendStep);
        else if (inCurrent == inNext)
            weight = inCurrent ? 1 : 0;
        else
            weight = inNext ? output.blendFactor : 1 - output.blendFactor;
    }

    const float inCurrent = output.current.ikOnFeet, inNext = output.next.ikOnFeet;
    memory.footIKWeight = memory.m_InInterruptedTransition ? std::lerp(memory.footIKWeight, inNext, output.blendStep)
                                                           : std::lerp(inCurrent, inNext, output.blendFactor);
}

void StateMachineStep::BeginTransition(uint32_t id, uint32_t destination, float duration, float offset,
                                       float progress) {
    output.hasInterrupted = memory.m_InInterruptedTransition = memory.m_InTransition;
    memory.m_InTransition = true;
    memory.m_TransitionId = id;
    memory.m_NextStateIndex = destination;
    memory.m_TransitionDuration = duration;
    memory.m_TransitionOffset = offset;
    memory.m_TransitionTime = progress;
}

bool StateMachineStep::StartGoto() {
    const GotoStateInfo& request = *input.gotoState;
    const int32_t destination = memory.m_ActiveGotoState ? FindStateIndex(machine, request.stateID) : -1;
    if (destination < 0) return false;
    BeginTransition(kGotoTransitionID, destination, request.transitionDuration, request.normalizedTime,
                    request.transitionTime);
    memory.m_NextStatePreviousTime = request.transitionTime + request.normalizedTime;
    memory.m_ActiveGotoState = false;
    return true;
}

/// Starts the first transition whose conditions hold, and returns its overshoot. Only those with a higher priority than
/// the running one can start.
std::optional<float> StateMachineStep::StartFirstThatHolds(const TransitionArray& transitions, uint32_t firstID) {
    for (uint32_t i = 0; i < transitions.size(); ++i) {
        if (memory.m_InTransition && memory.m_TransitionId == firstID + i) break;
        const TransitionConstant& transition = *transitions[i];
        if (transition.m_DestinationState == memory.m_CurrentStateIndex && !transition.m_CanTransitionToSelf) continue;
        const std::optional<float> overshoot = EvaluateTransitionConditions(
            transition, workspace.valuesConstant, *input.values, output.current.time, output.current.previousTime);
        if (!overshoot) continue;

        BeginTransition(firstID + i, transition.m_DestinationState, transition.m_TransitionDuration,
                        transition.m_TransitionOffset, 0);
        // Hands the start time to the destination, with the time by which the source ran past its exit.
        memory.m_ActiveGotoState = true;
        input.gotoState->stateID = 0;
        input.gotoState->normalizedTime = transition.m_TransitionOffset;
        input.gotoState->extraTime = *overshoot * memory.m_CurrentStateDuration;
        return overshoot;
    }
    return std::nullopt;
}

std::optional<float> StateMachineStep::SearchTransitions() {
    if (memory.m_InTransition && (!RunningTransition() || RunningTransition()->m_Atomic)) return std::nullopt;
    const bool runsFromAnyState = memory.m_InTransition && memory.m_TransitionId >= kFirstAnyStateTransitionID;
    const auto overshoot = StartFirstThatHolds(machine.m_AnyStateTransitionConstantArray, kFirstAnyStateTransitionID);
    if (overshoot || runsFromAnyState) return overshoot;
    return StartFirstThatHolds(State(memory.m_CurrentStateIndex).m_TransitionConstantArray, 0);
}

/// Advances the transition by a step in the current state's normalized time.
void StateMachineStep::AdvanceTransition(float step) {
    const float left = 1 - saturate(memory.m_TransitionTime);
    memory.m_TransitionTime += memory.m_TransitionDuration == 0 ? 1 : step / memory.m_TransitionDuration;
    output.blendFactor = saturate(memory.m_TransitionTime);
    output.blendStep = left > 0 ? 1 - (1 - output.blendFactor) / left : 1;
    output.hasCut = left == 1 && output.blendFactor == 1;
    EvaluateState(memory.m_NextStateIndex, output.next, memory.m_NextStatePreviousTime, memory.m_NextStateDuration);
}

void StateMachineStep::FinishTransition() {
    if (memory.m_InInterruptedTransition) // the saved blend has replaced the current state, which must not show again
        for (MotionSetLeafList& list : output.current.motionSets) list.count = 0;
    if (const TransitionConstant* transition = RunningTransition())
        MarkTriggersConsumed(*transition, workspace.valuesConstant, workspace.triggerConsumed);
    output.current.isLeft = true;
    if (memory.m_TransitionId == kGotoTransitionID && output.hasCut) // a script has left it before this frame
        output.current.time = output.current.previousTime;
    memory.m_CurrentStateIndex = memory.m_NextStateIndex;
    memory.m_CurrentStatePreviousTime = memory.m_NextStatePreviousTime;
    memory.m_CurrentStateDuration = memory.m_NextStateDuration;
    memory.m_TransitionId = 0;
    memory.m_TransitionTime = memory.m_TransitionDuration = memory.m_TransitionOffset = 0;
    memory.m_InTransition = memory.m_InInterruptedTransition = false;
}

void StateMachineStep::Run() {
    output.blendFactor = output.blendStep = 0;
    output.hasInterrupted = output.hasCut = false;
    for (StateOutput* state : {&output.current, &output.next}) {
        state->ikOnFeet = state->isLeft = false;
        for (MotionSetLeafList& list : state->motionSets) list.count = 0;
    }

    if (!machine.m_StateConstantArray.empty()) {
        EvaluateState(memory.m_CurrentStateIndex, output.current, memory.m_CurrentStatePreviousTime,
                      memory.m_CurrentStateDuration);
        const std::optional<float> overshoot = StartGoto() ? std::nullopt : SearchTransitions();
        const float duration = memory.m_CurrentStateDuration == 0 ? 1 : memory.m_CurrentStateDuration;
        if (memory.m_InTransition) AdvanceTransition(overshoot.value_or(input.deltaTime / duration));
    }
    UpdateAutoWeights();
    if (memory.m_InTransition && memory.m_TransitionTime >= 1) FinishTransition();
}

} // namespace

void EvaluateStateMachine(const StateMachineConstant& machine, const StateMachineInput& input,
                          StateMachineOutput& output, StateMachineMemory& memory, StateMachineWorkspace& workspace,
                          LeafClipTable clips) {
    StateMachineStep{machine, input, output, memory, workspace, clips}.Run();
}

} // namespace kinetra
