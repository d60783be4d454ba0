#pragma once
#include "Packer/GamePacker.h"

namespace UlmarEngine::Hostile {

constexpr int kScreenSize = 32; // pixels; a camera shows 8 units, with the origin in the middle

/// The level "Empty", and one for each sender of messages. All have the same cast, each member with a Rogue:
///     Parent / Self / Child     Self has two, and the first is the leader
///     Other                     what Self runs into, or a second of its kind
/// and beside them a camera and two spare parents.
std::vector<LevelSource> GetStages();

} // namespace UlmarEngine::Hostile
