#pragma once
#include "Runtime/Objects/GameObject.h"

/// What some component of a game object wants to hear, so that senders can skip the rest.
enum MessagesMask : unsigned { kWantsOnWillRenderObject = 16, kHandlesTransformChanged = 256 };
enum class DeactivateMode { Inactive = 0, ComponentDestroyed = 2, GameObjectDestroyed = 3 };

class Component : public Object {
    ENGINE_CLASS(Component, Object, 2)
public:
    GameObject* GetGameObject() const { return m_GameObject; }
    const char* GetName() const override;
    bool IsActive() const { return m_GameObject && m_GameObject->IsActiveInHierarchy(); }
    void SendMessageToGameObject(const MessageCall& call) {
        if (m_GameObject) m_GameObject->SendMessage(call);
    }

    virtual void Deactivate(DeactivateMode) {} // the counterpart of AwakeAfterLoad
    virtual unsigned GetWantedMessagesMask() const { return 0; }
    virtual void SetGameObjectMessagesMask(unsigned) {} // all components' masks together, on every change

private:
    friend struct ObjectAccess;
    ImmediatePtr<GameObject> m_GameObject;
};

/// A component that can be switched off. It belongs to its managers while it is on and its game object active.
class Behaviour : public Component {
    ENGINE_CLASS(Behaviour, Component, 8)
public:
    bool IsEnabled() const { return m_Enabled; }
    void SetEnabled(bool enabled);
    virtual void Update() {}
    virtual void FixedUpdate() {}
    virtual void LateUpdate() {}
    void AwakeAfterLoad(AwakeMode mode) override;
    void Deactivate(DeactivateMode mode) override;

protected:
    virtual void JoinManager() {} // IsJoined is true already, and false already in LeaveManager
    virtual void LeaveManager() {}
    bool IsJoined() const { return m_IsJoined; }

private:
    void UpdateManagerMembership(bool active);
    bool m_Enabled = true, m_IsJoined = false;
};
