#include "Runtime/Physics/ConstantForce.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Physics/Rigidbody.h"
#include "Runtime/Transfer/Transfer.h"

template <class Kind> void ConstantForce::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Force, "m_Force");
    transfer.Transfer(m_RelativeForce, "m_RelativeForce");
    transfer.Transfer(m_Torque, "m_Torque");
    transfer.Transfer(m_RelativeTorque, "m_RelativeTorque");
}
IMPLEMENT_TRANSFER(ConstantForce)

void ConstantForce::JoinManager() {
    constexpr int kBeforeScripts = -1;
    GetFixedBehaviourManager().InsertBehaviourNode(m_Node, kBeforeScripts);
}

void ConstantForce::FixedUpdate() {
    Rigidbody* body = GetGameObject()->FindComponent<Rigidbody>();
    if (!body)
        return ReportErrorAbout(GetInstanceID(), "ConstantForce requires a Rigidbody component, but non is present.");
    body->AddForce(m_Force, Rigidbody::ForceMode::Force);
    body->AddLocalForce(m_RelativeForce, Rigidbody::ForceMode::Force);
    body->AddTorque(m_Torque, Rigidbody::ForceMode::Force);
    body->AddLocalTorque(m_RelativeTorque, Rigidbody::ForceMode::Force);
}
