#pragma once
#include "ScriptApi/EventSystems/AxisEventData.h"
#include "ScriptApi/EventSystems/PointerEventData.h"

namespace UlmarEngine::EventSystems {

/// A component receives a kind of event by deriving from its interface and saying so in its description:
///     class Card : public ScriptBehaviour, public IDragHandler {
///         static void Describe(Description<Card>& type) { ... type.Implements<IDragHandler>(); }
///         void OnDrag(const Ref<PointerEventData>& eventData) override;
///     };
class IEventSystemHandler {
public:
    static void Describe(Description<IEventSystemHandler>& type) {
        type.Struct("UlmarEngine.EventSystems.IEventSystemHandler");
    }

protected:
    virtual ~IEventSystemHandler() = 0;
};
inline IEventSystemHandler::~IEventSystemHandler() = default;

#define EVENT_HANDLER_INTERFACE(Interface, method, EventData)                                                          \
    class Interface : public IEventSystemHandler {                                                                     \
    public:                                                                                                            \
        static void Describe(Description<Interface>& type) {                                                           \
            type.Struct("UlmarEngine.EventSystems." #Interface);                                                       \
            type.Implements<IEventSystemHandler>();                                                                    \
        }                                                                                                              \
        virtual void method(const Ref<EventData>& eventData) = 0;                                                      \
    }

EVENT_HANDLER_INTERFACE(IPointerEnterHandler, OnPointerEnter, PointerEventData);
EVENT_HANDLER_INTERFACE(IPointerExitHandler, OnPointerExit, PointerEventData);
EVENT_HANDLER_INTERFACE(IPointerDownHandler, OnPointerDown, PointerEventData);
EVENT_HANDLER_INTERFACE(IPointerUpHandler, OnPointerUp, PointerEventData);
EVENT_HANDLER_INTERFACE(IPointerClickHandler, OnPointerClick, PointerEventData);
EVENT_HANDLER_INTERFACE(IInitializePotentialDragHandler, OnInitializePotentialDrag, PointerEventData);
EVENT_HANDLER_INTERFACE(IBeginDragHandler, OnBeginDrag, PointerEventData);
EVENT_HANDLER_INTERFACE(IDragHandler, OnDrag, PointerEventData);
EVENT_HANDLER_INTERFACE(IEndDragHandler, OnEndDrag, PointerEventData);
// Goes to what lies below the pointer. That is the dragged item itself if it follows the pointer, unless a script on
// the item is an ICanvasRaycastFilter that answers false.
EVENT_HANDLER_INTERFACE(IDropHandler, OnDrop, PointerEventData);
EVENT_HANDLER_INTERFACE(IScrollHandler, OnScroll, PointerEventData);
// These events go to the selected object; OnUpdateSelected comes every frame.
EVENT_HANDLER_INTERFACE(IUpdateSelectedHandler, OnUpdateSelected, BaseEventData);
EVENT_HANDLER_INTERFACE(ISelectHandler, OnSelect, BaseEventData);
EVENT_HANDLER_INTERFACE(IDeselectHandler, OnDeselect, BaseEventData);
EVENT_HANDLER_INTERFACE(IMoveHandler, OnMove, AxisEventData);
EVENT_HANDLER_INTERFACE(ISubmitHandler, OnSubmit, BaseEventData);
EVENT_HANDLER_INTERFACE(ICancelHandler, OnCancel, BaseEventData);

#undef EVENT_HANDLER_INTERFACE

} // namespace UlmarEngine::EventSystems
