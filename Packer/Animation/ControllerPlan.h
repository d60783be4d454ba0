#pragma once
#include "Runtime/Kinetra/Blobs/OwnedConstant.h"
#include "Runtime/Kinetra/Controllers/ControllerConstant.h"
#include <map>
#include <string>
#include <vector>

// An animator controller, written down as plain data and compiled by BuildController:
//     ControllerPlan plan{
//         .parameters = {FloatParameter("Speed"), TriggerParameter("Jump")},
//         .layers = {{.states = {
//             {.name = "Move",
//              .motion = Blend1D("Speed", {{0, Play(idle)}, {1, Play(walk)}}),
//              .transitions = {{.to = "Jump", .conditions = {If("Jump")}, .duration = 0.1f}}},
//             {.name = "Jump",
//              .motion = Play(jump),
//              .transitions = {{.to = "Move", .conditions = {ExitAt(0.9f)}}}}}}}};
// Times are normalized: 1 is one cycle of the state.

struct ParameterPlan {
    std::string name;
    kinetra::ValueType type;
    float defaultValue;
};
inline ParameterPlan FloatParameter(std::string name, float value = 0) {
    return {std::move(name), kinetra::ValueType::Float, value};
}
inline ParameterPlan IntParameter(std::string name, int value = 0) {
    return {std::move(name), kinetra::ValueType::Int, float(value)};
}
inline ParameterPlan BoolParameter(std::string name, bool value = false) {
    return {std::move(name), kinetra::ValueType::Bool, float(value)};
}
inline ParameterPlan TriggerParameter(std::string name) { return {std::move(name), kinetra::ValueType::Trigger, 0}; }

/// What a state plays: a clip, a blend of other motions, or by default nothing. The first layer doesn't fade to and
/// from nothing: a lid that sinks shut needs a clip that holds it shut.
struct MotionPlan {
    int32_t clip = 0;      // instance ID
    float speed = 1;       // negative plays backwards, and 0 holds the whole state still
    float cycleOffset = 0; // 0 to 1: where a looping clip starts
    bool mirror = false;

    kinetra::BlendType blendType = kinetra::BlendType::OneDimensional;
    std::string parameterX = {}, parameterY = {};
    std::vector<MotionPlan> children = {};
    Vector2f position = {}; // in the parent's blend; in one dimension, x is the threshold
};
inline MotionPlan Play(int32_t clipInstanceID) { return {.clip = clipInstanceID}; }
template <class Asset> auto Play(const Asset& clip) -> decltype(Play(clip.instanceID)) { return Play(clip.instanceID); }
MotionPlan Blend1D(std::string parameter, std::vector<std::pair<float, MotionPlan>> children);
MotionPlan Blend2D(kinetra::BlendType type, std::string parameterX, std::string parameterY,
                   std::vector<std::pair<Vector2f, MotionPlan>> children);

struct ConditionPlan {
    kinetra::ConditionMode mode;
    std::string parameter;
    float value;
};
inline ConditionPlan If(std::string name) { return {kinetra::ConditionIf, std::move(name), 0}; }
inline ConditionPlan IfNot(std::string name) { return {kinetra::ConditionIfNot, std::move(name), 0}; }
inline ConditionPlan IfAbove(std::string name, float v) { return {kinetra::ConditionGreater, std::move(name), v}; }
inline ConditionPlan IfBelow(std::string name, float v) { return {kinetra::ConditionLess, std::move(name), v}; }
inline ConditionPlan IfEqual(std::string name, int v) { return {kinetra::ConditionEquals, std::move(name), float(v)}; }
inline ConditionPlan IfNotEqual(std::string name, int v) {
    return {kinetra::ConditionNotEqual, std::move(name), float(v)};
}
inline ConditionPlan ExitAt(float time) { return {kinetra::ConditionExitTime, "", time}; }

struct TransitionPlan {
    std::string to = {};                        // a state of the same layer
    std::vector<ConditionPlan> conditions = {}; // all must hold; without any it never starts
    float duration = 0;
    float offset = 0; // the time at which the destination starts
    bool canBeInterrupted = false;
    bool canLeadToItself = false;
};

struct StatePlan {
    std::string name = {}; // scripts know the state by this, and by its path: "Base Layer.Walk"
    MotionPlan motion = {};
    std::vector<TransitionPlan> transitions = {}; // highest priority first
    std::string tag = {};
    float speed = 1;
    float cycleOffset = 0;
    bool mirror = false;
    bool footIK = false; // a humanoid's feet go where the clip has them, whatever its proportions
    bool loops = false;  // only reported to scripts: whether a clip loops is up to the clip
};

struct LayerPlan {
    std::string name = "Base Layer";
    std::vector<StatePlan> states = {}; // the first is the default state
    std::vector<TransitionPlan> anyStateTransitions = {};
    float weight = 1;
    bool additive = false;
    bool ikPass = false;
    kinetra::HumanPoseMask bodyMask = kinetra::HumanPoseMask::Full();
    std::vector<std::string> transformMask = {}; // paths that the layer may animate; an empty list allows all

    /// A synced layer follows the states of the layer of this name. Its own states only give other motions to some.
    std::string syncedTo = {};
    bool affectsTiming = false;
};

/// The muscles of these bones, with the goal of a foot or hand and the fingers of a hand. The hips stand for the body.
kinetra::HumanPoseMask MaskOfBones(std::initializer_list<kinetra::HumanBone> bones);

struct ControllerPlan {
    std::vector<ParameterPlan> parameters = {};
    std::vector<LayerPlan> layers = {};
};

struct BuiltController {
    kinetra::OwnedConstant<kinetra::ControllerConstant> constant;
    std::vector<int32_t> clips;            // instance IDs, by leaf slot
    std::map<uint32_t, std::string> names; // from hashes to names
};

/// A name that the plan lacks is reported, and what needs it is left out.
BuiltController BuildController(const ControllerPlan& plan);
