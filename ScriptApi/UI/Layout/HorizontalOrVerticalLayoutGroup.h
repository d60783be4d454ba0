#pragma once
#include "ScriptApi/UI/Layout/LayoutGroup.h"

namespace UlmarEngine::UI {

/// Stacks its children along one axis. They grow in step from their minimum to their preferred sizes; room beyond that
/// goes to the flexible ones.
class HorizontalOrVerticalLayoutGroup : public LayoutGroup {
public:
    static void Describe(Description<HorizontalOrVerticalLayoutGroup>& type);

    float spacing() const { return m_Spacing; }
    void SetSpacing(float spacing) { SetProperty(m_Spacing, spacing); }
    // If true, every child counts as flexible on that axis.
    bool childForceExpandWidth() const { return m_ChildForceExpandWidth; }
    void SetChildForceExpandWidth(bool expand) { SetProperty(m_ChildForceExpandWidth, expand); }
    bool childForceExpandHeight() const { return m_ChildForceExpandHeight; }
    void SetChildForceExpandHeight(bool expand) { SetProperty(m_ChildForceExpandHeight, expand); }

protected:
    void CalcAlongAxis(int axis, bool isVertical);
    void SetChildrenAlongAxis(int axis, bool isVertical);

private:
    struct Sizes {
        float min, preferred, flexible;
    };
    Sizes GetChildSizes(const Ref<RectTransform>& child, int axis) const;
    void AlignChildren(int axis);
    void StackChildren(int axis);

    float m_Spacing = 0;
    bool m_ChildForceExpandWidth = true, m_ChildForceExpandHeight = true;
};

} // namespace UlmarEngine::UI
