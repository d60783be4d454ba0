#pragma once
// Internal to UICamera: the names of its messages, and the order in which callbacks and messages are sent.
#include "Toolkit/Events/UICamera.h"

namespace UlmarEngine::Brix::EventMessages {

extern const String kOnHover, kOnSelect, kOnTooltip, kOnScroll, kOnPress, kOnClick, kOnDoubleClick, kOnLongPress;
extern const String kOnDragStart, kOnDragOver, kOnDragOut, kOnDrag, kOnDragEnd, kOnDrop, kOnKey, kOnNavigate, kOnPan;

/// Calls the class-wide callback, then sends the message. `go` and the arguments may be members of the pointer, which
/// the callback may change: the message then uses their new values.
template <class D, class... A>
void Raise(const D& callback, const String& message, const Ref<GameObject>& go, const A&... argument) {
    if (callback != nullptr) callback(Ref<GameObject>(go), A(argument)...);
    UICamera::Notify(go, message, Value(argument)...);
}

/// Ends a hover or a selection: sends the message, then calls the callback.
inline void RaiseLeave(const UICamera::BoolDelegate& callback, const String& message, Ref<GameObject> go) {
    if (!go) return;
    UICamera::Notify(go, message, false);
    if (callback != nullptr) callback(go, false);
}

} // namespace UlmarEngine::Brix::EventMessages
