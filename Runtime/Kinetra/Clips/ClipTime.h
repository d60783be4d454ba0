#pragma once
#include "Runtime/Kinetra/Clips/ClipMuscleConstant.h"

// From the normalized time of a state, which counts cycles and runs on for ever, to the time in one of its clips.
namespace kinetra {

/// What target matching aims at: the motion frame, the body, or one of the goals in the order of HumanGoalIndex.
enum MatchTarget : int32_t {
    kMatchMotionFrame,
    kMatchBody,
    kMatchFirstGoal,
    kMatchLastGoal = kMatchFirstGoal + HumanGoalCount - 1
};

/// How a state plays one clip in this frame. Times are normalized state times.
struct ClipMuscleInput {
    double time = 0;
    double previousTime = 0;
    int32_t targetIndex = kMatchMotionFrame;
    float targetTime = 1; // exactly 1 while no target matching is under way
    bool reverse = false;
    bool mirror = false;
    float cycleOffset = 0;
};

struct ClipTime {
    float seconds;
    float normalized; // 0 at the clip's start and 1 at its stop
    float cycles;     // whole cycles, rounded towards zero
};

/// A clip that does not loop is held at its ends, and ignores the cycle offsets. A loop's negative time stays negative:
/// flooring it would fire the clip's last events on entering its state. NaN counts as the start.
ClipTime ClipTimeFromStateTime(const ClipMuscleConstant& clip, const ClipMuscleInput& input, double stateTime);

} // namespace kinetra
