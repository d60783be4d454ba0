#pragma once
#include "ScriptApi/Input/KeyCode.h"
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

/// Turns the event camera's messages to one game object into callbacks, for code that is no component of it:
///     UIEventListener::Get(door)->onClick += [](const Ref<GameObject>& go) { go->SetActive(false); };
/// Without an enabled collider only onDragStart, onDrag and onDragEnd are called.
class UIEventListener : public ScriptBehaviour {
public:
    using VoidDelegate = Delegate<void(const Ref<GameObject>& go)>;
    using BoolDelegate = Delegate<void(const Ref<GameObject>& go, bool state)>;
    using FloatDelegate = Delegate<void(const Ref<GameObject>& go, float delta)>;
    using VectorDelegate = Delegate<void(const Ref<GameObject>& go, Vector2 delta)>;
    using ObjectDelegate = Delegate<void(const Ref<GameObject>& go, const Ref<GameObject>& obj)>;
    using KeyCodeDelegate = Delegate<void(const Ref<GameObject>& go, KeyCode key)>;

    static void Describe(Description<UIEventListener>& type);
    static Ref<UIEventListener> Get(const Ref<GameObject>& go); ///< adds a listener if there is none
    bool isColliderEnabled() const;

    Value parameter; ///< free for the owner's data
    VoidDelegate onSubmit, onClick, onDoubleClick;
    BoolDelegate onHover, onPress, onSelect;
    FloatDelegate onScroll;
    VoidDelegate onDragStart;
    VectorDelegate onDrag;
    VoidDelegate onDragOver, onDragOut, onDragEnd;
    ObjectDelegate onDrop;
    KeyCodeDelegate onKey;
    BoolDelegate onTooltip;

private:
    template <class D, class... A> void Call(const D& callback, const A&... argument) const;
    template <class D, class... A> void CallIfEnabled(const D& callback, const A&... argument) const;

    void OnSubmit();
    void OnClick();
    void OnDoubleClick();
    void OnHover(bool isOver);
    void OnPress(bool isPressed);
    void OnSelect(bool selected);
    void OnScroll(float delta);
    void OnDragStart();
    void OnDrag(Vector2 delta);
    void OnDragOver();
    void OnDragOut();
    void OnDragEnd();
    void OnDrop(const Ref<GameObject>& go);
    void OnKey(KeyCode key);
    void OnTooltip(bool show);
};

} // namespace UlmarEngine::Brix
