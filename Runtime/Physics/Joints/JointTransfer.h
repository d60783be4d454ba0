#pragma once
#include "Runtime/Physics/Joints/Joint.h"
#include "Runtime/Physics/Rigidbody.h"
#include "Runtime/Transfer/Transfer.h"

// Templates that only the .cpp files of the joints need.

template <class Kind> void Ulmar::Joint::TransferBaseFields(Kind& transfer, Stored stored) {
    Component::Transfer(transfer);
    transfer.Transfer(m_ConnectedBody, "m_ConnectedBody", kBasicField);
    if (stored == Stored::BodyOnly) return;
    transfer.Transfer(m_Anchor, "m_Anchor", kBasicField);
    if (stored == Stored::AnchorsAndAxis) transfer.Transfer(m_Axis, "m_Axis", kBasicField);
    transfer.Transfer(m_AutoConfigureConnectedAnchor, "m_AutoConfigureConnectedAnchor", kBasicField);
    transfer.Align();
    transfer.Transfer(m_ConnectedAnchor, "m_ConnectedAnchor", kBasicField);
}

template <class Kind> void Ulmar::Joint::TransferTrailingFields(Kind& transfer) {
    transfer.Transfer(m_BreakForce, "m_BreakForce");
    transfer.Transfer(m_BreakTorque, "m_BreakTorque");
    transfer.Transfer(m_EnableCollision, "m_EnableCollision"); // stored files have no padding after it
}
