/*
 * Pairs an origin with a direction that the constructor normalises, so that a factor along the ray
 * is also a distance.
 */
#pragma once
#include "ScriptApi/Math/Vector3.h"

namespace UlmarEngine {

class Ray {
public:
    static void Describe(Description<Ray>& type);
    Ray() = default;
    Ray(const Vector3& origin, const Vector3& direction) : m_Origin(origin), m_Direction(direction.normalized()) {}

    const Vector3& origin() const { return m_Origin; }
    const Vector3& direction() const { return m_Direction; } ///< unit length, or (0, 0, 0)
    // For a direction given as (0, 0, 4), GetPoint(2) adds (0, 0, 2) to the origin.
    Vector3 GetPoint(float distance) const { return m_Origin + m_Direction * distance; }
    String ToString() const;

private:
    friend struct PrivateLayouts; // compares the memory layout with the engine's
    Vector3 m_Origin, m_Direction;
};

} // namespace UlmarEngine
