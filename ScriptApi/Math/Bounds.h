#pragma once
#include "ScriptApi/Math/Ray.h"

namespace UlmarEngine {

/// An axis-aligned bounding box, stored as its centre and half its size.
struct Bounds {
    Vector3 center, extents;
    static void Describe(Description<Bounds>& type);
    Bounds() = default;
    Bounds(const Vector3& center, const Vector3& size) : center(center), extents(size * 0.5f) {}

    Vector3 size() const { return extents * 2; }
    void SetSize(const Vector3& size) { extents = size * 0.5f; }
    Vector3 min() const { return center - extents; }
    Vector3 max() const { return center + extents; }
    void SetMin(const Vector3& min) { SetMinMax(min, max()); }
    void SetMax(const Vector3& max) { SetMinMax(min(), max); }
    void SetMinMax(const Vector3& min, const Vector3& max) {
        const Vector3 half = (max - min) * 0.5f;
        center = min + half;
        extents = half;
    }

    void Encapsulate(const Vector3& point) { SetMinMax(Vector3::Min(min(), point), Vector3::Max(max(), point)); }
    void Encapsulate(const Bounds& bounds);
    void Expand(const Vector3& amount) { extents += amount * 0.5f; } ///< adds to the size, half of it on each side
    void Expand(float amount) { Expand({amount, amount, amount}); }

    // Touching the surface counts as being inside.
    bool Intersects(const Bounds& bounds) const;
    bool Contains(const Vector3& point) const;
    float SqrDistance(const Vector3& point) const; ///< 0 for a point inside
    bool IntersectRay(const Ray& ray) const;
    /// The distance is negative from inside, and unchanged if the ray misses.
    bool IntersectRay(const Ray& ray, float& distance) const;

    friend bool operator==(const Bounds& lhs, const Bounds& rhs) {
        return lhs.center == rhs.center && lhs.extents == rhs.extents;
    }
    bool Equals(const Bounds& other) const { return center.Equals(other.center) && extents.Equals(other.extents); }
    int32_t GetHashCode() const { return JoinHashCodes(center.GetHashCode(), extents.GetHashCode()); }
    String ToString(std::string_view format = {}) const; ///< formats each number, for example with "F2"
};

} // namespace UlmarEngine
