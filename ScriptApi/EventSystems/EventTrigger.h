#pragma once
#include "ScriptApi/EventSystems/EventHandlers.h"
#include "ScriptApi/Events/UlmarEvent.h"
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::EventSystems {

/// Scenes store these values.
enum class EventTriggerType {
    PointerEnter,
    PointerExit,
    PointerDown,
    PointerUp,
    PointerClick,
    Drag,
    Drop,
    Scroll,
    UpdateSelected,
    Select,
    Deselect,
    Move,
    InitializePotentialDrag,
    BeginDrag,
    EndDrag,
    Submit,
    Cancel
};

/// Forwards events to calls that the scene stores, so that reacting to one needs no script. It handles every kind:
/// events that climb the hierarchy stop here, whether there is an entry for them or not.
class EventTrigger : public ScriptBehaviour,
                     public IPointerEnterHandler,
                     public IPointerExitHandler,
                     public IPointerDownHandler,
                     public IPointerUpHandler,
                     public IPointerClickHandler,
                     public IInitializePotentialDragHandler,
                     public IBeginDragHandler,
                     public IDragHandler,
                     public IEndDragHandler,
                     public IDropHandler,
                     public IScrollHandler,
                     public IUpdateSelectedHandler,
                     public ISelectHandler,
                     public IDeselectHandler,
                     public IMoveHandler,
                     public ISubmitHandler,
                     public ICancelHandler {
public:
    static void Describe(Description<EventTrigger>& type);

    class TriggerEvent : public Events::UlmarEvent<Ref<BaseEventData>> {
    public:
        static void Describe(Description<TriggerEvent>& type);
    };
    class Entry : public ScriptObject {
    public:
        static void Describe(Description<Entry>& type);
        EventTriggerType eventID = EventTriggerType::PointerClick;
        Ref<TriggerEvent> callback = New<TriggerEvent>();
    };
    List<Ref<Entry>> delegates; ///< all entries of an event's kind are called, in this order

    void OnPointerEnter(const Ref<PointerEventData>& data) override { Execute(Kind::PointerEnter, data); }
    void OnPointerExit(const Ref<PointerEventData>& data) override { Execute(Kind::PointerExit, data); }
    void OnDrag(const Ref<PointerEventData>& data) override { Execute(Kind::Drag, data); }
    void OnDrop(const Ref<PointerEventData>& data) override { Execute(Kind::Drop, data); }
    void OnPointerDown(const Ref<PointerEventData>& data) override { Execute(Kind::PointerDown, data); }
    void OnPointerUp(const Ref<PointerEventData>& data) override { Execute(Kind::PointerUp, data); }
    void OnPointerClick(const Ref<PointerEventData>& data) override { Execute(Kind::PointerClick, data); }
    void OnSelect(const Ref<BaseEventData>& data) override { Execute(Kind::Select, data); }
    void OnDeselect(const Ref<BaseEventData>& data) override { Execute(Kind::Deselect, data); }
    void OnScroll(const Ref<PointerEventData>& data) override { Execute(Kind::Scroll, data); }
    void OnMove(const Ref<AxisEventData>& data) override { Execute(Kind::Move, data); }
    void OnUpdateSelected(const Ref<BaseEventData>& data) override { Execute(Kind::UpdateSelected, data); }
    void OnInitializePotentialDrag(const Ref<PointerEventData>& data) override {
        Execute(Kind::InitializePotentialDrag, data);
    }
    void OnBeginDrag(const Ref<PointerEventData>& data) override { Execute(Kind::BeginDrag, data); }
    void OnEndDrag(const Ref<PointerEventData>& data) override { Execute(Kind::EndDrag, data); }
    void OnSubmit(const Ref<BaseEventData>& data) override { Execute(Kind::Submit, data); }
    void OnCancel(const Ref<BaseEventData>& data) override { Execute(Kind::Cancel, data); }

private:
    using Kind = EventTriggerType;
    void Execute(EventTriggerType id, const Ref<BaseEventData>& eventData);
};

} // namespace UlmarEngine::EventSystems
