#include "Runtime/Physics/CharacterController.h"
#include "Platform/Physics/Controller.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Modules/RootMotionData.h"
#include "Runtime/Objects/Messages/BuiltinMessages.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Physics/PhysicsManager.h"
#include "Runtime/Physics/PhysicsScenes.h"
#include "Runtime/Physics/Rigidbody.h"
#include "Runtime/Scripting/MathConversion.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "Runtime/Settings/TimeManager.h"
#include "Runtime/Transfer/Transfer.h"
#include "ScriptApi/Physics/ControllerColliderHit.h"

template <class Kind> void CharacterController::Transfer(Kind& transfer) {
    Component::Transfer(transfer); // a collider's material and flags are not stored
    transfer.SetVersion(2);
    transfer.Transfer(m_Height, "m_Height", kBasicField);
    transfer.Transfer(m_Radius, "m_Radius", kBasicField);
    transfer.Transfer(m_SlopeLimit, "m_SlopeLimit", kBasicField);
    transfer.Transfer(m_StepOffset, "m_StepOffset", kBasicField);
    transfer.Transfer(m_SkinWidth, "m_SkinWidth", kBasicField);
    transfer.Transfer(m_MinMoveDistance, "m_MinMoveDistance");
    transfer.Transfer(m_Center, "m_Center");
}
IMPLEMENT_TRANSFER(CharacterController)

// ---- Life

void CharacterController::ResetToDefaults() {
    m_Height = kDefaultHeight;
    m_Radius = kDefaultRadius;
    m_SlopeLimit = kDefaultSlopeLimit;
    m_StepOffset = kDefaultStepOffset;
    m_SkinWidth = kDefaultSkinWidth;
    m_MinMoveDistance = 0;
    m_Center = {};
}

void CharacterController::ResetFromContext() {
    constexpr AABB kWithoutMesh{{}, {0.5f, 1, 0.5f}};
    AABB bounds;
    const Vector3f corner = (GetLocalBounds(bounds) ? bounds : kWithoutMesh).GetMax();
    SetRadius(std::max(corner.x, corner.z));
    SetHeight(2 * corner.y);
}

void CharacterController::AwakeAfterLoad(AwakeMode mode) {
    ScaleChanged(); // applies the loaded fields to an existing controller
    Super::AwakeAfterLoad(mode);
}

/// What moves along with a character, such as its weapon or the colliders of its limbs, doesn't stand in its way.
static bool IsCarried(const PhysicsKit::Shape& own, const PhysicsKit::Shape& shape) {
    const Transform& character = *GetColliderOf(own)->GetGameObject()->GetTransform();
    return GetColliderOf(shape)->GetGameObject()->GetTransform()->IsSelfOrDescendantOf(character);
}

PhysicsKit::ControllerDesc CharacterController::MakeDesc() {
    const PhysicsKit::CapsuleGeometry size = GetScaledCapsuleSize();
    PhysicsKit::ControllerDesc desc;
    desc.position = ToKit(GetWorldCenter() + m_WayAhead);
    desc.radius = size.radius;
    desc.height = size.height;
    desc.skinWidth = m_SkinWidth;
    desc.stepOffset = m_StepOffset;
    desc.slopeLimit = std::max(std::cos(ToKitAngle(m_SlopeLimit)), 0.0f);
    desc.group = GetGameObject()->GetLayer();
    desc.userData = static_cast<Collider*>(this);
    desc.userID = GetInstanceID();
    desc.isCarried = IsCarried;
    desc.isCarriedBy = IsCarriedByBody;
    return desc;
}

void CharacterController::Create(const Rigidbody*) {
    Cleanup();
    if (!GetPhysicsScene()) return;
    m_Controller = GetControllerManager().CreateController(*GetPhysicsScene(), MakeDesc());
    if (!m_Controller) return;
    m_Shape = &m_Controller->GetShape();
    m_Shape->SetMaterial(GetMaterialIndex());
    SetGameObjectMessagesMask(GetGameObject()->GetMessagesMask());
}

void CharacterController::Cleanup() {
    if (m_Controller) GetControllerManager().ReleaseController(*m_Controller);
    m_Controller = nullptr;
    m_Shape = nullptr;
}

void CharacterController::SetIsTrigger(bool isTrigger) {
    if (isTrigger) ReportErrorAbout(GetInstanceID(), "A Character Controller cannot be a trigger.");
    m_IsTrigger = false;
}

// ---- Size and place

void CharacterController::SetRadius(float radius) {
    m_Radius = radius;
    ScaleChanged();
}

void CharacterController::SetHeight(float height) {
    m_Height = height;
    ScaleChanged();
}

PhysicsKit::CapsuleGeometry CharacterController::GetScaledCapsuleSize() const {
    return ScaleCapsule(m_Radius, m_Height);
}

Vector3f CharacterController::GetWorldCenter() const { return GetTransform().TransformPoint(m_Center); }

AABB CharacterController::GetBounds() const {
    if (!m_Shape) return Super::GetBounds();
    const PhysicsKit::CapsuleGeometry size = GetScaledCapsuleSize();
    return {GetWorldCenter(), {size.radius, size.height / 2 + size.radius, size.radius}};
}

void CharacterController::ScaleChanged() {
    if (m_Controller) m_Controller->SetDesc(MakeDesc());
}

void CharacterController::TransformChanged(int changes) {
    if (!m_Controller || m_IsWritingTransform) return;
    if (changes & kParentChanged) m_Shape->Refilter();
    if (changes & kScaleChanged) ScaleChanged();
    if (!(changes & kPositionChanged)) return;
    m_WayAhead = {};
    m_Controller->SetPosition(ToKit(GetWorldCenter()));
    m_VerticalSpeed = 0;
}

// ---- Moving

uint32_t CharacterController::Move(const Vector3f& displacement) {
    if (!m_Controller) return 0;
    // Physics moves its parent, and shows it between two steps, without telling the controller.
    constexpr float kLeastWay = 1e-4f; // in metres; less is a rounding error
    const Vector3f center = GetWorldCenter() + m_WayAhead;
    if (Magnitude(center - FromKit(m_Controller->GetPosition())) > kLeastWay) m_Controller->SetPosition(ToKit(center));
    const Vector3f oldPosition = FromKit(m_Controller->GetPosition());
    const uint32_t layers = GetPhysicsManager().GetLayerCollisionMask(GetGameObject()->GetLayer());
    const uint32_t flags = m_Controller->Move(ToKit(displacement), layers, m_MinMoveDistance);
    m_WayAhead = FromKit(m_Controller->GetPosition()) - GetWorldCenter();
    const bool isStillThere = SendHitMessages();
    m_WayAhead = {};
    if (!isStillThere) return flags;

    m_CollisionFlags = flags;
    if (flags & PhysicsKit::kCollidedBelow) m_VerticalSpeed = std::max(m_VerticalSpeed, 0.0f);
    const Vector3f position = FromKit(m_Controller->GetPosition());
    m_Velocity = (position - oldPosition) * GetTimeManager().GetInverseDeltaTime();

    m_IsWritingTransform = true;
    GetTransform().MovePivotToWorldPoint(position, m_Center);
    m_IsWritingTransform = false;
    return flags;
}

bool CharacterController::SendHitMessages() {
    if (!GetGameObject()->HasMessageReceiver(kOnControllerColliderHit)) return true;
    // All hits are copied first: a handler may move the controller again, or release the shapes that were hit.
    TempVector<Script::Ref<UlmarEngine::ControllerColliderHit>> messages;
    for (const PhysicsKit::ControllerHit& hit : m_Controller->GetHits()) {
        Collider* other = GetColliderOf(*hit.shape);
        if (other && other->GetClassID() == kClassID) continue; // controllers stop each other without a message
        const auto message = Script::New<UlmarEngine::ControllerColliderHit>();
        message->m_Controller = Wrap<UlmarEngine::Collider>(this);
        message->m_Collider = Wrap<UlmarEngine::Collider>(other);
        message->m_Point = ToScript(FromKit(hit.point));
        message->m_Normal = ToScript(FromKit(hit.normal));
        message->m_MoveDirection = ToScript(FromKit(hit.direction));
        message->m_MoveLength = hit.length;
        messages.push_back(message);
    }

    const ImmediateDestroyBan ban;
    for (const auto& message : messages) {
        Script::ScriptObject* const argument = &*message;
        SendMessageToGameObject(kOnControllerColliderHit(argument));
        if (!m_Controller) return false;
    }
    return true;
}

void CharacterController::ApplyRootMotion(RootMotionData* motion) {
    if (!m_Enabled) return;
    const float seconds = GetTimeManager().GetDeltaTime(), weight = std::clamp(motion->gravityWeight, 0.0f, 1.0f);
    // A clip that carries him, such as up a ladder, must not let him down at the speed of a long fall.
    if (weight > 0) m_VerticalSpeed += seconds * GetPhysicsManager().GetGravity().y;
    Vector3f displacement = motion->deltaPosition;
    displacement.y = std::lerp(displacement.y, seconds * m_VerticalSpeed, weight);
    Move(displacement);
    GetTransform().SetRotationUnnormalized(motion->targetRotation);
    motion->didApply = true;
}
