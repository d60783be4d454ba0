#include "Runtime/Kinetra/Values/PredefinedIDs.h"
#include "Runtime/Core/Hash/CRC32.h"
#include <array>
#include <cassert>

namespace kinetra {

// clang-format off
static constexpr std::string_view kPredefinedNames[] = {
    "T", "Q", "S", "A", "B", "C", "D", "E", "X", "Y", "Z", "W", "Result", "Min", "Max", "Value", "MinMin", "MinMax",
    "MaxMin", "MaxMax", "In", "Out", "RangeA", "RangeB", "RangeC", "RangeD", "RangeE", "WeightA", "WeightB", "WeightC",
    "WeightD", "WeightE", "OutA", "OutB", "OutC", "OutD", "OutE", "Num", "Den", "Rem", "DampTime", "DeltaTime",
    "PreviousValue", "GravityWeight", "SrcRefX", "DstRefX", "SrcPivotX", "DstPivotX", "RefWeight", "PivotWeight", "XI",
    "XO", "Condition", "StateTime", "StateSpeed", "StateExitTime", "DoTransition", "NextStateStartTime",
    "TransitionDuration", "TransitionOffset", "TransitionStartTime", "StateMachineWeight", "TransitionTime",
    "BlendWeight", "StateWeight", "StabilizeFeet", "RootX", "LeftFoot.WeightT", "LeftFoot.WeightR", "RightFoot.WeightT",
    "RightFoot.WeightR", "ComputeSource", "LookAt", "LeftFootX", "RightFootX", "LeftFootSpeedT", "LeftFootSpeedQ",
    "RightFootSpeedT", "RightFootSpeedQ", "LeftFootStableT", "LeftFootStableQ", "RightFootStableT", "RightFootStableQ",
    "RootSpeedT", "RootSpeedQ", "RootStableT", "RootStableQ", "LeftFootProjX", "RightFootProjX", "PlantFeet",
    "LeftFootSafeX", "RightFootSafeX", "PositionX", "PositionY", "PositionZ", "QuaternionX", "QuaternionY",
    "QuaternionZ", "QuaternionW", "ScaleX", "ScaleY", "ScaleZ", "DynamicCurve"
};
// clang-format on
static_assert(std::size(kPredefinedNames) == kPredefinedIDCount);
static_assert(kPredefinedNames[kGravityWeightID] == "GravityWeight");

uint32_t GetPredefinedID(int index) {
    static const auto ids = [] {
        std::array<uint32_t, kPredefinedIDCount> hashes;
        for (int i = 0; i < kPredefinedIDCount; ++i) hashes[i] = CRC32Name(kPredefinedNames[i]);
        return hashes;
    }();
    assert(index >= 0 && index < kPredefinedIDCount);
    return ids[index];
}

} // namespace kinetra
