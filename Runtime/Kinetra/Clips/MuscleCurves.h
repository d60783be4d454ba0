#pragma once
#include "Runtime/Kinetra/Humans/HumanTraits.h"
#include <cstdint>

// The curves that mean something to the runtime itself: root motion, the body, the IK goals and the muscles. Each has a
// slot in ClipMuscleConstant::m_IndexArray, and a name such as "RootT.y" or "LeftHand.Thumb.Spread".
namespace kinetra {

inline constexpr int kXFormSlotCount = 7; // T.x, T.y, T.z, Q.x, Q.y, Q.z, Q.w

inline constexpr int kMotionSlots = 0;
inline constexpr int kRootSlots = kMotionSlots + kXFormSlotCount;
inline constexpr int kGoalSlots = kRootSlots + kXFormSlotCount;
inline constexpr int kMuscleSlots = kGoalSlots + HumanGoalCount * kXFormSlotCount;
inline constexpr int kLeftFingerSlots = kMuscleSlots + HumanDoFCount;
inline constexpr int kRightFingerSlots = kLeftFingerSlots + kHandDoFCount;
inline constexpr int kMuscleCurveCount = kRightFingerSlots + kHandDoFCount;
static_assert(kMuscleCurveCount == 134);

constexpr int GoalSlots(int goal) { return kGoalSlots + goal * kXFormSlotCount; }

// Thread-safe: the table of names is built on first use.
const char* GetMuscleCurveName(int slot);
int FindMuscleCurveSlot(uint32_t nameHash); // -1 for an unknown name

} // namespace kinetra
