#include "Runtime/Physics2D/RegisterPhysics2D.h"
#include "Runtime/Modules/RootMotionData.h"
#include "Runtime/Objects/ComponentRules.h"
#include "Runtime/Objects/Messages/BuiltinMessages.h"
#include "Runtime/Physics2D/Colliders/BoxCollider2D.h"
#include "Runtime/Physics2D/Colliders/CircleCollider2D.h"
#include "Runtime/Physics2D/Colliders/EdgeCollider2D.h"
#include "Runtime/Physics2D/Colliders/PolygonCollider2D.h"
#include "Runtime/Physics2D/Joints/DistanceJoint2D.h"
#include "Runtime/Physics2D/Joints/HingeJoint2D.h"
#include "Runtime/Physics2D/Joints/SliderJoint2D.h"
#include "Runtime/Physics2D/Joints/SpringJoint2D.h"
#include "Runtime/Physics2D/Joints/WheelJoint2D.h"
#include "Runtime/Physics2D/Physics2DGlobals.h"
#include "Runtime/Physics2D/Physics2DSettings.h"
#include "Runtime/Physics2D/Rigidbody2D.h"
#include "Runtime/Transfer/FormerFieldNames.h"

static void RegisterColliders() {
    ClassRegistry::AddAbstractClass<Collider2D>();
    ClassRegistry::AddAbstractClass<PolygonColliderBase2D>();
    ClassRegistry::AddClass<BoxCollider2D>();
    ClassRegistry::AddClass<CircleCollider2D>();
    ClassRegistry::AddClass<EdgeCollider2D>();
    ClassRegistry::AddClass<PolygonCollider2D>();
    ClassRegistry::AddClass<PhysicsMaterial2D>();
    AddClassMessageHandler<Collider2D, &Collider2D::TransformChanged>(kOnTransformChanged);
    AddClassMessageHandler<Collider2D, &Collider2D::LayersChanged>(kOnLayersChanged);
}

static void RegisterJoints() {
    ClassRegistry::AddAbstractClass<Joint2D>();
    ClassRegistry::AddAbstractClass<AnchoredJoint2D>();
    ClassRegistry::AddClass<DistanceJoint2D>();
    ClassRegistry::AddClass<HingeJoint2D>();
    ClassRegistry::AddClass<SliderJoint2D>();
    ClassRegistry::AddClass<SpringJoint2D>();
    ClassRegistry::AddClass<WheelJoint2D>();
    ComponentRules::Require(Joint2D::kClassID, Rigidbody2D::kClassID);
}

static void StartPhysics2D() {
    Physics2DGlobals::Initialize();
    SetManagerInSlot(ManagerSlot::Physics2DSettings,
                     CreateObject<Physics2DSettings>()); // defaults, which a game's file may replace
}

void RegisterPhysics2D() {
    AddClassRegistrationCallbacks(Physics2DSettings::kClassID, ClassRegistry::AddClass<Physics2DSettings>,
                                  StartPhysics2D, nullptr, Physics2DGlobals::Shutdown);
    RegisterFormerFieldName("Physics2DSettings", "m_DeleteStopsCallbacks", "m_ChangeStopsCallbacks");

    ClassRegistry::AddClass<Rigidbody2D>();
    ComponentRules::AllowOnlyOne(Rigidbody2D::kClassID);
    AddClassMessageHandler<Rigidbody2D, &Rigidbody2D::TransformChanged>(kOnTransformChanged);
    AddClassMessageHandler<Rigidbody2D, &Rigidbody2D::ApplyRootMotion>(kOnAnimatorMoveBuiltin);

    RegisterColliders();
    RegisterJoints();
}
