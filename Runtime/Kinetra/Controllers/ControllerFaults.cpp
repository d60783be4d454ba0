#include "Runtime/Kinetra/Controllers/ControllerConstant.h"
#include <algorithm>
#include <vector>

// Everything that evaluation indexes with a stored number is checked here, once.
namespace kinetra {

/// The first fault of an array of pointers. A stream that ended early leaves null ones.
template <class Pointers, class Check> static const char* FindFaultInAll(const Pointers& pointers, Check check) {
    for (const auto& pointer : pointers)
        if (const char* fault = pointer ? check(*pointer) : "its data is incomplete") return fault;
    return nullptr;
}

static bool HasBlendData(const BlendTreeNodeConstant& node) {
    const uint64_t count = node.m_ChildIndices.size();
    const BlendType type = node.m_BlendType;
    if (count == 0 || node.IsLeaf() || type > BlendType::FreeformCartesian) return true;
    if (type == BlendType::OneDimensional)
        return node.m_Blend1dData && node.m_Blend1dData->m_ChildThresholdArray.size() >= count;

    const Blend2dDataConstant* data = node.m_Blend2dData.Get();
    if (!data || data->m_ChildPositionArray.size() < count) return false;
    if (type == BlendType::SimpleDirectional) return true;
    if (type == BlendType::FreeformDirectional && data->m_ChildMagnitudeArray.size() < count) return false;

    const auto namesChildren = [count](const MotionNeighborList& list) {
        return std::ranges::all_of(list.m_NeighborArray, [count](uint32_t neighbour) { return neighbour < count; });
    };
    return data->m_ChildPairVectorArray.size() >= count * count &&
           data->m_ChildPairAvgMagInvArray.size() >= count * count && data->m_ChildNeighborListArray.size() >= count &&
           std::ranges::all_of(data->m_ChildNeighborListArray, namesChildren);
}

static const char* FindTreeFault(const BlendTreeConstant& tree) {
    std::vector<bool> hasParent(tree.m_NodeArray.size());
    uint32_t index = 0;
    return FindFaultInAll(tree.m_NodeArray, [&](const BlendTreeNodeConstant& node) -> const char* {
        for (const uint32_t child : node.m_ChildIndices) {
            if (child <= index || child >= hasParent.size() || hasParent[child]) return "its blend nodes form no tree";
            hasParent[child] = true;
        }
        ++index;
        return HasBlendData(node) ? nullptr : "a blend node lacks data for its children";
    });
}

static const char* FindTransitionFault(const TransitionArray& transitions, uint32_t idCount, uint32_t stateCount) {
    if (transitions.size() > idCount) return "it has too many transitions";
    return FindFaultInAll(transitions, [&](const TransitionConstant& transition) -> const char* {
        if (transition.m_DestinationState >= stateCount) return "a transition leads to a state it lacks";
        return FindFaultInAll(transition.m_ConditionConstantArray, [](const ConditionConstant&) { return nullptr; });
    });
}

static const char* FindStateFault(const StateConstant& state, uint32_t stateCount) {
    if (!AllNameOneOf(Elements(state.m_BlendTreeConstantIndexArray, state.m_MotionSetCount),
                      state.m_BlendTreeConstantArray.size()))
        return "a state names a blend tree it lacks";
    if (const char* fault = FindFaultInAll(state.m_BlendTreeConstantArray, FindTreeFault)) return fault;
    return FindTransitionFault(state.m_TransitionConstantArray, kFirstAnyStateTransitionID, stateCount);
}

static const char* FindMachineFault(const StateMachineConstant& machine) {
    constexpr uint32_t kMaxMotionSetCount = 256; // each takes memory in every animator, and no stored data bounds them
    const uint32_t stateCount = machine.m_StateConstantArray.size();
    if (machine.m_MotionSetCount > kMaxMotionSetCount) return "a state machine has too many motion sets";
    if (stateCount > 0 && machine.m_DefaultState >= stateCount) return "its default state is missing";
    if (const char* fault = FindFaultInAll(machine.m_StateConstantArray, [&](const StateConstant& state) {
            return FindStateFault(state, stateCount);
        }))
        return fault;
    return FindTransitionFault(machine.m_AnyStateTransitionConstantArray,
                               kGotoTransitionID - kFirstAnyStateTransitionID, stateCount);
}

static const char* FindLayerFault(const LayerConstant& layer, const ControllerConstant& controller) {
    if (layer.m_StateMachineIndex == kNone) return nullptr;
    if (layer.m_StateMachineIndex >= controller.m_StateMachineCount) return "a layer names a state machine it lacks";
    if (layer.m_StateMachineMotionSetIndex >= controller.StateMachine(layer.m_StateMachineIndex).m_MotionSetCount)
        return "a layer names a motion set it lacks";
    return nullptr;
}

static const char* FindParameterFault(const ValueArrayConstant& layout, const ValueArray& defaults) {
    const std::pair<ValueType, uint32_t> defaultCounts[] = {
        {ValueType::Bool, defaults.m_BoolCount},         {ValueType::Trigger, defaults.m_BoolCount},
        {ValueType::Int, defaults.m_IntCount},           {ValueType::Float, defaults.m_FloatCount},
        {ValueType::Position, defaults.m_PositionCount}, {ValueType::Quaternion, defaults.m_QuaternionCount},
        {ValueType::Scale, defaults.m_ScaleCount}};
    for (const auto& [type, defaultCount] : defaultCounts) {
        const uint32_t slotCount = std::min(CountSlots(layout, type), defaultCount);
        for (const ValueConstant& parameter : layout.m_ValueArray)
            if (parameter.m_Type == type && parameter.m_Index >= slotCount) return "a parameter has no value";
    }
    return nullptr;
}

const char* FindFault(const ControllerConstant& controller) {
    const auto machines = Elements(controller.m_StateMachineArray, controller.m_StateMachineCount);
    const auto layers = Elements(controller.m_LayerArray, controller.m_LayerCount);
    if (const char* fault = FindParameterFault(controller.Parameters(), controller.DefaultParameters())) return fault;
    if (const char* fault = FindFaultInAll(machines, FindMachineFault)) return fault;
    return FindFaultInAll(layers, [&](const LayerConstant& layer) { return FindLayerFault(layer, controller); });
}

} // namespace kinetra
