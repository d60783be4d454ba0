#pragma once
#include "ScriptApi/Events/UlmarEvent.h"
#include "ScriptApi/UI/Controls/DirectedSelectable.h"

namespace UlmarEngine::UI {

/// A value between two limits, shown by a fill, a handle or both. Their anchors are moved inside their parents.
class Slider : public DirectedSelectable {
public:
    static void Describe(Description<Slider>& type);
    class SliderEvent : public Events::UlmarEvent<float> {
    public:
        static void Describe(Description<SliderEvent>& type);
    };

    /// If it has an Image of type Filled, that gets the fill amount instead.
    Ref<RectTransform> fillRect() const { return m_FillRect; }
    void SetFillRect(const Ref<RectTransform>& rect) { SetRect(m_FillRect, rect); }
    Ref<RectTransform> handleRect() const { return m_HandleRect; }
    void SetHandleRect(const Ref<RectTransform>& rect) { SetRect(m_HandleRect, rect); }

    float minValue() const { return m_MinValue; }
    void SetMinValue(float value);
    float maxValue() const { return m_MaxValue; }
    void SetMaxValue(float value);
    bool wholeNumbers() const { return m_WholeNumbers; }
    void SetWholeNumbers(bool whole);
    float value() const override { return m_WholeNumbers ? Mathf::Round(m_Value) : m_Value; }
    float normalizedValue() const; ///< from 0 to 1
    void SetNormalizedValue(float fraction) { SetValue(Mathf::Lerp(m_MinValue, m_MaxValue, fraction)); }
    Ref<SliderEvent> onValueChanged() const { return m_OnValueChanged; }
    void SetOnValueChanged(const Ref<SliderEvent>& event) { m_OnValueChanged = event; }

    void OnPointerDown(const Ref<PointerEventData>& eventData) override; ///< a press beside the handle moves it there
    void OnDrag(const Ref<PointerEventData>& eventData) override;

protected:
    void OnEnable() override;
    void Set(float input, bool sendCallback) override;
    float stepSize() const override;
    void UpdateVisuals() override;

private:
    void SetRect(Ref<RectTransform>& current, const Ref<RectTransform>& rect);
    void ApplyLimits(bool sendCallback);
    void UpdateCachedReferences();
    void UpdateDrag(const PointerEventData& eventData, const Ref<Camera>& cam);

    Ref<RectTransform> m_FillRect, m_HandleRect;
    float m_MinValue = 0, m_MaxValue = 1;
    bool m_WholeNumbers = false;
    float m_Value = 1;
    Ref<SliderEvent> m_OnValueChanged = New<SliderEvent>();
    Ref<Image> m_FillImage;
    Ref<RectTransform> m_FillContainerRect, m_HandleContainerRect;
};

} // namespace UlmarEngine::UI
