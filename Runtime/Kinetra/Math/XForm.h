#pragma once
#include "Runtime/Kinetra/Math/Quaternions.h"

namespace kinetra {

/// Scale, then rotation, then translation. The default is the identity. +Y is up, and a heading is a rotation about Y.
struct xform {
    static constexpr const char* kTypeName = "xform";
    float4 t = float4Zero();
    float4 q = quatIdentity();
    float4 s = float4All(1);

    bool operator==(const xform&) const = default;

    template <class Kind> void Transfer(Kind& kind) {
        kind.Transfer(t, "t");
        kind.Transfer(q, "q");
        kind.Transfer(s, "s");
    }
};

/// Takes a point from x's own space into its parent's, and back.
inline float4 xformMulVec(const xform& x, const float4& point) { return x.t + quatMulVec(x.q, x.s * point); }
inline float4 xformInvMulVec(const xform& x, const float4& point) {
    return quatMulVec(quatConj(x.q), point - x.t) * reciprocal(x.s);
}

/// Concatenates a with its child b.
inline xform xformMul(const xform& a, const xform& b) {
    return {xformMulVec(a, b.t), quatNormalize(quatMul(a.q, b.q)), a.s * b.s};
}

/// b relative to a: what xformMul(a, ...) turns into b.
inline xform xformInvMul(const xform& a, const xform& b) {
    return {xformInvMulVec(a, b.t), quatNormalize(quatMul(quatConj(a.q), b.q)), b.s * reciprocal(a.s)};
}

inline xform xformInverse(const xform& x) { return xformInvMul(x, xform()); }

/// Scales x's translation and rotation: the identity at 0. The result has unit scale.
inline xform xformWeight(const xform& x, float w) { return {x.t * w, quatWeight(x.q, w)}; }

inline xform xformBlend(const xform& a, const xform& b, float w) {
    return {float4Lerp(a.t, b.t, w), quatLerp(a.q, b.q, w), float4Lerp(a.s, b.s, w)};
}

/// Mirrored across the plane x = 0.
inline xform xformMirror(const xform& x) { return {x.t * float4{-1, 1, 1, 1}, x.q * float4{1, -1, -1, 1}, x.s}; }

} // namespace kinetra
