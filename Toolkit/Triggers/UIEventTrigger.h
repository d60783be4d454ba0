#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

class EventDelegate;

/// Calls a list of handlers for each pointer event. Without an enabled collider, only drags of this object are
/// reported. While one trigger's handlers run, all triggers ignore events.
class UIEventTrigger : public ScriptBehaviour {
public:
    static void Describe(Description<UIEventTrigger>& type);

    static inline Ref<UIEventTrigger> current; ///< the trigger whose handlers are running

    List<Ref<EventDelegate>> onHoverOver, onHoverOut, onPress, onRelease, onSelect, onDeselect, onClick, onDoubleClick;
    List<Ref<EventDelegate>> onDragStart, onDragEnd, onDragOver, onDragOut, onDrag;

    bool isColliderEnabled() const;

private:
    void OnHover(bool isOver) { RunIfTouchable(isOver ? onHoverOver : onHoverOut); }
    void OnPress(bool pressed) { RunIfTouchable(pressed ? onPress : onRelease); }
    void OnSelect(bool selected) { RunIfTouchable(selected ? onSelect : onDeselect); }
    void OnClick() { RunIfTouchable(onClick); }
    void OnDoubleClick() { RunIfTouchable(onDoubleClick); }
    void OnDragOver() { RunIfTouchable(onDragOver); }
    void OnDragOut() { RunIfTouchable(onDragOut); }
    void OnDragStart() { Run(onDragStart); }
    void OnDragEnd() { Run(onDragEnd); }
    void OnDrag() { Run(onDrag); }

    void Run(List<Ref<EventDelegate>>& handlers);
    void RunIfTouchable(List<Ref<EventDelegate>>& handlers);
};

} // namespace UlmarEngine::Brix
