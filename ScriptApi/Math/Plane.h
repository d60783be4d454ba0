#pragma once
#include "ScriptApi/Math/Ray.h"

namespace UlmarEngine {

/// The points p with Dot(normal, p) + distance = 0.
class Plane {
public:
    static void Describe(Description<Plane>& type);
    Plane() = default;
    Plane(const Vector3& inNormal, float d) : m_Normal(inNormal.normalized()), m_Distance(d) {}
    /// Through a point. The normal must have length 1: a longer one moves the plane away from the point.
    Plane(const Vector3& inNormal, const Vector3& inPoint) : Plane(inNormal, -Vector3::Dot(inNormal, inPoint)) {}
    Plane(const Vector3& a, const Vector3& b, const Vector3& c) : Plane(Vector3::Cross(b - a, c - a), 0) {
        m_Distance = -Vector3::Dot(m_Normal, a);
    }

    const Vector3& normal() const { return m_Normal; } ///< unit length, or (0, 0, 0)
    float distance() const { return m_Distance; }

    /// Sets enter to the distance along the ray at which it meets the plane, or to 0 for a parallel ray. Returns true
    /// if the distance is above 0.
    bool Raycast(const Ray& ray, float& enter) const;

private:
    friend struct PrivateLayouts; // compares the memory layout with the engine's
    Vector3 m_Normal;
    float m_Distance = 0;
};

} // namespace UlmarEngine
