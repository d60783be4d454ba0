#pragma once
#include "ScriptApi/Events/UlmarEvent.h"
#include "ScriptApi/UI/Controls/DirectedSelectable.h"

namespace UlmarEngine::UI {

/// A value from 0 to 1, shown by a handle that covers a part of its parent. While a press beside the handle lasts, the
/// handle moves towards the pointer by its own size each frame.
class Scrollbar : public DirectedSelectable, public EventSystems::IBeginDragHandler {
public:
    static void Describe(Description<Scrollbar>& type);
    class ScrollEvent : public Events::UlmarEvent<float> {
    public:
        static void Describe(Description<ScrollEvent>& type);
    };

    Ref<RectTransform> handleRect() const { return m_HandleRect; }
    void SetHandleRect(const Ref<RectTransform>& rect);
    float value() const override;
    float size() const { return m_Size; } ///< size of the handle, as a fraction of its parent
    void SetSize(float size);
    int32_t numberOfSteps() const { return m_NumberOfSteps; } ///< below 2, the handle moves continuously
    void SetNumberOfSteps(int32_t steps);
    Ref<ScrollEvent> onValueChanged() const { return m_OnValueChanged; }
    void SetOnValueChanged(const Ref<ScrollEvent>& event) { m_OnValueChanged = event; }

    void OnPointerDown(const Ref<PointerEventData>& eventData) override;
    void OnPointerUp(const Ref<PointerEventData>& eventData) override;
    void OnBeginDrag(const Ref<PointerEventData>& eventData) override;
    void OnDrag(const Ref<PointerEventData>& eventData) override;

protected:
    void OnEnable() override;
    void OnDisable() override;
    void Set(float input, bool sendCallback) override;
    float stepSize() const override;
    void UpdateVisuals() override;

private:
    void UpdateCachedReferences() { m_ContainerRect = GetContainerOf(m_HandleRect); }
    bool IsOverHandle(const PointerEventData& eventData) const;
    Coroutine ClickRepeat(Ref<PointerEventData> eventData);
    void PageTowards(const PointerEventData& eventData);
    void UpdateDrag(const PointerEventData& eventData);

    Ref<RectTransform> m_HandleRect;
    float m_Value = 1; // not rounded to a step
    float m_Size = 0.2f;
    int32_t m_NumberOfSteps = 0;
    Ref<ScrollEvent> m_OnValueChanged = New<ScrollEvent>();
    Ref<RectTransform> m_ContainerRect;
    Coroutine m_PointerDownRepeat;
    bool isPointerDownAndNotDragging = false;
};

} // namespace UlmarEngine::UI
