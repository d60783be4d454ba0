#pragma once
#include "Toolkit/Layout/ContainerFollower.h"

namespace UlmarEngine::Brix {

class UIPanel;
class UISprite;

/// Sizes its object's widget or panel, or else scales the object, to a share of a container or of a camera's view.
class UIStretch : public ContainerFollower {
public:
    static void Describe(Description<UIStretch>& type);

    enum class Style { None, Horizontal, Vertical, Both, BasedOnHeight, FillKeepingRatio, FitInternalKeepingRatio };

    Style style = Style::None;
    Vector2 relativeSize{1, 1}; ///< as fractions of the container's size
    Vector2 initialSize{1, 1};  ///< the proportions that the last two styles keep
    Vector2 borderPadding;      ///< subtracted from the size

private:
    void Awake() override;
    bool IsFree() const override;
    void Follow() override;
    Vector2 GetSizeIn(const Vector2& room) const;
    void Apply(const Vector2& size);

    Ref<UIWidget> mWidget;
    Ref<UISprite> mSprite;
    Ref<UIPanel> mPanel;
};

} // namespace UlmarEngine::Brix
