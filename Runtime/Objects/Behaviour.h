#pragma once
#include "Runtime/Objects/Component.h"

/// A component that can be switched off. It belongs to its managers while it is on and its game object active.
class Behaviour : public Component {
    ENGINE_CLASS(Behaviour, Component, 8)
public:
    bool IsEnabled() const { return m_Enabled; }
    void SetEnabled(bool enabled);
    bool IsActiveAndEnabled() const { return m_IsJoined; } // it belongs to its managers

    virtual void Update() {}
    virtual void FixedUpdate() {}
    virtual void LateUpdate() {}
    virtual int GetExecutionOrder() const { return 0; } // lower ones wake and update first

    void AwakeAfterLoad(AwakeMode mode) override;
    void Deactivate(DeactivateMode mode) override;

protected:
    virtual void JoinManager() {} // IsActiveAndEnabled is true already, and false already in LeaveManager
    virtual void LeaveManager() {}
    void UpdateManagerMembership(bool active);

private:
    bool m_Enabled = true, m_IsJoined = false;
};
