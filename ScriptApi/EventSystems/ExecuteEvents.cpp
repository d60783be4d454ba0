#include "ScriptApi/EventSystems/ExecuteEvents.h"
#include "ScriptApi/UI/Utilities/PooledComponents.h"
#include "ScriptCore/Format.h"

namespace UlmarEngine::EventSystems {

namespace {
template <class T> using EventFunction = ExecuteEvents::EventFunction<T>;
using Handlers = UI::PooledList<Ref<Component>>;

template <class Handler, class EventData>
void Deliver(void (Handler::*method)(const Ref<EventData>&), Handler& handler, const Ref<BaseEventData>& eventData) {
    if constexpr (std::same_as<EventData, BaseEventData>)
        (handler.*method)(eventData);
    else
        (handler.*method)(ExecuteEvents::ValidateEventData<EventData>(eventData));
}
} // namespace

/// The priority makes them before a game's static objects, which may copy them.
#define EVENT_FUNCTION(name, Interface, method)                                                                        \
    [[gnu::init_priority(101)]] const EventFunction<Interface> ExecuteEvents::name =                                   \
        [](Interface& handler, const Ref<BaseEventData>& data) { Deliver(&Interface::method, handler, data); }

EVENT_FUNCTION(pointerEnterHandler, IPointerEnterHandler, OnPointerEnter);
EVENT_FUNCTION(pointerExitHandler, IPointerExitHandler, OnPointerExit);
EVENT_FUNCTION(pointerDownHandler, IPointerDownHandler, OnPointerDown);
EVENT_FUNCTION(pointerUpHandler, IPointerUpHandler, OnPointerUp);
EVENT_FUNCTION(pointerClickHandler, IPointerClickHandler, OnPointerClick);
EVENT_FUNCTION(initializePotentialDrag, IInitializePotentialDragHandler, OnInitializePotentialDrag);
EVENT_FUNCTION(beginDragHandler, IBeginDragHandler, OnBeginDrag);
EVENT_FUNCTION(dragHandler, IDragHandler, OnDrag);
EVENT_FUNCTION(endDragHandler, IEndDragHandler, OnEndDrag);
EVENT_FUNCTION(dropHandler, IDropHandler, OnDrop);
EVENT_FUNCTION(scrollHandler, IScrollHandler, OnScroll);
EVENT_FUNCTION(updateSelectedHandler, IUpdateSelectedHandler, OnUpdateSelected);
EVENT_FUNCTION(selectHandler, ISelectHandler, OnSelect);
EVENT_FUNCTION(deselectHandler, IDeselectHandler, OnDeselect);
EVENT_FUNCTION(moveHandler, IMoveHandler, OnMove);
EVENT_FUNCTION(submitHandler, ISubmitHandler, OnSubmit);
EVENT_FUNCTION(cancelHandler, ICancelHandler, OnCancel);

void ExecuteEvents::GetEventList(const Type& kind, const Ref<GameObject>& go, List<Ref<Component>>& results) {
    if (!go || !go->activeInHierarchy()) return;
    go->GetComponentsForListInternal(&kind, false, true, false, results);
    UI::StripDisabledBehavioursFromList(results);
}

bool ExecuteEvents::CallHandlers(const Type& kind, const Ref<GameObject>& target, Ref<BaseEventData> eventData,
                                 const EventFunction<Component>& call) {
    const Handlers handlers;
    GetEventList(kind, target, *handlers);
    for (const Ref<Component>& handler : handlers) {
        try {
            if (handler) call(*handler, eventData);
        } catch (const std::exception& exception) { Debug::LogException(exception); }
    }
    return !handlers->empty();
}

bool ExecuteEvents::CanHandleEvent(const Type& kind, const Ref<GameObject>& go) {
    const Handlers handlers;
    GetEventList(kind, go, *handlers);
    return !handlers->empty();
}

Ref<GameObject> ExecuteEvents::GetEventHandler(const Type& kind, const Ref<GameObject>& root) {
    if (!root) return nullptr;
    for (Ref<Transform> t = root->transform(); t; t = t->parent())
        if (CanHandleEvent(kind, t->gameObject())) return t->gameObject();
    return nullptr;
}

void ExecuteEvents::GetEventChain(const Ref<GameObject>& root, List<Ref<Transform>>& eventChain) {
    eventChain.Clear();
    if (!root) return;
    for (Ref<Transform> t = root->transform(); t; t = t->parent()) eventChain.Add(t);
}

void ExecuteEvents::ThrowWrongEventData(const Ref<BaseEventData>& data, const Type& expected) {
    const std::string given = data ? data->GetType().name : "null";
    throw ArgumentException(Format("This event was given {0}, but its handlers take {1}.", given, expected.name));
}

} // namespace UlmarEngine::EventSystems
