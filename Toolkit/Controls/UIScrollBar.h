#pragma once
#include "Toolkit/Controls/UISlider.h"

namespace UlmarEngine::Brix {

/// A slider whose foreground is a bar that covers a part of the track and moves along it.
class UIScrollBar : public UISlider {
public:
    static void Describe(Description<UIScrollBar>& type);

    float scrollValue() const { return value(); }
    void SetScrollValue(float value) { SetValue(value); }
    float barSize() const { return mSize; } ///< the bar's length as a fraction of the track
    void SetBarSize(float size);

    void ForceUpdate() override;

protected:
    void Upgrade() override;
    void OnStart() override;
    float LocalToValue(const Vector2& localPos) override;

    float mSize = 1;

    // Settings of older scenes.
    float mScroll = 0;
    Direction mDir = Direction::Upgraded;
};

} // namespace UlmarEngine::Brix
