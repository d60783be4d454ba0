#pragma once
#include "Runtime/Kinetra/Values/ValueArray.h"

// Arithmetic on whole value arrays of one layout. Only values whose flag is set are touched; bools never are, and ints
// are chosen, never interpolated.
namespace kinetra {

/// The weighted sum of the inputs, one weight each. With defaults, they take the weight that is missing to 1. An int
/// comes from the first heaviest input. The output must not be an input.
void ValueArrayBlend(const ValueArray* defaults, ValueArray& output, std::span<const ValueArray* const> inputs,
                     const float* weights, const ValueArrayMask& mask);

/// Blends one layer over the output, or adds it. A value that is still flagged as unwritten starts from its default,
/// and loses the flag.
void ValueArrayLayerBlend(const ValueArray& defaults, const ValueArray& layer, const ValueArrayMask& layerMask,
                          bool additive, ValueArray& output, ValueArrayMask& unwritten, float weight);

/// Turns values into their differences from the reference, for an additive layer. Scales too are differences, not
/// ratios. Ints are left alone.
void ValueArraySub(const ValueArray& reference, ValueArray& values, const ValueArrayMask& mask);

/// Sets the values whose flag is clear to the neutral difference: zero, or the identity rotation.
void ValueArrayZeroUnmasked(ValueArray& differences, const ValueArrayMask& mask);

/// Adds factor * (start - stop): with the normalized time as the factor, a loop's end meets its start.
void ValueArrayAddScaledDelta(const ValueArray& start, const ValueArray& stop, ValueArray& output,
                              const ValueArrayMask& mask, float factor);

} // namespace kinetra
