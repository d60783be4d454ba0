#include "ScriptApi/Physics/RegisterPhysicsTypes.h"
#include "ScriptApi/Physics/BoxCollider.h"
#include "ScriptApi/Physics/CapsuleCollider.h"
#include "ScriptApi/Physics/MeshCollider.h"
#include "ScriptApi/Physics/RaycastHit.h"
#include "ScriptApi/Physics/Rigidbody.h"
#include "ScriptApi/Physics/SphereCollider.h"
#include "ScriptApi/Physics/TerrainCollider.h"

void UlmarEngine::RegisterPhysicsTypes() {
    RegisterTypes<Collider, BoxCollider, SphereCollider, CapsuleCollider, MeshCollider, TerrainCollider>();
    RegisterTypes<Rigidbody, RaycastHit>();
}
