#pragma once
#include "ScriptApi/Object/Attributes.h"
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::EventSystems {

/// The base of the components of the user interface. The engine's messages are virtual here and described once, so a
/// derived class only overrides them.
class UIBehaviour : public ScriptBehaviour {
public:
    static void Describe(Description<UIBehaviour>& type);

    virtual bool IsActive() const; ///< enabled, on an active game object
    bool IsDestroyed() const { return !Record().alive; }

protected:
    virtual void Awake() {}
    virtual void OnEnable() {}
    virtual void Start() {}
    virtual void OnDisable() {}
    virtual void OnDestroy() {}
    virtual void OnRectTransformDimensionsChange() {}
    virtual void OnBeforeTransformParentChanged() {}
    virtual void OnTransformParentChanged() {}
    virtual void OnDidApplyAnimationProperties() {}
    virtual void OnCanvasGroupChanged() {}
    virtual void OnCanvasHierarchyChanged() {}
};

/// In a Describe: Implements<IDragHandler, IDropHandler>(type). Components are found by the interfaces listed so.
template <class... Interfaces, class T> void Implements(Description<T>& type) {
    (type.template Implements<Interfaces>(), ...);
}

} // namespace UlmarEngine::EventSystems
