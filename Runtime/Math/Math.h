#pragma once
#include <cmath>
#include <immintrin.h>

// Math types describe their stored form like any structure, without knowing the transfer framework.
struct Vector2f {
    static constexpr const char* kTypeName = "Vector2f";
    float x = 0, y = 0;
    template <class Kind> void Transfer(Kind& t) {
        t.AddMetaFlags(0x200000);
        t.Transfer(x, "x");
        t.Transfer(y, "y");
    }
    bool operator==(const Vector2f&) const = default;
};
struct Vector3f {
    static constexpr const char* kTypeName = "Vector3f";
    float x = 0, y = 0, z = 0;
    template <class Kind> void Transfer(Kind& t) {
        t.AddMetaFlags(0x200000);
        t.Transfer(x, "x");
        t.Transfer(y, "y");
        t.Transfer(z, "z");
    }
    bool operator==(const Vector3f&) const = default;
    Vector3f operator+(const Vector3f& b) const { return {x + b.x, y + b.y, z + b.z}; }
};
struct Quaternionf {
    static constexpr const char* kTypeName = "Quaternionf";
    float x = 0, y = 0, z = 0, w = 1;
    template <class Kind> void Transfer(Kind& t) {
        t.AddMetaFlags(0x200000);
        t.Transfer(x, "x");
        t.Transfer(y, "y");
        t.Transfer(z, "z");
        t.Transfer(w, "w");
    }
    bool operator==(const Quaternionf&) const = default;
};
struct alignas(16) Matrix4x4f { // column-major
    float m[16];
    Vector3f GetPosition() const { return {m[12], m[13], m[14]}; }
    Vector3f TransformPoint(const Vector3f& v) const {
        return {m[0] * v.x + m[4] * v.y + m[8] * v.z + m[12], m[1] * v.x + m[5] * v.y + m[9] * v.z + m[13],
                m[2] * v.x + m[6] * v.y + m[10] * v.z + m[14]};
    }
};

inline void MakeTRS(const Vector3f& p, const Quaternionf& q, const Vector3f& s, Matrix4x4f& out) {
    float x = q.x * 2, y = q.y * 2, z = q.z * 2;
    float xx = q.x * x, yy = q.y * y, zz = q.z * z, xy = q.x * y, xz = q.x * z, yz = q.y * z;
    float wx = q.w * x, wy = q.w * y, wz = q.w * z;
    // Whole columns: a vector load right after four scalar stores would wait for them.
    _mm_store_ps(out.m, _mm_mul_ps(_mm_setr_ps(1 - (yy + zz), xy + wz, xz - wy, 0), _mm_set1_ps(s.x)));
    _mm_store_ps(out.m + 4, _mm_mul_ps(_mm_setr_ps(xy - wz, 1 - (xx + zz), yz + wx, 0), _mm_set1_ps(s.y)));
    _mm_store_ps(out.m + 8, _mm_mul_ps(_mm_setr_ps(xz + wy, yz - wx, 1 - (xx + yy), 0), _mm_set1_ps(s.z)));
    _mm_store_ps(out.m + 12, _mm_setr_ps(p.x, p.y, p.z, 1));
}

inline void Multiply(const Matrix4x4f& a, const Matrix4x4f& b, Matrix4x4f& out) { // out may be a or b
    __m128 a0 = _mm_load_ps(a.m), a1 = _mm_load_ps(a.m + 4), a2 = _mm_load_ps(a.m + 8), a3 = _mm_load_ps(a.m + 12);
    __m128 r[4];
    for (int c = 0; c < 4; ++c)
        r[c] = _mm_add_ps(
            _mm_add_ps(_mm_mul_ps(a0, _mm_set1_ps(b.m[c * 4])), _mm_mul_ps(a1, _mm_set1_ps(b.m[c * 4 + 1]))),
            _mm_add_ps(_mm_mul_ps(a2, _mm_set1_ps(b.m[c * 4 + 2])), _mm_mul_ps(a3, _mm_set1_ps(b.m[c * 4 + 3]))));
    for (int c = 0; c < 4; ++c) _mm_store_ps(out.m + c * 4, r[c]);
}
