#include "Runtime/Kinetra/Controllers/StateMachineConstant.h"

namespace kinetra {

const TransitionConstant* GetTransitionByID(const StateMachineConstant& machine, const StateConstant& state,
                                            uint32_t id) {
    if (id >= kGotoTransitionID) return nullptr;
    if (id < kFirstAnyStateTransitionID) return state.m_TransitionConstantArray[id].Get();
    return machine.m_AnyStateTransitionConstantArray[id - kFirstAnyStateTransitionID].Get();
}

int32_t FindStateIndex(const StateMachineConstant& machine, uint32_t id) {
    for (uint32_t i = 0; i < machine.m_StateConstantArray.size(); ++i) {
        const StateConstant& state = *machine.m_StateConstantArray[i];
        if (state.m_PathID == id || state.m_NameID == id) return int32_t(i);
    }
    return -1;
}

} // namespace kinetra
