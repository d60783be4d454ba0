#pragma once
#include "ScriptApi/Object/Attributes.h"
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::EventSystems {

/// Base class of UI components. The engine's messages are virtual functions here, described once, so a derived class
/// only overrides them.
class UIBehaviour : public ScriptBehaviour {
public:
    static void Describe(Description<UIBehaviour>& type);

    virtual bool IsActive() const; ///< true if enabled and on an active game object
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

/// For use in Describe: Implements<IDragHandler, IDropHandler>(type). Events reach a component only through the
/// interfaces that are listed this way.
template <class... Interfaces, class T> void Implements(Description<T>& type) {
    (type.template Implements<Interfaces>(), ...);
}

} // namespace UlmarEngine::EventSystems
