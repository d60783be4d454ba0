#include "ScriptApi/Physics/RaycastHit.h"
#include "ScriptApi/Physics/Rigidbody.h"

namespace UlmarEngine {

Ref<Rigidbody> RaycastHit::rigidbody() const { return m_Collider ? m_Collider->attachedRigidbody() : nullptr; }

} // namespace UlmarEngine
