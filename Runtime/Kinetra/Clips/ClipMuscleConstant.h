#pragma once
#include "Runtime/Kinetra/Clips/Clip.h"
#include "Runtime/Kinetra/Clips/MuscleCurves.h"
#include "Runtime/Kinetra/Humans/HumanPose.h"

namespace kinetra {

/// A curve's value at the clip's start and stop time.
struct ValueDelta {
    static constexpr const char* kTypeName = "ValueDelta";
    float m_Start = 0;
    float m_Stop = 0;

    template <class Kind> void Transfer(Kind& t) {
        t.Transfer(m_Start, "m_Start");
        t.Transfer(m_Stop, "m_Stop");
    }
};

/// A clip as the animator plays it, humanoid or not: its curves, and how they loop and become root motion.
struct ClipMuscleConstant {
    static constexpr const char* kTypeName = "ClipMuscleConstant";

    HumanPose m_DeltaPose;  // the difference that takes the pose at the stop time to the one at the start time
    xform m_StartX;         // the body at the start time
    xform m_LeftFootStartX; // relative to the body
    xform m_RightFootStartX;
    xform m_MotionStartX; // the motion curves at the start and stop time
    xform m_MotionStopX;
    float4 m_AverageSpeed;
    OffsetPtr<Clip> m_Clip;
    float m_StartTime = 0; // seconds
    float m_StopTime = 1;
    float m_OrientationOffsetY = 0; // degrees, added to the motion frame's heading
    float m_Level = 0;              // added to the motion frame's height
    float m_CycleOffset = 0;        // normalized time
    float m_AverageAngularSpeed = 0;
    std::array<int32_t, kMuscleCurveCount> m_IndexArray = NoIndices<kMuscleCurveCount>(); // curve of each muscle slot
    BlobArray<ValueDelta> m_ValueArrayDelta;                                              // one for each curve

    bool m_Mirror = false;
    bool m_LoopTime = false;
    bool m_LoopBlend = false; // spreads the difference between end and start over the cycle
    // Baked into the pose: the motion frame keeps the start's heading, height or horizontal position.
    bool m_LoopBlendOrientation = false;
    bool m_LoopBlendPositionY = false;
    bool m_LoopBlendPositionXZ = false;
    // The motion frame's heading, height or horizontal position is measured from the start's.
    bool m_KeepOriginalOrientation = false;
    bool m_KeepOriginalPositionY = true;
    bool m_KeepOriginalPositionXZ = false;
    bool m_HeightFromFeet = false; // the motion frame's height is that of the lowest of body and feet

    float Length() const { return m_StopTime - m_StartTime; }
    bool BlendsLoop() const { return m_LoopTime && m_LoopBlend; }

    template <class Kind> void Transfer(Kind& t) {
        t.SetVersion(2);
        t.Transfer(m_DeltaPose, "m_DeltaPose");
        t.Transfer(m_StartX, "m_StartX");
        t.Transfer(m_LeftFootStartX, "m_LeftFootStartX");
        t.Transfer(m_RightFootStartX, "m_RightFootStartX");
        t.Transfer(m_MotionStartX, "m_MotionStartX");
        t.Transfer(m_MotionStopX, "m_MotionStopX");
        t.Transfer(m_AverageSpeed, "m_AverageSpeed");
        t.Transfer(m_Clip, "m_Clip");
        t.Transfer(m_StartTime, "m_StartTime");
        t.Transfer(m_StopTime, "m_StopTime");
        t.Transfer(m_OrientationOffsetY, "m_OrientationOffsetY");
        t.Transfer(m_Level, "m_Level");
        t.Transfer(m_CycleOffset, "m_CycleOffset");
        t.Transfer(m_AverageAngularSpeed, "m_AverageAngularSpeed");
        t.Transfer(m_IndexArray, "m_IndexArray");
        t.Transfer(m_ValueArrayDelta, "m_ValueArrayDelta");
        t.Transfer(m_Mirror, "m_Mirror");
        t.Transfer(m_LoopTime, "m_LoopTime");
        t.Transfer(m_LoopBlend, "m_LoopBlend");
        t.Transfer(m_LoopBlendOrientation, "m_LoopBlendOrientation");
        t.Transfer(m_LoopBlendPositionY, "m_LoopBlendPositionY");
        t.Transfer(m_LoopBlendPositionXZ, "m_LoopBlendPositionXZ");
        t.Transfer(m_KeepOriginalOrientation, "m_KeepOriginalOrientation");
        t.Transfer(m_KeepOriginalPositionY, "m_KeepOriginalPositionY");
        t.Transfer(m_KeepOriginalPositionXZ, "m_KeepOriginalPositionXZ");
        t.Transfer(m_HeightFromFeet, "m_HeightFromFeet");
        t.Align();
    }
};

const Clip& GetClip(const ClipMuscleConstant& constant); // returns an empty clip when m_Clip is null
inline uint32_t ClipCurveCount(const ClipMuscleConstant& constant) { return GetClip(constant).CurveCount(); }
bool HasMotionCurves(const ClipMuscleConstant& constant);

/// What is wrong with a stored clip, or null when it can be evaluated. The default constant can. The owner also checks
/// that its bindings cover no more than ClipCurveCount curves.
const char* FindFault(const ClipMuscleConstant& constant);

} // namespace kinetra

template <> inline constexpr bool kIsPlainData<kinetra::ClipMuscleConstant> = true;
