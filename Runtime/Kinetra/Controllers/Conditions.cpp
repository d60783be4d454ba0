#include "Runtime/Kinetra/Controllers/Conditions.h"

namespace kinetra {

/// Returns the overshoot if the step passed the exit time.
static std::optional<float> PassExitTime(double exitTime, double time, double previousTime) {
    if (exitTime > 1) {
        if (previousTime < exitTime && exitTime <= time) return time - exitTime;
        return std::nullopt;
    }

    // An exit time up to 1 is passed once in every cycle.
    const double from = previousTime - std::trunc(previousTime), to = time - std::trunc(time);
    const bool hasWrapped = from > to;
    if ((hasWrapped ? from - 1 : from) < exitTime && exitTime <= to) return to - exitTime;
    if (hasWrapped && from < exitTime && exitTime <= to + 1) return to + 1 - exitTime;
    if (time - previousTime >= 1) return exitTime <= to ? to - exitTime : to + 1 - exitTime;
    return std::nullopt;
}

static bool ParameterHolds(const ConditionConstant& condition, const ValueArrayConstant* layout,
                           const ValueArray& parameters) {
    const ValueConstant* parameter = FindValue(layout, condition.m_EventID);
    if (!parameter) return false;

    const ConditionMode mode = condition.m_ConditionMode;
    if (IsStoredAsBool(parameter->m_Type))
        return mode == (parameters.m_BoolValues[parameter->m_Index] ? ConditionIf : ConditionIfNot);

    const bool isInt = parameter->m_Type == ValueType::Int;
    if (!isInt && parameter->m_Type != ValueType::Float) return false;
    const float value =
        isInt ? float(parameters.m_IntValues[parameter->m_Index]) : parameters.m_FloatValues[parameter->m_Index];
    switch (mode) {
    case ConditionGreater: return value > condition.m_EventThreshold;
    case ConditionLess: return value < condition.m_EventThreshold;
    case ConditionEquals: return isInt && value == condition.m_EventThreshold;
    case ConditionNotEqual: return isInt && value != condition.m_EventThreshold;
    default: return false;
    }
}

std::optional<float> EvaluateTransitionConditions(const TransitionConstant& transition,
                                                  const ValueArrayConstant* layout, const ValueArray& parameters,
                                                  double time, double previousTime) {
    if (transition.m_ConditionConstantArray.empty()) return std::nullopt;
    std::optional<float> overshoot = 0.f;
    for (const auto& condition : transition.m_ConditionConstantArray) {
        if (condition->m_ConditionMode == ConditionExitTime)
            overshoot = PassExitTime(condition->m_ExitTime, time, previousTime);
        else if (!ParameterHolds(*condition, layout, parameters))
            overshoot.reset();
        if (!overshoot) break;
    }
    return overshoot;
}

void MarkTriggersConsumed(const TransitionConstant& transition, const ValueArrayConstant* layout, bool* consumed) {
    for (const auto& condition : transition.m_ConditionConstantArray) {
        if (condition->m_ConditionMode != ConditionIf) continue;
        const ValueConstant* parameter = FindValue(layout, condition->m_EventID);
        if (parameter && parameter->m_Type == ValueType::Trigger) consumed[parameter->m_Index] = true;
    }
}

} // namespace kinetra
