#pragma once
#include <cstdint>

namespace kinetra {

inline constexpr int kPredefinedIDCount = 103;
inline constexpr int kGravityWeightID = 43; // "GravityWeight", the curve that says how much gravity acts on the body

/// The CRC-32 of a name that the runtime knows by its index. Thread-safe.
uint32_t GetPredefinedID(int index);

} // namespace kinetra
