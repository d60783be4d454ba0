#pragma once
#include "Runtime/Math/AnimationCurve.h"
#include "Runtime/Meshes/Compression/PackedBitVector.h"
#include <string>

/// A rotation curve as compressed animation clips store it. Times are cut to hundredths of a second, and a curve that
/// begins before 0 is moved to begin there.
struct CompressedAnimationCurve {
    static constexpr const char* kTypeName = "CompressedAnimationCurve";
    std::string path;
    PackedIntVector times; // ticks from one key to the next
    PackedQuatVector values;
    PackedFloatVector slopes; // the in-slopes of all keys; then the out-slopes, unless they are the same
    CurveWrap preInfinity = CurveWrap::Clamp, postInfinity = CurveWrap::Clamp;

    void CompressQuatCurve(std::string_view curvePath, const QuaternionCurve& curve);
    bool IsConsistent() const; // whether the stored counts agree with each other and with the data
    /// Yields as many keys as have both a time and a value.
    void DecompressQuatCurve(std::string& curvePath, QuaternionCurve& curve) const;

    template <class Kind> void Transfer(Kind& transfer) {
        transfer.Transfer(path, "m_Path");
        transfer.Transfer(times, "m_Times");
        transfer.Transfer(values, "m_Values");
        transfer.Transfer(slopes, "m_Slopes");
        transfer.Transfer(preInfinity, "m_PreInfinity");
        transfer.Transfer(postInfinity, "m_PostInfinity");
    }
};
