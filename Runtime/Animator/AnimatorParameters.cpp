// The parameters and states through which scripts control an Animator.
#include "Runtime/Animator/Animator.h"
#include "Runtime/Animator/AnimatorRuntime.h"
#include "Runtime/Animator/Bindings/AnimationSetBindings.h"
#include "Runtime/Core/Report.h"

using namespace kinetra;

static bool IsSynchronized(const LayerConstant& layer) { return layer.m_StateMachineMotionSetIndex != 0; }

Animator::ParameterResult Animator::SetBoolByID(uint32_t id, bool value) {
    if (!IsControllerBound()) return ParameterResult::NotBound;
    const ValueArrayConstant& parameters = m_Runtime->controller->Parameters();
    const int32_t index = FindValueIndex(&parameters, id);
    if (index < 0) return ParameterResult::DoesNotExist;
    if (m_Runtime->setBindings->animationSet->additionalIndexArray[index] >= 0)
        return ParameterResult::ControlledByCurve;

    const ValueConstant& parameter = parameters.m_ValueArray[size_t(index)];
    if (!IsStoredAsBool(parameter.m_Type)) return ParameterResult::TypeMismatch;
    m_Runtime->GetControllerMemory().m_Values->Bools()[parameter.m_Index] = value;
    return ParameterResult::Done;
}

void Animator::ReportParameterResult(ParameterResult result, const char* name) const {
    const InstanceID id = GetInstanceID();
    if (result == ParameterResult::TypeMismatch)
        ReportFormatted(__FILE__, __LINE__, kReportWarning, id, "Parameter type '%s' does not match.", name);
    if (result == ParameterResult::DoesNotExist)
        ReportFormatted(__FILE__, __LINE__, kReportWarning, id, "Parameter '%s' does not exist.", name);
    if (result == ParameterResult::ControlledByCurve)
        ReportFormatted(__FILE__, __LINE__, kReportWarning, id, "Parameter '%s' is controlled by a curve.", name);
}

bool Animator::IsValidLayer(int layer) const {
    if (!IsControllerBound()) return false;
    if (uint32_t(layer) < m_Runtime->controller->m_LayerCount) return true;
    ReportErrorAbout(GetInstanceID(), "Invalid Layer Index");
    return false;
}

bool Animator::GetCurrentStateInfo(int layer, AnimatorStateInfo& info) const {
    if (!IsValidLayer(layer)) return false;
    const ControllerConstant& controller = *m_Runtime->controller;
    const uint32_t machine = controller.Layer(uint32_t(layer)).m_StateMachineIndex;
    if (machine >= controller.m_StateMachineCount) return false;
    const StateMachineMemory& memory = *m_Runtime->GetControllerMemory().m_StateMachineMemory[machine];
    const auto& states = controller.StateMachine(machine).m_StateConstantArray;
    if (memory.m_CurrentStateIndex >= states.size()) return false;

    const StateConstant& state = *states[memory.m_CurrentStateIndex];
    info = {.m_Name = state.m_NameID,
            .m_Path = state.m_PathID,
            .m_NormalizedTime = float(memory.m_CurrentStatePreviousTime),
            .m_Length = memory.m_CurrentStateDuration,
            .m_Tag = state.m_TagID,
            .m_Loop = state.m_Loop};
    return true;
}

int Animator::FindLayerOfState(uint32_t stateID) const {
    if (stateID == 0) return 0;
    const ControllerConstant& controller = *m_Runtime->controller;
    for (uint32_t index = 0; index < controller.m_LayerCount; ++index) {
        const LayerConstant& layer = controller.Layer(index);
        if (IsSynchronized(layer) || layer.m_StateMachineIndex >= controller.m_StateMachineCount) continue;
        if (FindStateIndex(controller.StateMachine(layer.m_StateMachineIndex), stateID) >= 0) return int(index);
    }
    ReportErrorAbout(GetInstanceID(), "Animator.GotoState: State could not be found");
    return -1;
}

void Animator::GotoState(int layer, uint32_t stateID, float normalizedTime, float transitionDuration,
                         float transitionTime) {
    if (layer == -1 && IsControllerBound()) layer = FindLayerOfState(stateID);
    if (!IsValidLayer(layer)) return; // also if a log callback has unbound the animator
    const LayerConstant& constant = m_Runtime->controller->Layer(uint32_t(layer));
    const uint32_t machine = constant.m_StateMachineIndex;
    if (machine == kNone) return;
    if (machine >= m_Runtime->controller->m_StateMachineCount)
        return ReportErrorAbout(GetInstanceID(), "Animator.GotoState: Cannot find statemachine");
    if (IsSynchronized(constant))
        return ReportErrorAbout(GetInstanceID(), "Calling Animator.GotoState on Synchronize layer");
    if (stateID && FindStateIndex(m_Runtime->controller->StateMachine(machine), stateID) < 0)
        return ReportErrorAbout(GetInstanceID(), "Animator.GotoState: State could not be found");

    if (normalizedTime == -std::numeric_limits<float>::infinity()) {
        AnimatorStateInfo current;
        GetCurrentStateInfo(layer, current);
        if (stateID == current.m_Path || stateID == current.m_Name) return;
        normalizedTime = 0;
    }
    m_Runtime->GetControllerMemory().m_StateMachineMemory[machine]->m_ActiveGotoState = true;
    m_Runtime->input->gotoStates[layer] = {.stateID = stateID,
                                           .normalizedTime = normalizedTime,
                                           .transitionDuration = transitionDuration,
                                           .transitionTime = transitionTime};
}
