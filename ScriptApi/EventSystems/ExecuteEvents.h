#pragma once
#include <functional>

#include "ScriptApi/EventSystems/EventHandlers.h"
#include "ScriptApi/Object/Transform.h"

namespace UlmarEngine::EventSystems {

/// Sends events to the enabled components that implement a handler interface, in component order:
///     ExecuteEvents::Execute(target, eventData, ExecuteEvents::submitHandler);
/// Exceptions of a handler are logged, and the next one is called. Null and inactive game objects have no handlers.
class ExecuteEvents {
public:
    template <class T> using EventFunction = std::function<void(T& handler, const Ref<BaseEventData>& eventData)>;

    /// Sends the event to the target alone. Returns true if the target has a handler.
    template <class T> static bool Execute(const Ref<GameObject>& target, const Ref<BaseEventData>& eventData,
                                           const EventFunction<T>& functor) {
        return CallHandlers(TypeOf<T>(), target, eventData, [&](Component& handler, const Ref<BaseEventData>& data) {
            functor(dynamic_cast<T&>(handler), data);
        });
    }
    /// Sends the event to the first object from `root` upwards that has a handler. Returns that object, or null.
    template <class T> static Ref<GameObject> ExecuteHierarchy(const Ref<GameObject>& root,
                                                               const Ref<BaseEventData>& eventData,
                                                               const EventFunction<T>& callbackFunction) {
        const Ref<GameObject> target = GetEventHandler<T>(root);
        Execute(target, eventData, callbackFunction);
        return target;
    }
    /// Returns the object that ExecuteHierarchy would send to, or null.
    template <class T> static Ref<GameObject> GetEventHandler(const Ref<GameObject>& root) {
        return GetEventHandler(TypeOf<T>(), root);
    }
    template <class T> static bool CanHandleEvent(const Ref<GameObject>& go) { return CanHandleEvent(TypeOf<T>(), go); }
    /// Fills the list with the transforms of `root` and all its parents.
    static void GetEventChain(const Ref<GameObject>& root, List<Ref<Transform>>& eventChain);
    /// Casts the event's data to T. Throws an ArgumentException if it is something else.
    template <class T> static Ref<T> ValidateEventData(const Ref<BaseEventData>& data) {
        Ref<T> converted = data.As<T>();
        if (!converted) ThrowWrongEventData(data, TypeOf<T>());
        return converted;
    }

    static const EventFunction<IPointerEnterHandler> pointerEnterHandler;
    static const EventFunction<IPointerExitHandler> pointerExitHandler;
    static const EventFunction<IPointerDownHandler> pointerDownHandler;
    static const EventFunction<IPointerUpHandler> pointerUpHandler;
    static const EventFunction<IPointerClickHandler> pointerClickHandler;
    static const EventFunction<IInitializePotentialDragHandler> initializePotentialDrag;
    static const EventFunction<IBeginDragHandler> beginDragHandler;
    static const EventFunction<IDragHandler> dragHandler;
    static const EventFunction<IEndDragHandler> endDragHandler;
    static const EventFunction<IDropHandler> dropHandler;
    static const EventFunction<IScrollHandler> scrollHandler;
    static const EventFunction<IUpdateSelectedHandler> updateSelectedHandler;
    static const EventFunction<ISelectHandler> selectHandler;
    static const EventFunction<IDeselectHandler> deselectHandler;
    static const EventFunction<IMoveHandler> moveHandler;
    static const EventFunction<ISubmitHandler> submitHandler;
    static const EventFunction<ICancelHandler> cancelHandler;

private:
    static bool CallHandlers(const Type& kind, const Ref<GameObject>& target, Ref<BaseEventData> eventData,
                             const EventFunction<Component>& call);
    static void GetEventList(const Type& kind, const Ref<GameObject>& go, List<Ref<Component>>& results);
    static bool CanHandleEvent(const Type& kind, const Ref<GameObject>& go);
    static Ref<GameObject> GetEventHandler(const Type& kind, const Ref<GameObject>& root);
    [[noreturn]] static void ThrowWrongEventData(const Ref<BaseEventData>& data, const Type& expected);
};

} // namespace UlmarEngine::EventSystems
