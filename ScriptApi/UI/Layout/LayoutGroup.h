#pragma once
#include "ScriptApi/EventSystems/UIBehaviour.h"
#include "ScriptApi/Graphics/TextGenerationSettings.h"
#include "ScriptApi/IMGUI/RectOffset.h"
#include "ScriptApi/Object/DrivenRectTransformTracker.h"
#include "ScriptApi/UI/Layout/LayoutInterfaces.h"

namespace UlmarEngine::UI {

/// Base class of layouts, which size and place their children. A group is itself a layout element that asks for the
/// room its children need, so groups can be nested. Axis 0 runs from left to right, axis 1 from top to bottom.
class LayoutGroup : public EventSystems::UIBehaviour, public ILayoutElement, public ILayoutGroup {
public:
    static void Describe(Description<LayoutGroup>& type);

    const Ref<RectOffset>& padding() const; ///< changing its fields triggers no layout: set a new object
    void SetPadding(const Ref<RectOffset>& padding) { SetProperty(m_Padding, padding); }
    TextAnchor childAlignment() const { return m_ChildAlignment; } ///< used if the children don't fill the rectangle
    void SetChildAlignment(TextAnchor alignment) { SetProperty(m_ChildAlignment, alignment); }

    void CalculateLayoutInputHorizontal() override; ///< collects the children
    float minWidth() const override { return GetTotalMinSize(0); }
    float preferredWidth() const override { return GetTotalPreferredSize(0); }
    float flexibleWidth() const override { return GetTotalFlexibleSize(0); }
    float minHeight() const override { return GetTotalMinSize(1); }
    float preferredHeight() const override { return GetTotalPreferredSize(1); }
    float flexibleHeight() const override { return GetTotalFlexibleSize(1); }
    int32_t layoutPriority() const override { return 0; }

protected:
    const Ref<RectTransform>& rectTransform() const;
    /// Active children that don't ignore the layout.
    const List<Ref<RectTransform>>& rectChildren() const { return m_RectChildren; }

    float GetTotalMinSize(int axis) const { return m_TotalMinSize[axis]; }
    float GetTotalPreferredSize(int axis) const { return m_TotalPreferredSize[axis]; }
    float GetTotalFlexibleSize(int axis) const { return m_TotalFlexibleSize[axis]; }
    void SetLayoutInputForAxis(float totalMin, float totalPreferred, float totalFlexible, int axis);

    float GetLeadingPadding(int axis) const;
    float GetCombinedPadding(int axis) const;
    /// Returns where a block of that size starts, by childAlignment.
    float GetStartOffset(int axis, float requiredSpaceWithoutPadding) const;
    void SetChildAlongAxis(const Ref<RectTransform>& rect, int axis, float pos, float size);

    template <class T> void SetProperty(T& current, const T& value) {
        if (AreEqual(current, value)) return;
        current = value;
        SetDirty();
    }
    void SetDirty();
    void OnEnable() override { SetDirty(); }
    void OnDisable() override;
    void OnRectTransformDimensionsChange() override;
    void OnDidApplyAnimationProperties() override { SetDirty(); }
    virtual void OnTransformChildrenChanged() { SetDirty(); }

    static constexpr DrivenTransformProperties kDrivenOfChildren = DrivenTransformProperties::Anchors |
                                                                   DrivenTransformProperties::AnchoredPosition |
                                                                   DrivenTransformProperties::SizeDelta;
    DrivenRectTransformTracker m_Tracker;

private:
    bool isRootLayoutGroup() const;

    mutable Ref<RectOffset> m_Padding = New<RectOffset>();
    TextAnchor m_ChildAlignment = TextAnchor::UpperLeft;
    mutable Ref<RectTransform> m_Rect;
    Vector2 m_TotalMinSize, m_TotalPreferredSize, m_TotalFlexibleSize;
    List<Ref<RectTransform>> m_RectChildren;
};

} // namespace UlmarEngine::UI
