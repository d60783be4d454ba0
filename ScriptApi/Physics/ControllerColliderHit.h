#pragma once
#include "ScriptApi/Physics/Collider.h"

namespace UlmarEngine {

/// What OnControllerColliderHit is told: a character controller has run into a collider.
class ControllerColliderHit : public ScriptObject {
public:
    static void Describe(Description<ControllerColliderHit>& type) {
        type.Class<ScriptObject>("UlmarEngine.ControllerColliderHit");
    }
    const Ref<Collider>& controller() const { return m_Controller; }
    const Ref<Collider>& collider() const { return m_Collider; }
    const Vector3& point() const { return m_Point; }
    const Vector3& normal() const { return m_Normal; } ///< points towards the controller
    const Vector3& moveDirection() const { return m_MoveDirection; }
    float moveLength() const { return m_MoveLength; }

    Ref<Collider> m_Controller, m_Collider;
    Vector3 m_Point, m_Normal, m_MoveDirection;
    float m_MoveLength = 0;
    int m_Push = 0; ///< always 0: a controller pushes nothing
};

} // namespace UlmarEngine
