#include "Runtime/Math/Rotations.h"
#include "Runtime/Math/Direction.h"

namespace {
constexpr float kPi = 3.1415927f;

float WrapAngle(float angle) {
    if (angle < -0.0001f) return angle + 2 * kPi;
    return angle > 2 * kPi - 0.0001f ? angle - 2 * kPi : angle;
}
} // namespace

Quaternionf MatrixToQuaternion(const Matrix3x3f& m) {
    Quaternionf q;
    float trace = m.Get(0, 0) + m.Get(1, 1) + m.Get(2, 2);
    if (trace > 0) {
        float root = std::sqrt(trace + 1), s = 0.5f / root;
        q = {s * (m.Get(2, 1) - m.Get(1, 2)), s * (m.Get(0, 2) - m.Get(2, 0)), s * (m.Get(1, 0) - m.Get(0, 1)),
             0.5f * root};
    } else { // w may be near 0: start from the largest component instead
        int i = m.Get(1, 1) > m.Get(0, 0) ? 1 : 0;
        if (m.Get(2, 2) > m.Get(i, i)) i = 2;
        int j = (i + 1) % 3, k = (i + 2) % 3;
        float root = std::sqrt(m.Get(i, i) - m.Get(j, j) - m.Get(k, k) + 1), s = 0.5f / root;
        float xyz[3];
        xyz[i] = 0.5f * root;
        xyz[j] = s * (m.Get(j, i) + m.Get(i, j));
        xyz[k] = s * (m.Get(k, i) + m.Get(i, k));
        q = {xyz[0], xyz[1], xyz[2], s * (m.Get(k, j) - m.Get(j, k))};
    }
    return Normalize(q);
}

Quaternionf EulerToQuaternion(const Vector3f& angles) {
    float cx = std::cos(angles.x / 2), sx = std::sin(angles.x / 2);
    float cy = std::cos(angles.y / 2), sy = std::sin(angles.y / 2);
    float cz = std::cos(angles.z / 2), sz = std::sin(angles.z / 2);
    return {sx * cy * cz + cx * sy * sz, cx * sy * cz - sx * cy * sz, cx * cy * sz - sx * sy * cz,
            cx * cy * cz + sx * sy * sz};
}

bool MatrixToEuler(const Matrix3x3f& m, Vector3f& angles) {
    // Near a quarter turn the sine rounds to 1, so the angle is taken from the cosine too.
    float sine = -m.Get(1, 2), cosine = std::hypot(m.Get(0, 2), m.Get(2, 2));
    if (cosine < 0.0003f) { // gimbal lock: these two elements are only rounding errors
        angles = {sine > 0 ? kPi / 2 : kPi * 1.5f,
                  WrapAngle(std::atan2(sine > 0 ? m.Get(0, 1) : -m.Get(0, 1), m.Get(0, 0))), 0};
        return false;
    }
    angles = {WrapAngle(std::atan2(sine, cosine)), WrapAngle(std::atan2(m.Get(0, 2), m.Get(2, 2))),
              WrapAngle(std::atan2(m.Get(1, 0), m.Get(1, 1)))};
    return true;
}

Vector3f QuaternionToEuler(const Quaternionf& rotation) {
    Matrix3x3f matrix;
    Vector3f angles;
    QuaternionToMatrix3x3(rotation, matrix);
    MatrixToEuler(matrix, angles);
    return angles;
}

bool LookRotationToMatrix(const Vector3f& view, const Vector3f& up, Matrix3x3f& out) {
    float viewLength = Magnitude(view);
    Vector3f z = view / viewLength, x = Cross(up, z);
    float sideLength = Magnitude(x);
    if (viewLength < 0.00001f || sideLength < 0.00001f) {
        out.SetIdentity();
        return false;
    }
    x /= sideLength;
    Vector3f y = Cross(z, x);
    if (std::abs(SqrMagnitude(y) - 1) >= 0.000001f) return false; // up is almost parallel to view: too inaccurate
    out.SetColumns(x, y, z);
    return true;
}

bool LookRotationToQuaternion(const Vector3f& view, const Vector3f& up, Quaternionf& out) {
    Matrix3x3f matrix;
    if (!LookRotationToMatrix(view, up, matrix)) return false;
    out = MatrixToQuaternion(matrix);
    return true;
}

void Matrix3x3f::SetFromToRotation(const Vector3f& from, const Vector3f& to) {
    float e = Dot(from, to);
    if (e > 0.999999) return SetIdentity();
    if (e < -0.999999) { // a half turn about any perpendicular axis
        Vector3f left = Cross(from, {1, 0, 0});
        if (SqrMagnitude(left) < 0.000001) left = Cross(from, {0, 1, 0});
        left = Normalize(left);
        Vector3f up = Cross(left, from);
        auto column = [&](float f, float l, float u) { return up * u - from * f - left * l; };
        return SetColumns(column(from.x, left.x, up.x), column(from.y, left.y, up.y), column(from.z, left.z, up.z));
    }
    Vector3f v = Cross(from, to), hv = v * ((1 - e) / Dot(v, v)); // Moller and Hughes: no trigonometry
    SetColumns({e + hv.x * v.x, hv.x * v.y + v.z, hv.x * v.z - v.y},
               {hv.x * v.y - v.z, e + hv.y * v.y, hv.y * v.z + v.x},
               {hv.x * v.z + v.y, hv.y * v.z - v.x, e + hv.z * v.z});
}

Quaternionf Slerp(const Quaternionf& a, Quaternionf b, float t) {
    float cosine = Dot(a, b);
    if (cosine < 0) {
        cosine = -cosine;
        b = -b;
    }
    if (cosine >= 0.95f) return Normalize(a + (b - a) * t); // as accurate for small angles, whose sine is almost 0
    float angle = std::acos(cosine);
    return (a * std::sin((1 - t) * angle) + b * std::sin(t * angle)) / std::sin(angle);
}

float AngularDistance(const Quaternionf& a, const Quaternionf& b) {
    return 2 * std::acos(std::min(std::abs(Dot(a, b)), 1.f));
}

void OrthoNormalize(Vector3f& a, Vector3f& b) {
    a = GetDirectionOr(a, {1, 0, 0});
    b -= a * Dot(a, b);
    const float length = Magnitude(b);
    b = length < kNegligibleLength ? OrthoNormalVector(a) : b / length;
}

Vector3f OrthoNormalVector(const Vector3f& n) {
    if (std::abs(n.z) > 0.70710677f) return Normalize(Vector3f{0, -n.z, n.y});
    return Normalize(Vector3f{-n.y, n.x, 0});
}

Vector3f NormalizeRobust(const Vector3f& v, float& inverseLength) {
    Vector3f n = Vector3f::Build([&](auto field) { return std::abs(v.*field) < 0.00001f ? 0 : v.*field; });
    float largest = std::max({std::abs(n.x), std::abs(n.y), std::abs(n.z)});
    inverseLength = 0;
    if (largest == 0) return {0, 1, 0};
    n /= largest; // squares can't overflow now
    float scale = float(1 / std::sqrt(double(n.x) * n.x + double(n.y) * n.y + double(n.z) * n.z));
    inverseLength = scale / largest;
    return n * scale;
}
