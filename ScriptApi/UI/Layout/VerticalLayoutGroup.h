#pragma once
#include "ScriptApi/UI/Layout/HorizontalOrVerticalLayoutGroup.h"

namespace UlmarEngine::UI {

/// Lays its children out in a column, from top to bottom.
class VerticalLayoutGroup : public HorizontalOrVerticalLayoutGroup {
public:
    static void Describe(Description<VerticalLayoutGroup>& type);

    void CalculateLayoutInputHorizontal() override;
    void CalculateLayoutInputVertical() override { CalcAlongAxis(1, true); }
    void SetLayoutHorizontal() override { SetChildrenAlongAxis(0, true); }
    void SetLayoutVertical() override { SetChildrenAlongAxis(1, true); }
};

} // namespace UlmarEngine::UI
