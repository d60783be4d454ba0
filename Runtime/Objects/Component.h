#pragma once
#include "Runtime/Objects/GameObject.h"

enum class DeactivateMode { Inactive = 0, ComponentDestroyed = 2, GameObjectDestroyed = 3 };

class Component : public Object {
    ENGINE_CLASS(Component, Object, 2)
public:
    GameObject* GetGameObject() const { return m_GameObject; }
    const char* GetName() const override; // the name of its game object
    void SetName(const char* name) override;
    bool IsActive() const { return m_GameObject && m_GameObject->IsActiveInHierarchy(); }
    bool IsOfType(ComponentType type) const; // true also for derived classes
    void SendMessageToGameObject(const MessageCall& call) {
        if (m_GameObject) m_GameObject->SendMessage(call);
    }

    virtual void Deactivate(DeactivateMode) {}                   // called when an awake component stops being active
    virtual void WillBeDestroyed() {}                            // called after Deactivate, and also when inactive
    virtual unsigned GetWantedMessagesMask() const { return 0; } // MessagesMask bits
    virtual void SetGameObjectMessagesMask(unsigned) {}          // the masks of all its components combined

private:
    friend struct ObjectAccess;
    ImmediatePtr<GameObject> m_GameObject;
};
