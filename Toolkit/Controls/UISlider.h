#pragma once
#include "Toolkit/Controls/UIProgressBar.h"

namespace UlmarEngine::Brix {

/// A progress bar that is dragged: by its track, which makes the value jump to the pointer, or by its thumb.
class UISlider : public UIProgressBar {
public:
    static void Describe(Description<UISlider>& type);

    float sliderValue() const { return value(); }
    void SetSliderValue(float value) { SetValue(value); }
    bool inverted() const { return isInverted(); }
    void SetInverted(bool) {} ///< has no effect: the fill direction decides
    bool isColliderEnabled() const;

    void OnPan(Vector2 delta) override;

protected:
    void Upgrade() override;
    void OnStart() override;
    void ListenToHandle(const Ref<GameObject>& handle);
    void OnPressBackground(const Ref<GameObject>& go, bool isPressed);
    void OnDragBackground(const Ref<GameObject>& go, Vector2 delta);
    void OnPressForeground(const Ref<GameObject>& go, bool isPressed);
    void OnDragForeground(const Ref<GameObject>& go, Vector2 delta);

    // Settings of older scenes.
    enum class Direction { Horizontal, Vertical, Upgraded };
    Ref<Transform> foreground;
    float rawValue = 1;
    Direction direction = Direction::Upgraded;
    bool mInverted = false;

private:
    float GetPointerValue();
};

} // namespace UlmarEngine::Brix
