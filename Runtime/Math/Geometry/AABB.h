#pragma once
#include "Runtime/Math/Vector3.h"
#include <array>
#include <limits>

/// An axis-aligned box: its centre and half its size. Transforms and tests are in Bounds.h and Intersection.h.
struct AABB {
    static constexpr const char* kTypeName = "AABB";
    Vector3f center, extent;
    static const AABB zero;

    constexpr Vector3f GetMin() const { return center - extent; }
    constexpr Vector3f GetMax() const { return center + extent; }
    bool IsInside(const Vector3f& point) const; // includes the surface
    void Encapsulate(const Vector3f& point);
    std::array<Vector3f, 8> GetVertices() const; // x changes fastest, then y, then z
    bool operator==(const AABB&) const = default;

    template <class Kind> void Transfer(Kind& t) {
        t.Transfer(center, "m_Center");
        t.Transfer(extent, "m_Extent");
    }
};
inline constexpr AABB AABB::zero{};

/// An axis-aligned box: its lowest and highest corner. It begins empty and grows by what it encapsulates.
struct MinMaxAABB {
    static constexpr float kInfinity = std::numeric_limits<float>::infinity();
    Vector3f min{kInfinity, kInfinity, kInfinity}, max{-kInfinity, -kInfinity, -kInfinity};

    MinMaxAABB() = default;
    constexpr MinMaxAABB(const Vector3f& lowest, const Vector3f& highest) : min(lowest), max(highest) {}
    explicit constexpr MinMaxAABB(const AABB& box) : min(box.GetMin()), max(box.GetMax()) {}
    explicit constexpr operator AABB() const { return {(max + min) * 0.5f, (max - min) * 0.5f}; }

    bool IsEmpty() const { return min == MinMaxAABB().min || max == MinMaxAABB().max; }
    void Encapsulate(const Vector3f& point) { min = Min(min, point), max = Max(max, point); }
    static MinMaxAABB Combine(const MinMaxAABB& a, const MinMaxAABB& b); // an empty box adds nothing
    std::array<Vector3f, 8> GetVertices() const;                         // in the order of frustum corners
    bool operator==(const MinMaxAABB&) const = default;
};
