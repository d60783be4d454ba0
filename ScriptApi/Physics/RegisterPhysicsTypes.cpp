#include "ScriptApi/Physics/RegisterPhysicsTypes.h"
#include "ScriptApi/Physics/BoxCollider2D.h"
#include "ScriptApi/Physics/RaycastHit2D.h"
#include "ScriptApi/Physics/Rigidbody2D.h"
#include "ScriptApi/Physics/TerrainCollider.h"

void UlmarEngine::RegisterPhysicsTypes() {
    RegisterTypes<TerrainCollider>();
    RegisterTypes<Rigidbody2D, Collider2D, BoxCollider2D, RaycastHit2D>();
}
