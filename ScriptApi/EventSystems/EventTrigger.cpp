#include "ScriptApi/EventSystems/EventTrigger.h"
#include "ScriptApi/EventSystems/UIBehaviour.h"
#include "ScriptApi/UI/Utilities/ListPool.h"

namespace UlmarEngine::EventSystems {

void EventTrigger::Describe(Description<EventTrigger>& type) {
    type.Class<ScriptBehaviour>("UlmarEngine.EventSystems.EventTrigger", AddComponentMenu{"Event/Event Trigger"});
    Implements<IPointerEnterHandler, IPointerExitHandler, IPointerDownHandler, IPointerUpHandler, IPointerClickHandler,
               IInitializePotentialDragHandler, IBeginDragHandler, IDragHandler, IEndDragHandler, IDropHandler,
               IScrollHandler, IUpdateSelectedHandler, ISelectHandler, IDeselectHandler, IMoveHandler, ISubmitHandler,
               ICancelHandler>(type);
    type.Field("delegates", &EventTrigger::delegates);
    type.Method("OnUpdateSelected", &EventTrigger::OnUpdateSelected);
    type.Method("OnSelect", &EventTrigger::OnSelect);
    type.Method("OnDeselect", &EventTrigger::OnDeselect);
    type.Method("OnSubmit", &EventTrigger::OnSubmit);
    type.Method("OnCancel", &EventTrigger::OnCancel);
}

void EventTrigger::TriggerEvent::Describe(Description<TriggerEvent>& type) {
    type.Class<UlmarEvent>("UlmarEngine.EventSystems.EventTrigger+TriggerEvent", Serializable());
}

void EventTrigger::Entry::Describe(Description<Entry>& type) {
    type.Class<ScriptObject>("UlmarEngine.EventSystems.EventTrigger+Entry", Serializable());
    type.Field("eventID", &Entry::eventID);
    type.Field("callback", &Entry::callback);
}

void EventTrigger::Execute(EventTriggerType id, const Ref<BaseEventData>& eventData) {
    for (const Ref<Entry>& entry : UI::PooledList(delegates)) // a copy, as callbacks may add and remove entries
        if (entry && entry->eventID == id && entry->callback && delegates.Contains(entry))
            Ref(entry->callback)->Invoke(eventData);
}

} // namespace UlmarEngine::EventSystems
