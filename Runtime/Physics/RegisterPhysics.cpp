#include "Runtime/Physics/RegisterPhysics.h"
#include "Runtime/Modules/RootMotionData.h"
#include "Runtime/Objects/Messages/BuiltinMessages.h"
#include "Runtime/Physics/CharacterController.h"
#include "Runtime/Physics/Colliders/BoxCollider.h"
#include "Runtime/Physics/Colliders/CapsuleCollider.h"
#include "Runtime/Physics/Colliders/MeshCollider.h"
#include "Runtime/Physics/Colliders/RaycastCollider.h"
#include "Runtime/Physics/Colliders/SphereCollider.h"
#include "Runtime/Physics/Colliders/WheelCollider.h"
#include "Runtime/Physics/ConstantForce.h"
#include "Runtime/Physics/Joints/CharacterJoint.h"
#include "Runtime/Physics/Joints/ConfigurableJoint.h"
#include "Runtime/Physics/Joints/FixedJoint.h"
#include "Runtime/Physics/Joints/HingeJoint.h"
#include "Runtime/Physics/Joints/SpringJoint.h"
#include "Runtime/Physics/PhysicMaterial.h"
#include "Runtime/Physics/PhysicsManager.h"
#include "Runtime/Physics/Rigidbody.h"
#include "Runtime/Transfer/FormerFieldNames.h"

static void RegisterColliders() {
    ClassRegistry::AddAbstractClass<Collider>();
    ClassRegistry::AddClass<BoxCollider>();
    ClassRegistry::AddClass<SphereCollider>();
    ClassRegistry::AddClass<CapsuleCollider>();
    ClassRegistry::AddClass<MeshCollider>();
    ClassRegistry::AddClass<RaycastCollider>();
    ClassRegistry::AddClass<WheelCollider>();
    ClassRegistry::AddClass<CharacterController>();
    AddClassMessageHandler<Collider, &Collider::LayersChanged>(kOnLayersChanged);
    AddClassMessageHandler<Collider, &Collider::ForceRecreate>(kForceRecreateCollider);
    AddClassMessageHandler<Collider, &Collider::TransformChanged>(kOnTransformChanged);
    AddClassMessageHandler<MeshCollider, &MeshCollider::MeshWillBeDeleted>(kOnDidModifyMeshDelete);
    AddClassMessageHandler<CharacterController, &CharacterController::ApplyRootMotion>(kOnAnimatorMoveBuiltin);
}

static void RegisterJoints() {
    ClassRegistry::AddAbstractClass<Ulmar::Joint>();
    ClassRegistry::AddClass<Ulmar::FixedJoint>();
    ClassRegistry::AddClass<Ulmar::HingeJoint>();
    ClassRegistry::AddClass<Ulmar::SpringJoint>();
    ClassRegistry::AddClass<Ulmar::CharacterJoint>();
    ClassRegistry::AddClass<Ulmar::ConfigurableJoint>();
}

void RegisterPhysics() {
    AddClassRegistrationCallbacks(PhysicsManager::kClassID, ClassRegistry::AddClass<PhysicsManager>,
                                  PhysicsManager::InitializeClass, nullptr, PhysicsManager::CleanupClass);
    RegisterFormerFieldName("PhysicsManager", "m_BounceTreshold", "m_BounceThreshold");
    ClassRegistry::AddClass<PhysicMaterial>();
    RegisterFormerFieldName("PhysicMaterial", "bouncyness", "bounciness");

    ClassRegistry::AddClass<Rigidbody>();
    AddClassMessageHandler<Rigidbody, &Rigidbody::TransformChanged>(kOnTransformChanged);
    AddClassMessageHandler<Rigidbody, &Rigidbody::ApplyRootMotion>(kOnAnimatorMoveBuiltin);
    ClassRegistry::AddClass<ConstantForce>();
    RegisterColliders();
    RegisterJoints();
}
