#pragma once
#include "ScriptApi/Physics/Collider.h"

namespace UlmarEngine {

class BoxCollider : public Collider {
public:
    static void Describe(Description<BoxCollider>& type);
    Vector3 center() const; ///< centre and size are in local space
    void SetCenter(const Vector3& center);
    Vector3 size() const;
    void SetSize(const Vector3& size);
};

} // namespace UlmarEngine
