#include "Runtime/Physics2D/Joints/AnchoredJoint2D.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Transfer/Transfer.h"

template <class Kind> void AnchoredJoint2D::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Anchor, "m_Anchor");
    transfer.Transfer(m_ConnectedAnchor, "m_ConnectedAnchor");
}
IMPLEMENT_TRANSFER(AnchoredJoint2D)

void AnchoredJoint2D::CheckConsistency() {
    Super::CheckConsistency();
    for (Vector2f* anchor : {&m_Anchor, &m_ConnectedAnchor})
        if (!Solver2D::IsFiniteVector(*anchor)) *anchor = {};
}

void AnchoredJoint2D::SetAnchor(Vector2f anchor) {
    m_Anchor = anchor;
    if (GetJoint()) Recreate(false);
}

void AnchoredJoint2D::SetConnectedAnchor(Vector2f anchor) {
    m_ConnectedAnchor = anchor;
    if (GetJoint()) Recreate(false);
}

/// The anchor in the frame of its body, which has only a position and an angle: no scale, and no half turn about y.
static Vector2f ToBody(const Component* owner, Vector2f anchor) {
    if (!owner) return anchor;
    const Transform& transform = *owner->GetGameObject()->GetTransform();
    const Vector3f arm = transform.GetLocalToWorldMatrix().TransformVector({anchor.x, anchor.y, 0});
    return Solver2D::Rot(GetAngleAboutZ(transform.GetRotation())).ApplyInverse(ToPlane(arm));
}

bool AnchoredJoint2D::GetLocalAnchors(Vector2f& onA, Vector2f& onB) const {
    onA = ToBody(this, m_Anchor);
    onB = ToBody(m_ConnectedRigidBody.Deref(), m_ConnectedAnchor);
    return AreFinite({SqrMagnitude(onA), SqrMagnitude(onB)}); // effective masses hold their squares
}

bool AnchoredJoint2D::AreFinite(std::initializer_list<float> numbers) {
    return std::ranges::all_of(numbers, [](float number) { return std::isfinite(number); });
}
