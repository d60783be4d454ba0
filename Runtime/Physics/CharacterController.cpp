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
    desc.position = ToKit(GetWorldCenter());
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
    m_VerticalSpeed = 0;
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
    if (changes & kPositionChanged) {
        constexpr float kLeastLift = 1e-3f; // in metres; less is a rounding error
        const float lift = GetWorldCenter().y - FromKit(m_Controller->GetPosition()).y;
        m_Controller->SetPosition(ToKit(GetWorldCenter()));
        if (std::abs(lift) > kLeastLift) m_VerticalSpeed = 0; // a script that keeps him in his lane lets him fall
    }
}

// ---- Moving

uint32_t CharacterController::Move(const Vector3f& displacement) {
    if (!m_Controller) return 0;
    constexpr float kLeastWay = 1e-4f;        // in metres; less is a rounding error
    const Vector3f center = GetWorldCenter(); // elsewhere than in the last step aboard an interpolated ship
    if (Magnitude(center - FromKit(m_Controller->GetPosition())) > kLeastWay) m_Controller->SetPosition(ToKit(center));
    const Vector3f oldPosition = FromKit(m_Controller->GetPosition());
    const uint32_t layers = GetPhysicsManager().GetLayerCollisionMask(GetGameObject()->GetLayer());
    const uint32_t flags = m_Controller->Move(ToKit(displacement), layers, m_MinMoveDistance);
    if (!SendHitMessages()) return flags;

    m_CollisionFlags = flags;
    const Vector3f position = FromKit(m_Controller->GetPosition());
    m_Velocity = (position - oldPosition) * GetTimeManager().GetInverseDeltaTime();
    if (flags & PhysicsKit::kCollidedAbove) m_VerticalSpeed = std::min(m_VerticalSpeed, 0.0f);
    // On the way down a slope or on a lift, he keeps the ground's speed, and so stays on it.
    if (flags & PhysicsKit::kCollidedBelow && displacement.y < 0)
        m_VerticalSpeed = std::max(m_VerticalSpeed, std::min(m_Velocity.y, 0.0f));

    m_IsWritingTransform = true;
    GetTransform().MovePivotToWorldPoint(position, m_Center);
    m_IsWritingTransform = false;
    return flags;
}

bool CharacterController::SendHitMessages() {
    if (!GetGameObject()->HasMessageReceiver(kOnControllerColliderHit)) return true;
    const uint64_t moment = GetMoment();
    const Vector3f start = GetTransform().GetPosition();
    auto isElsewhere = [&] { // such as at a checkpoint, where he has left all that he met on his way
        const Vector3f way = GetTransform().GetPosition() - start;
        return IsGoneSince(moment) || (way != Vector3f() && Magnitude(way) > GetBounds().extent.y);
    };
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
        if (const auto* other = Unwrap<Collider>(message->m_Collider); other && other->IsGoneSince(moment)) continue;
        if (isElsewhere()) break;
        Script::ScriptObject* const argument = &*message;
        SendMessageToGameObject(kOnControllerColliderHit(argument));
    }
    return !isElsewhere();
}

void CharacterController::ApplyRootMotion(RootMotionData* motion) {
    if (!m_Enabled) return;
    const float seconds = GetTimeManager().GetDeltaTime(), weight = std::clamp(motion->gravityWeight, 0.0f, 1.0f);
    const float animatedSpeed = motion->deltaPosition.y * GetTimeManager().GetInverseDeltaTime();
    // An animation takes his speed over by as much as it takes from gravity's weight. What it gives him goes on as his
    // own flight or fall, once gravity takes over.
    const float lastWeight = std::exchange(m_GravityWeight, weight);
    const float kept = weight < lastWeight ? weight / lastWeight : weight > 0;
    m_VerticalSpeed = std::lerp(animatedSpeed, m_VerticalSpeed, kept);
    m_VerticalSpeed += weight * seconds * GetPhysicsManager().GetGravity().y;
    Vector3f displacement = motion->deltaPosition;
    displacement.y = seconds * m_VerticalSpeed;
    // He turns before he moves, so that a script can turn him as he hits something, such as a patrol at a wall.
    GetTransform().SetRotationUnnormalized(motion->targetRotation);
    Move(displacement);
    motion->didApply = true;
}
