#include "Toolkit/Events/UIEventListener.h"
#include "ScriptApi/Object/Attributes.h"
#include "Toolkit/Events/UICamera.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

void UIEventListener::Describe(Description<UIEventListener>& type) {
    type.Class<ScriptBehaviour>("UIEventListener", AddComponentMenu{"Brix/Internal/Event Listener"});
    type.Method("OnSubmit", &UIEventListener::OnSubmit);
    type.Method("OnClick", &UIEventListener::OnClick);
    type.Method("OnDoubleClick", &UIEventListener::OnDoubleClick);
    type.Method("OnHover", &UIEventListener::OnHover);
    type.Method("OnPress", &UIEventListener::OnPress);
    type.Method("OnSelect", &UIEventListener::OnSelect);
    type.Method("OnScroll", &UIEventListener::OnScroll);
    type.Method("OnDragStart", &UIEventListener::OnDragStart);
    type.Method("OnDrag", &UIEventListener::OnDrag);
    type.Method("OnDragOver", &UIEventListener::OnDragOver);
    type.Method("OnDragOut", &UIEventListener::OnDragOut);
    type.Method("OnDragEnd", &UIEventListener::OnDragEnd);
    type.Method("OnDrop", &UIEventListener::OnDrop);
    type.Method("OnKey", &UIEventListener::OnKey);
    type.Method("OnTooltip", &UIEventListener::OnTooltip);
}

Ref<UIEventListener> UIEventListener::Get(const Ref<GameObject>& go) {
    return BrixTools::AddMissingComponent<UIEventListener>(go);
}

bool UIEventListener::isColliderEnabled() const { return UICamera::HasCollider(gameObject()); }

template <class D, class... A> void UIEventListener::Call(const D& callback, const A&... argument) const {
    if (callback != nullptr) callback(gameObject(), argument...);
}
template <class D, class... A> void UIEventListener::CallIfEnabled(const D& callback, const A&... argument) const {
    if (isColliderEnabled()) Call(callback, argument...);
}

void UIEventListener::OnSubmit() { CallIfEnabled(onSubmit); }
void UIEventListener::OnClick() { CallIfEnabled(onClick); }
void UIEventListener::OnDoubleClick() { CallIfEnabled(onDoubleClick); }
void UIEventListener::OnHover(bool isOver) { CallIfEnabled(onHover, isOver); }
void UIEventListener::OnPress(bool isPressed) { CallIfEnabled(onPress, isPressed); }
void UIEventListener::OnSelect(bool selected) { CallIfEnabled(onSelect, selected); }
void UIEventListener::OnScroll(float delta) { CallIfEnabled(onScroll, delta); }
void UIEventListener::OnDragOver() { CallIfEnabled(onDragOver); }
void UIEventListener::OnDragOut() { CallIfEnabled(onDragOut); }
void UIEventListener::OnDrop(const Ref<GameObject>& go) { CallIfEnabled(onDrop, go); }
void UIEventListener::OnKey(KeyCode key) { CallIfEnabled(onKey, key); }
void UIEventListener::OnTooltip(bool show) { CallIfEnabled(onTooltip, show); }

// A dragged object disables its own collider, so that rays reach what lies below it.
void UIEventListener::OnDragStart() { Call(onDragStart); }
void UIEventListener::OnDrag(Vector2 delta) { Call(onDrag, delta); }
void UIEventListener::OnDragEnd() { Call(onDragEnd); }

} // namespace UlmarEngine::Brix
