#include "ScriptApi/Physics/RaycastHit2D.h"
#include "ScriptApi/Object/Transform.h"
#include "ScriptApi/Physics/Rigidbody2D.h"

namespace UlmarEngine {

Ref<Rigidbody2D> RaycastHit2D::rigidbody() const { return m_Collider ? m_Collider->attachedRigidbody() : nullptr; }
Ref<Transform> RaycastHit2D::transform() const {
    if (auto body = rigidbody()) return body->transform();
    return m_Collider ? m_Collider->transform() : nullptr;
}

} // namespace UlmarEngine
