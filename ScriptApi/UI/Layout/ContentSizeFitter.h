/*
 * Declares a component that separates requesting a layout from carrying it out: setters and engine
 * events end in a rebuild request, and the two public SetLayout overrides change the size.
 */
#pragma once
#include "ScriptApi/EventSystems/UIBehaviour.h"
#include "ScriptApi/Object/DrivenRectTransformTracker.h"
#include "ScriptApi/UI/Layout/LayoutInterfaces.h"

namespace UlmarEngine::UI {

/// Resizes its rectangle to the minimum or preferred size of the layout elements on the same game object.
class ContentSizeFitter : public EventSystems::UIBehaviour, public ILayoutSelfController {
public:
    static void Describe(Description<ContentSizeFitter>& type);
    enum class FitMode { Unconstrained, MinSize, PreferredSize };

    FitMode horizontalFit() const { return m_HorizontalFit; }
    void SetHorizontalFit(FitMode fit);
    FitMode verticalFit() const { return m_VerticalFit; }
    void SetVerticalFit(FitMode fit);
    void SetLayoutHorizontal() override;
    void SetLayoutVertical() override { HandleSelfFittingAlongAxis(1); }

protected:
    void SetDirty();
    void OnEnable() override { SetDirty(); }
    void OnDisable() override;
    // The fitter's own resizing can arrive here as well. It asks for a rebuild instead of sizing
    // again on the spot.
    void OnRectTransformDimensionsChange() override { SetDirty(); }

private:
    const Ref<RectTransform>& rectTransform();
    void HandleSelfFittingAlongAxis(int axis);

    // With both axes unconstrained, a new component leaves the rectangle's size alone.
    FitMode m_HorizontalFit = FitMode::Unconstrained, m_VerticalFit = FitMode::Unconstrained;
    // Filled by the first call of rectTransform().
    Ref<RectTransform> m_Rect;
    DrivenRectTransformTracker m_Tracker;
};

} // namespace UlmarEngine::UI
