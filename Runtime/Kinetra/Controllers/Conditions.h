#pragma once
#include "Runtime/Kinetra/Controllers/StateMachineConstant.h"
#include "Runtime/Kinetra/Values/ValueArray.h"
#include <optional>

namespace kinetra {

/// Whether a transition starts while its state's normalized time steps from `previousTime` to `time`. If so, the
/// overshoot: how far the time has run past the exit time, or 0 when there is none.
std::optional<float> EvaluateTransitionConditions(const TransitionConstant& transition,
                                                  const ValueArrayConstant* layout, const ValueArray& parameters,
                                                  float time, float previousTime);

/// Flags the triggers that the transition waited for, by their bool slots.
void MarkTriggersConsumed(const TransitionConstant& transition, const ValueArrayConstant* layout, bool* consumed);

} // namespace kinetra
