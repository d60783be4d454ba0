#pragma once
// For UICamera's own files: the names of its messages, made once, and the two orders in which an event is told.
#include "Toolkit/Events/UICamera.h"

namespace UlmarEngine::Brix::EventMessages {

extern const String kOnHover, kOnSelect, kOnTooltip, kOnScroll, kOnPress, kOnClick, kOnDoubleClick, kOnLongPress;
extern const String kOnDragStart, kOnDragOver, kOnDragOut, kOnDrag, kOnDragEnd, kOnDrop, kOnKey, kOnNavigate, kOnPan;

/// The class-wide callback, then the message. Both read `go` and the argument anew: a callback may hand the pointer
/// over to another object.
template <class D, class... A>
void Raise(const D& callback, const String& message, const Ref<GameObject>& go, const A&... argument) {
    if (callback != nullptr) callback(Ref<GameObject>(go), A(argument)...);
    UICamera::Notify(go, message, Value(argument)...);
}

/// The end of a hover or a selection: the message, then the callback.
inline void RaiseLeave(const UICamera::BoolDelegate& callback, const String& message, Ref<GameObject> go) {
    if (!go) return;
    UICamera::Notify(go, message, false);
    if (callback != nullptr) callback(go, false);
}

} // namespace UlmarEngine::Brix::EventMessages
