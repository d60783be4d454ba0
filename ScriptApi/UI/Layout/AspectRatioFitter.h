#pragma once
#include "ScriptApi/EventSystems/UIBehaviour.h"
#include "ScriptApi/Object/DrivenRectTransformTracker.h"
#include "ScriptApi/UI/Layout/LayoutInterfaces.h"

namespace UlmarEngine::UI {

/// Keeps its rectangle at a ratio of width to height. It resizes immediately, not in the layout passes.
class AspectRatioFitter : public EventSystems::UIBehaviour, public ILayoutSelfController {
public:
    static void Describe(Description<AspectRatioFitter>& type);
    enum class AspectMode { None, WidthControlsHeight, HeightControlsWidth, FitInParent, EnvelopeParent };

    AspectMode aspectMode() const { return m_AspectMode; }
    void SetAspectMode(AspectMode mode);
    float aspectRatio() const { return m_AspectRatio; } ///< width / height; with 0 or less, nothing is resized
    void SetAspectRatio(float ratio);
    void SetLayoutHorizontal() override {}
    void SetLayoutVertical() override {}

protected:
    void SetDirty() { UpdateRect(); }
    void OnEnable() override { SetDirty(); }
    void OnDisable() override;
    void OnRectTransformDimensionsChange() override { UpdateRect(); }
    void OnDidApplyAnimationProperties() override { SetDirty(); }

private:
    const Ref<RectTransform>& rectTransform();
    void UpdateRect();
    void FitToParent();
    Vector2 GetParentSize();
    float GetSizeDeltaToProduceSize(float size, int axis);

    AspectMode m_AspectMode = AspectMode::None;
    float m_AspectRatio = 1;
    Ref<RectTransform> m_Rect;
    DrivenRectTransformTracker m_Tracker;
};

} // namespace UlmarEngine::UI
