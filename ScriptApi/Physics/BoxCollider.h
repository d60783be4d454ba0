#pragma once
#include "ScriptApi/Physics/Collider.h"

namespace UlmarEngine {

class BoxCollider : public Collider {
public:
    static void Describe(Description<BoxCollider>& type);
    Vector3 center() const; ///< in the space of its transform, as is the size
    void SetCenter(const Vector3& center);
    Vector3 size() const;
    void SetSize(const Vector3& size);
};

} // namespace UlmarEngine
