/*
 * Stores optional layout sizes for one rectangle and answers the layout system's queries from
 * plain fields. The getters return what was set, without any calculation, and the setters queue a
 * rebuild when something changes. Enabling, disabling, reparenting and animation queue one too, as
 * each can alter what the surrounding layout reads.
 */
#pragma once
#include "ScriptApi/EventSystems/UIBehaviour.h"
#include "ScriptApi/UI/Layout/LayoutInterfaces.h"

namespace UlmarEngine::UI {

/// Overrides the sizes that the other layout elements on the same game object ask for. Negative values override
/// nothing.
class LayoutElement : public EventSystems::UIBehaviour, public ILayoutElement, public ILayoutIgnorer {
public:
    static void Describe(Description<LayoutElement>& type);

    bool ignoreLayout() const override { return m_IgnoreLayout; }
    void SetIgnoreLayout(bool ignore);
    float minWidth() const override { return m_MinWidth; }
    void SetMinWidth(float width) { SetSize(m_MinWidth, width); }
    float minHeight() const override { return m_MinHeight; }
    void SetMinHeight(float height) { SetSize(m_MinHeight, height); }
    float preferredWidth() const override { return m_PreferredWidth; }
    void SetPreferredWidth(float width) { SetSize(m_PreferredWidth, width); }
    float preferredHeight() const override { return m_PreferredHeight; }
    void SetPreferredHeight(float height) { SetSize(m_PreferredHeight, height); }
    float flexibleWidth() const override { return m_FlexibleWidth; }
    void SetFlexibleWidth(float share) { SetSize(m_FlexibleWidth, share); }
    float flexibleHeight() const override { return m_FlexibleHeight; }
    void SetFlexibleHeight(float share) { SetSize(m_FlexibleHeight, share); }

    // If a text with priority 0 asks for a minimum width of 80 and this element for 50, the result
    // is 50, although it is smaller. With -1 here, the 80 of the text stands.
    int32_t layoutPriority() const override { return 1; } ///< overrides images, texts and layout groups, which have 0
    // The sizes are fixed numbers, so the calculation passes have nothing to do here.
    void CalculateLayoutInputHorizontal() override {}
    void CalculateLayoutInputVertical() override {}

protected:
    void SetDirty();
    void OnEnable() override { SetDirty(); }
    void OnDisable() override;
    // Runs while the rectangle still has its old parent, so the layout it leaves is queued. The
    // next method does the same for the layout it joins.
    void OnBeforeTransformParentChanged() override { SetDirty(); }
    void OnTransformParentChanged() override { SetDirty(); }
    void OnDidApplyAnimationProperties() override { SetDirty(); }

private:
    void SetSize(float& current, float value);

    bool m_IgnoreLayout = false;
    // The negative default leaves a new component without effect. Zero is different: it counts as
    // a specified size and overrides elements of lower priority.
    float m_MinWidth = kNoLayoutValue, m_MinHeight = kNoLayoutValue;
    float m_PreferredWidth = kNoLayoutValue, m_PreferredHeight = kNoLayoutValue;
    float m_FlexibleWidth = kNoLayoutValue, m_FlexibleHeight = kNoLayoutValue;
};

} // namespace UlmarEngine::UI
