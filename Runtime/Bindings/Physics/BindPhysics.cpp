#include "Runtime/Bindings/Physics/BindPhysics.h"
#include "Runtime/Physics/Colliders/Collider.h"
#include "Runtime/Physics/ContactRecord.h"
#include "Runtime/Physics/Rigidbody.h"
#include "Runtime/Scripting/MathConversion.h"
#include "Runtime/Scripting/MessageArguments.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "ScriptApi/Physics/BoxCollider.h"
#include "ScriptApi/Physics/CapsuleCollider.h"
#include "ScriptApi/Physics/Collision.h"
#include "ScriptApi/Physics/ControllerColliderHit.h"
#include "ScriptApi/Physics/MeshCollider.h"
#include "ScriptApi/Physics/RaycastHit.h"
#include "ScriptApi/Physics/SphereCollider.h"

namespace Api = UlmarEngine;

/// Describes the contact from the view of the object that receives the message.
static Script::Value ConvertCollisionToScript(const void* data) {
    const auto& record = *static_cast<const ContactRecord*>(data);
    const int own = record.receiverSide;
    const int other = 1 - own;
    const float towardsReceiver = own == 0 ? 1 : -1;

    const auto collision = Script::New<Api::Collision>();
    collision->m_RelativeVelocity = ToScript(record.relativeVelocity * -towardsReceiver);
    collision->m_Rigidbody = Wrap<Api::Rigidbody>(record.bodies[other]);
    collision->m_Collider = Wrap<Api::Collider>(record.colliders[other]);
    for (const ContactPointRecord& contact : record.contacts)
        collision->m_Contacts.Add({ToScript(contact.point), ToScript(contact.normal * towardsReceiver),
                                   Wrap<Api::Collider>(contact.colliders[own]),
                                   Wrap<Api::Collider>(contact.colliders[other])});
    return collision;
}

void BindPhysics() {
    Script::RegisterTypes<Api::Collider, Api::BoxCollider, Api::SphereCollider, Api::CapsuleCollider>();
    Script::RegisterTypes<Api::MeshCollider, Api::Rigidbody>();
    Script::RegisterTypes<Api::RaycastHit, Api::Collision, Api::ContactPoint, Api::ControllerColliderHit>();
    BindNatives(BindColliderNatives);
    BindNatives(BindRigidbodyNatives);
    BindNatives(BindRaycastNatives);
    SetMessageRecordConverter(kContactMessage, ConvertCollisionToScript);
}
