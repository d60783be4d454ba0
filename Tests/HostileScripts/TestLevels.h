#pragma once
#include "Packer/GamePacker.h"

namespace UlmarEngine::Hostile {

constexpr int kScreenSize = 32; // in pixels; the camera shows 8 units, with the origin in the middle

/// The level "Empty", and one for each kind of component that sends messages. Each has these objects with a
/// HostileScript, a camera, and two spare parents:
///     Parent / Self / Child     Self has two scripts, and the first is the leader
///     Other                     what Self touches, or a second object like Self
std::vector<LevelSource> GetTestLevels();

} // namespace UlmarEngine::Hostile
