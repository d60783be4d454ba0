/*
 * Compiles a ControllerPlan into the constant, name table and clip list from which an
 * AnimatorController is made. A layer with states of its own becomes a state machine, while a
 * layer synced to it merely adds a motion set to that machine. Names become hashes or indices on
 * the way, and a name that can't be found is reported while the build goes on. The parts come from
 * the constant's own arena, and BuildController measures the result once it is complete.
 */
#include "Packer/Animation/BlobParts.h"
#include "Packer/Animation/BuildBlendTree.h"
#include "Runtime/Core/Report.h"

using namespace kinetra;

HumanPoseMask MaskOfBones(std::initializer_list<HumanBone> bones) {
    HumanPoseMask mask;
    for (const HumanBone bone : bones) {
        const BoneMuscles& muscles = HumanBoneMuscles[bone];
        // A bone need not have a muscle on each axis. The marker for none must be skipped, or it
        // would be added to the bit offset like a real muscle.
        for (const HumanDoF muscle : {muscles.x, muscles.y, muscles.z})
            if (muscle != kNoMuscle) mask.Set(HumanPoseMask::kFirstMuscleBit + muscle);
        // A bone that ends a goal's chain switches on that goal as well, so the mask covers it
        // together with the bone's muscles.
        for (int goal = 0; goal < HumanGoalCount; ++goal)
            if (HumanGoalChains[goal].end == bone) mask.Set(HumanPoseMask::kFirstGoalBit + goal);
        if (bone == kHips) mask.Set(HumanPoseMask::kRootBit);
        // Each hand brings in the single bit that stands for its fingers.
        if (bone == kLeftHand) mask.Set(HumanPoseMask::kLeftFingersBit);
        if (bone == kRightHand) mask.Set(HumanPoseMask::kRightFingersBit);
    }
    return mask;
}

namespace {

// Returns -1 if there is no such name. Of several plans with the same name, the first one counts.
template <class Plan> int FindByName(const std::vector<Plan>& plans, const std::string& name) {
    const auto found = std::ranges::find(plans, name, &Plan::name);
    return found == plans.end() ? -1 : int(found - plans.begin());
}

/// The layer that owns a state machine, then those that are synced to it: one motion set each.
using MotionSets = std::vector<const LayerPlan*>;

class ControllerCompiler {
public:
    // The compiler keeps references, not copies, so the plan and the result must outlive it.
    ControllerCompiler(const ControllerPlan& plan, BuiltController& built)
        : m_Plan(plan),
          m_Built(built),
          m_Arena(built.constant.GetAllocator()) {}

    void Compile() {
        ControllerConstant& controller = MakeConstant(m_Built.constant);
        StoreParameters(controller);
        // Grouping comes before the layers are stored, because each layer records the index of its
        // machine and of its motion set. The machines are stored below in this same order, so
        // those indices fit.
        const std::vector<MotionSets> machines = GroupLayers();
        const auto layers = MakeArray(controller.m_LayerCount, controller.m_LayerArray, m_Plan.layers.size(), m_Arena);
        for (size_t i = 0; i < layers.size(); ++i) StoreLayer(m_Plan.layers[i], machines, MakePart(layers[i], m_Arena));
        MakeArray(controller.m_StateMachineCount, controller.m_StateMachineArray, machines.size(), m_Arena);
        for (size_t i = 0; i < machines.size(); ++i)
            StoreMachine(machines[i], MakePart(controller.m_StateMachineArray[i], m_Arena));
    }

private:
    // For names that belong in the asset's table. If two names had the same hash, the table would
    // keep the first.
    uint32_t Hash(const std::string& name) { return HashAndKeep(name, m_Built.names); }

    // Only reports: the caller stores the hash anyway, and the build continues.
    void CheckParameter(const std::string& name) const {
        if (FindByName(m_Plan.parameters, name) < 0)
            ReportError("The controller has no parameter \"%s\".", name.c_str());
    }

    void CheckParameters(const MotionPlan& motion) const {
        // A leaf uses no parameter, so the recursion ends here.
        if (motion.children.empty()) return;
        CheckParameter(motion.parameterX);
        if (motion.blendType != BlendType::OneDimensional) CheckParameter(motion.parameterY);
        for (const MotionPlan& child : motion.children) CheckParameters(child);
    }

    static int FindState(const LayerPlan& layer, const std::string& name) {
        const int index = FindByName(layer.states, name);
        if (index < 0) ReportError("The layer \"%s\" has no state \"%s\".", layer.name.c_str(), name.c_str());
        return index;
    }

    std::vector<MotionSets> GroupLayers() const {
        std::vector<MotionSets> machines;
        // Owners are collected in a pass of their own, so that a synced layer may stand before its
        // owner in the plan.
        for (const LayerPlan& layer : m_Plan.layers)
            if (layer.syncedTo.empty()) machines.push_back({&layer});
        for (const LayerPlan& layer : m_Plan.layers) {
            if (layer.syncedTo.empty()) continue;
            // Compares with the first layer of each group, the owner. A layer that names another
            // synced layer therefore finds nothing, is reported, and joins no machine.
            const auto owner = std::ranges::find(machines, layer.syncedTo, [](auto& sets) { return sets[0]->name; });
            if (owner == machines.end()) {
                ReportError("There is no layer \"%s\" with states of its own to sync to.", layer.syncedTo.c_str());
                continue;
            }
            // Called for its error message; the index is not needed. It reports states of the
            // synced layer that the owner lacks.
            for (const StatePlan& state : layer.states) FindState(*owner->front(), state.name);
            owner->push_back(&layer);
        }
        return machines;
    }

    void StoreParameters(ControllerConstant& controller) {
        ValueArrayConstant& layout = MakePart(controller.m_Values, m_Arena);
        const auto entries = MakeArray(layout.m_ValueArray, m_Plan.parameters.size(), m_Arena);
        for (size_t i = 0; i < entries.size(); ++i) {
            const ParameterPlan& plan = m_Plan.parameters[i];
            // m_Index is a slot in the array of the parameter's own type, not a position in the
            // parameter list; the defaults below are stored by it.
            entries[i] = {.m_ID = Hash(plan.name), .m_Type = plan.type, .m_Index = CountSlots(layout, plan.type)};
        }

        // Needs the finished layout, so it comes after the loop that fills in the entries.
        ValueArray* defaults = CreateValueArray(layout, m_Arena);
        if (!defaults) throw std::bad_alloc();
        controller.m_DefaultValues = defaults;
        // The plan holds each default as a float. An Int drops the fraction, so 2.7 becomes 2, and
        // a Bool is true for anything but 0. Other types keep what CreateValueArray gave them.
        for (size_t i = 0; i < entries.size(); ++i) {
            const float value = m_Plan.parameters[i].defaultValue;
            const uint32_t slot = entries[i].m_Index;
            if (entries[i].m_Type == ValueType::Float) defaults->m_FloatValues[slot] = value;
            if (entries[i].m_Type == ValueType::Int) defaults->m_IntValues[slot] = int32_t(value);
            if (entries[i].m_Type == ValueType::Bool) defaults->m_BoolValues[slot] = value != 0;
        }
    }

    void StoreLayer(const LayerPlan& plan, const std::vector<MotionSets>& machines, LayerConstant& layer) {
        // Stays kNone for a layer that GroupLayers could not attach to an owner.
        layer.m_StateMachineIndex = kNone;
        for (uint32_t i = 0; i < machines.size(); ++i) {
            // Looks for the address, not the name, so `plan` must be the element of m_Plan.layers
            // itself. With layers Base, Upper and Extra, the last synced to Base, the groups are
            // {Base, Extra} and {Upper}: Extra gets machine 0 and set 1, Upper gets machine 1 and
            // set 0.
            const auto set = std::ranges::find(machines[i], &plan);
            if (set == machines[i].end()) continue;
            layer.m_StateMachineIndex = i;
            layer.m_StateMachineMotionSetIndex = uint32_t(set - machines[i].begin());
        }
        layer.m_Binding = Hash(plan.name);
        layer.m_BodyMask = plan.bodyMask;
        layer.m_LayerBlendingMode = plan.additive ? LayerBlendingMode::Additive : LayerBlendingMode::Override;
        layer.m_DefaultWeight = plan.weight;
        layer.m_IKPass = plan.ikPass;
        layer.m_SyncedLayerAffectsTiming = plan.affectsTiming;
        const auto mask = MakeArray(MakePart(layer.m_SkeletonMask, m_Arena).m_Data, plan.transformMask.size(), m_Arena);
        // Paths in the plan get weight 1. Others have no entry, and an empty list gives an empty
        // mask.
        for (size_t i = 0; i < mask.size(); ++i) mask[i] = {CRC32Name(plan.transformMask[i]), 1};
    }

    void StoreTransition(const TransitionPlan& plan, TransitionConstant& transition) {
        transition.m_TransitionDuration = plan.duration;
        transition.m_TransitionOffset = plan.offset;
        transition.m_Atomic = !plan.canBeInterrupted;
        transition.m_CanTransitionToSelf = plan.canLeadToItself;
        const auto conditions = MakeArray(transition.m_ConditionConstantArray, plan.conditions.size(), m_Arena);
        for (size_t i = 0; i < conditions.size(); ++i) {
            const auto& [mode, parameter, value] = plan.conditions[i];
            ConditionConstant& condition = MakePart(conditions[i], m_Arena);
            condition.m_ConditionMode = mode;
            // An exit time condition reads the value as a time and needs no parameter; the other
            // modes compare a parameter with it.
            if (mode == ConditionExitTime) {
                condition.m_ExitTime = value;
            } else {
                CheckParameter(parameter);
                condition.m_EventID = CRC32Name(parameter);
                condition.m_EventThreshold = value;
            }
        }
    }

    void StoreTransitions(std::vector<TransitionPlan> plans, const std::string& from, const LayerPlan& layer,
                          TransitionArray& transitions) {
        // Transitions to unknown states are removed before the array is sized, so it has no gaps
        // and the FindState below can't fail. This is why the plans are taken by value. Each bad
        // one is reported once, here.
        std::erase_if(plans, [&](const TransitionPlan& plan) { return FindState(layer, plan.to) < 0; });
        MakeArray(transitions, plans.size(), m_Arena);
        for (size_t i = 0; i < plans.size(); ++i) {
            TransitionConstant& transition = MakePart(transitions[i], m_Arena);
            transition.m_DestinationState = FindState(layer, plans[i].to);
            // For instance "Idle -> Walk". Two transitions between the same states share this ID.
            transition.m_ID = Hash(from + " -> " + plans[i].to);
            StoreTransition(plans[i], transition);
        }
    }

    void StoreMotions(const std::string& stateName, const MotionSets& sets, StateConstant& state) {
        const auto trees = MakeArray(state.m_MotionSetCount, state.m_BlendTreeConstantIndexArray, sets.size(), m_Arena);
        const auto leaves = MakeArray(state.m_MotionSetCount, state.m_LeafInfoArray, sets.size(), m_Arena);
        // Allocated for the largest case, one tree per motion set, and cut down to the trees
        // actually built at the end.
        MakeArray(state.m_BlendTreeConstantArray, sets.size(), m_Arena);
        uint32_t treeCount = 0;
        for (size_t set = 0; set < sets.size(); ++set) {
            const int index = FindByName(sets[set]->states, stateName);
            const MotionPlan* motion = index < 0 ? nullptr : &sets[set]->states[index].motion;
            // -1 marks a set without a motion for this state. If the second of three sets has
            // none, the indices are 0, -1 and 1, and two trees are stored.
            trees[set] = -1;
            if (!motion || (!motion->clip && motion->children.empty())) continue;
            CheckParameters(*motion);
            trees[set] = int32_t(treeCount);
            // The clip list is shared by the whole controller, so clip indices run on from state
            // to state.
            BuildBlendTree(*motion, MakePart(state.m_BlendTreeConstantArray[treeCount++], m_Arena), leaves[set],
                           m_Built.clips, m_Arena);
        }
        state.m_BlendTreeConstantArray.count = treeCount;
    }

    void StoreMachine(const MotionSets& sets, StateMachineConstant& machine) {
        // States and transitions come from the owner alone; synced layers contribute just their
        // motions, which StoreMotions finds by the state's name.
        const LayerPlan& layer = *sets[0];
        machine.m_MotionSetCount = uint32_t(sets.size());
        StoreTransitions(layer.anyStateTransitions, "AnyState", layer, machine.m_AnyStateTransitionConstantArray);
        const auto states = MakeArray(machine.m_StateConstantArray, layer.states.size(), m_Arena);
        for (size_t i = 0; i < states.size(); ++i) {
            const StatePlan& plan = layer.states[i];
            StateConstant& state = MakePart(states[i], m_Arena);
            state.m_NameID = Hash(plan.name);
            // The layer's name tells apart states of the same name in different layers:
            // "Base.Walk" and "Upper.Walk" share m_NameID but not the path.
            state.m_PathID = Hash(layer.name + "." + plan.name);
            state.m_TagID = Hash(plan.tag);
            state.m_Speed = plan.speed;
            state.m_CycleOffset = plan.cycleOffset;
            state.m_IKOnFeet = plan.footIK;
            state.m_Loop = plan.loops;
            state.m_Mirror = plan.mirror;
            StoreTransitions(plan.transitions, plan.name, layer, state.m_TransitionConstantArray);
            StoreMotions(plan.name, sets, state);
        }
    }

    const ControllerPlan& m_Plan;
    BuiltController& m_Built;
    Allocator& m_Arena;
};

} // namespace

BuiltController BuildController(const ControllerPlan& plan) {
    BuiltController built;
    ControllerCompiler(plan, built).Compile();
    // Serializes the constant to learn its size, so it has to come after the last part was stored.
    MeasureConstant(built.constant);
    return built;
}
