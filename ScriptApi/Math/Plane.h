#pragma once
#include "ScriptApi/Math/Ray.h"
#include <algorithm>

namespace UlmarEngine {

/// The points p with Dot(normal, p) + distance = 0.
class Plane {
public:
    Plane(const Vector3& normal, const Vector3& point)
        : m_Normal(normal.normalized()),
          m_Distance(-Vector3::Dot(m_Normal, point)) {}

    const Vector3& normal() const { return m_Normal; }
    float distance() const { return m_Distance; }

    /// How far along the ray it lies: 0 for a parallel ray, below 0 behind the origin; false for both.
    bool Raycast(const Ray& ray, float& enter) const {
        float towards = Vector3::Dot(ray.direction(), m_Normal);
        bool isParallel = std::abs(towards) < std::max(std::abs(towards) * 1e-6f, 9.40395481e-38f);
        enter = isParallel ? 0 : (-Vector3::Dot(m_Normal, ray.origin()) - m_Distance) / towards;
        return enter > 0;
    }

private:
    Vector3 m_Normal;
    float m_Distance;
};

} // namespace UlmarEngine
