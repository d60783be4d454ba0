#pragma once
#include "ScriptApi/Physics/Collider.h"

namespace UlmarEngine {

/// A cylinder with round ends.
class CapsuleCollider : public Collider {
public:
    static void Describe(Description<CapsuleCollider>& type);
    Vector3 center() const; ///< in local space
    void SetCenter(const Vector3& center);
    float radius() const;
    void SetRadius(float radius); ///< leaves the cylinder's length alone: set the height after it
    float height() const;         ///< includes the round ends
    void SetHeight(float height);
    int32_t direction() const; ///< the axis of the cylinder: 0 for x, 1 for y, 2 for z
    void SetDirection(int32_t axis);
};

} // namespace UlmarEngine
