#pragma once
#include "Runtime/Math/Vector3.h"
#include "Runtime/Objects/Managers/BehaviourManager.h"

/// Applies forces to the Rigidbody of its game object in every fixed step, before scripts run.
class ConstantForce : public Behaviour {
    ENGINE_CLASS(ConstantForce, Behaviour, 75)
public:
    void ResetToDefaults() override { m_Force = m_RelativeForce = m_Torque = m_RelativeTorque = {}; }
    void FixedUpdate() override;

protected:
    void JoinManager() override;
    void LeaveManager() override { m_Node.Leave(); }

private:
    Vector3f m_Force;
    Vector3f m_RelativeForce; // in the body's space
    Vector3f m_Torque;
    Vector3f m_RelativeTorque; // in the body's space
    BehaviourManager::Node m_Node{this};
};
