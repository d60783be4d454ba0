#pragma once
#include "Runtime/Kinetra/Controllers/StateMachineConstant.h"
#include "Runtime/Kinetra/Values/ValueArray.h"
#include <optional>

namespace kinetra {

/// Returns nothing if the transition does not start while its state's normalized time steps from `previousTime` to
/// `time`. Otherwise returns the overshoot: how far the time has run past the exit time, or 0 without an exit time.
std::optional<float> EvaluateTransitionConditions(const TransitionConstant& transition,
                                                  const ValueArrayConstant* layout, const ValueArray& parameters,
                                                  double time, double previousTime);

/// Flags the triggers among the transition's conditions, by their bool slots.
void MarkTriggersConsumed(const TransitionConstant& transition, const ValueArrayConstant* layout, bool* consumed);

} // namespace kinetra
