#include "Runtime/Bindings/Physics2D/BindPhysics2D.h"
#include "Runtime/Physics2D/Colliders/BoxCollider2D.h"
#include "Runtime/Physics2D/Rigidbody2D.h"
#include "Runtime/Scripting/MathConversion.h"
#include "Runtime/Scripting/MessageArguments.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "ScriptApi/Physics/BoxCollider2D.h"
#include "ScriptApi/Physics/Collision2D.h"
#include "ScriptApi/Physics/RaycastHit2D.h"

namespace Api = UlmarEngine;

/// Describes the contact from the view of the object that receives the message.
static Script::Value ConvertCollision2DToScript(const void* record) {
    const auto& pair = *static_cast<const ContactPair2D*>(record);
    const ContactPair2D::Side& own = pair.isViewOfA ? pair.a : pair.b;
    const ContactPair2D::Side& other = pair.isViewOfA ? pair.b : pair.a;
    const float sign = pair.isViewOfA ? -1 : 1;

    const auto collision = Script::New<Api::Collision2D>();
    collision->m_Rigidbody = Wrap<Api::Rigidbody2D>(other.rigidbody);
    collision->m_Collider = Wrap<Api::Collider2D>(other.collider);
    for (const Vector2f& point : std::span(pair.manifold.points, pair.pointCount))
        collision->m_Contacts.Add({ToScript(point), ToScript(sign * pair.manifold.normal), collision->m_Collider,
                                   Wrap<Api::Collider2D>(own.collider)});
    collision->m_RelativeVelocity = ToScript(sign * pair.relativeVelocity);
    return collision;
}

static void BindComponentNatives(Script::NativeBinder& binder) {
    binder.Bind(
        "UlmarEngine.Rigidbody2D::set_isKinematic",
        +[](Api::Rigidbody2D* self, bool isKinematic) { Unwrap<Rigidbody2D>(self).SetIsKinematic(isKinematic); });
    binder.Bind(
        "UlmarEngine.Collider2D::set_isTrigger",
        +[](Api::Collider2D* self, bool isTrigger) { Unwrap<Collider2D>(self).SetIsTrigger(isTrigger); });
    binder.Bind(
        "UlmarEngine.Collider2D::get_attachedRigidbody", +[](const Api::Collider2D* self) {
            return Wrap<Api::Rigidbody2D>(Unwrap<Collider2D>(self).GetAttachedRigidbody());
        });
    binder.Bind(
        "UlmarEngine.BoxCollider2D::INTERNAL_set_center", +[](Api::BoxCollider2D* self, const Api::Vector2& center) {
            Unwrap<BoxCollider2D>(self).SetCenter(ToEngine(center));
        });
    binder.Bind(
        "UlmarEngine.BoxCollider2D::INTERNAL_set_size", +[](Api::BoxCollider2D* self, const Api::Vector2& size) {
            Unwrap<BoxCollider2D>(self).SetSize(ToEngine(size));
        });
}

void BindPhysics2D() {
    Script::RegisterTypes<Api::Rigidbody2D, Api::Collider2D, Api::BoxCollider2D>();
    Script::RegisterTypes<Api::RaycastHit2D, Api::Collision2D, Api::ContactPoint2D>();
    BindNatives(BindComponentNatives);
    BindNatives(BindPhysics2DQueryNatives);
    SetMessageRecordConverter(kContact2DMessage, ConvertCollision2DToScript);
}
