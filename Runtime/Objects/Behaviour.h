#pragma once
#include "Runtime/Objects/Component.h"

/// A component that can be switched off. It belongs to its managers while it is on and its game object active:
///
///     class Lamp : public Behaviour { // Lamp.h
///         ENGINE_CLASS(Lamp, Behaviour, 1234)
///     public:
///         void TransformChanged(int changes);
///     protected:
///         void JoinManager() override { GetLamps().Add(m_Node); }
///         void LeaveManager() override { m_Node.Leave(); }
///     private:
///         float m_Range = 10;
///         MemberList<Lamp>::Node m_Node{this};
///     };
///
///     template <class Kind> void Lamp::Transfer(Kind& transfer) { // Lamp.cpp
///         Super::Transfer(transfer);
///         transfer.Transfer(m_Range, "m_Range");
///     }
///     IMPLEMENT_TRANSFER(Lamp)
///
///     void RegisterLamps() { // in the list of areas that the object model starts with
///         ClassRegistry::AddClass<Lamp>();
///         AddClassMessageHandler<Lamp, &Lamp::TransformChanged>(kOnTransformChanged);
///     }
class Behaviour : public Component {
    ENGINE_CLASS(Behaviour, Component, 8)
public:
    bool IsEnabled() const { return m_Enabled; }
    void SetEnabled(bool enabled);
    /// Disables it until SetEnabled is called, since its parent is about to be destroyed.
    void DisableWithParent();
    bool IsDisabledWithParent() const { return m_IsDisabledWithParent; }
    bool IsActiveAndEnabled() const { return m_IsJoined; } // true from JoinManager until LeaveManager

    virtual void Update() {}
    virtual void FixedUpdate() {}
    virtual void LateUpdate() {}
    virtual int GetExecutionOrder() const { return 0; } // lower values wake and update first

    void AwakeAfterLoad(AwakeMode mode) override;
    void Deactivate(DeactivateMode mode) override;

protected:
    /// IsActiveAndEnabled already tells the new state in both. An override joins or leaves its managers before it calls
    /// other code, which may switch the behaviour back at once.
    virtual void JoinManager() {}
    virtual void LeaveManager() {}
    virtual bool CanJoinManager() const { return true; } // asked again whenever it wakes or is enabled
    void UpdateManagerMembership(bool active);

private:
    bool m_Enabled = true, m_IsJoined = false, m_IsDisabledWithParent = false;
};
