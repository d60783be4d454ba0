#pragma once
#include "ScriptApi/Physics/Collider.h"

namespace UlmarEngine {

class SphereCollider : public Collider {
public:
    static void Describe(Description<SphereCollider>& type);
    Vector3 center() const; ///< in local space
    void SetCenter(const Vector3& center);
    float radius() const;
    void SetRadius(float radius);
};

} // namespace UlmarEngine
