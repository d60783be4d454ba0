#pragma once
#include "Runtime/Objects/GameObject.h"

enum class DeactivateMode { Inactive = 0, ComponentDestroyed = 2, GameObjectDestroyed = 3 };

class Component : public Object {
    ENGINE_CLASS(Component, Object, 2)
public:
    GameObject* GetGameObject() const { return m_GameObject; }
    const char* GetName() const override; // the game object's
    void SetName(const char* name) override;
    bool IsActive() const { return m_GameObject && m_GameObject->IsActiveInHierarchy(); }
    bool IsOfType(ComponentType type) const; // or of one derived from it
    void SendMessageToGameObject(const MessageCall& call) {
        if (m_GameObject) m_GameObject->SendMessage(call);
    }

    virtual void Deactivate(DeactivateMode) {} // the counterpart of AwakeAfterLoad
    virtual void WillBeDestroyed() {}          // active or not, after Deactivate
    virtual unsigned GetWantedMessagesMask() const { return 0; }
    virtual void SetGameObjectMessagesMask(unsigned) {} // all components' masks together, on every change

private:
    friend struct ObjectAccess;
    ImmediatePtr<GameObject> m_GameObject;
};
