#pragma once
#include "Runtime/Math/Vector3.h"
#include "Runtime/Solver2D/Base/Geometry.h"

// The small systems of block solvers, by Cramer's rule. Matrices are stored by columns. A singular one has an inverse
// and solutions of 0, so a degenerate constraint applies no impulse.

namespace Solver2D {

using Vec3 = Vector3f;

struct Mat22 {
    Vec2 ex, ey;

    Vec2 operator*(Vec2 v) const { return ex * v.x + ey * v.y; }
    Mat22 GetInverse() const {
        const float scale = InverseOrZero(Cross(ex, ey));
        return {scale * Vec2{ey.y, -ex.y}, scale * Vec2{-ey.x, ex.x}};
    }
    Vec2 Solve(Vec2 b) const { return InverseOrZero(Cross(ex, ey)) * Vec2{Cross(b, ey), Cross(ex, b)}; }
};

struct Mat33 {
    Vec3 ex, ey, ez;

    Vec3 operator*(const Vec3& v) const { return ex * v.x + ey * v.y + ez * v.z; }
    Vec3 Solve33(const Vec3& b) const {
        const Vec3 yz = ::Cross(ey, ez);
        return InverseOrZero(Dot(ex, yz)) * Vec3{Dot(b, yz), Dot(ex, ::Cross(b, ez)), Dot(ex, ::Cross(ey, b))};
    }
    /// The inverse of a symmetric matrix, whose cofactors are the cross products of its columns.
    Mat33 GetSymInverse33() const {
        const Vec3 yz = ::Cross(ey, ez);
        const float scale = InverseOrZero(Dot(ex, yz));
        return {scale * yz, scale * ::Cross(ez, ex), scale * ::Cross(ex, ey)};
    }

    // These use only the upper left 2 x 2 block.
    Mat22 GetBlock22() const { return {{ex.x, ex.y}, {ey.x, ey.y}}; }
    Vec2 Solve22(Vec2 b) const { return GetBlock22().Solve(b); }
    Mat33 GetInverse22() const {
        const Mat22 inverse = GetBlock22().GetInverse();
        return {{inverse.ex.x, inverse.ex.y, 0}, {inverse.ey.x, inverse.ey.y, 0}, {}};
    }
};

} // namespace Solver2D
