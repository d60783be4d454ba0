#pragma once

namespace UlmarEngine {

// Scripts give angles in degrees, the engine calculates in radians.
inline constexpr float kRadiansPerDegree = 0.0174532924f;
inline constexpr float kDegreesPerRadian = 57.2957802f;

} // namespace UlmarEngine
