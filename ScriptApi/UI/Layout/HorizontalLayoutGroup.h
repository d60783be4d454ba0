#pragma once
#include "ScriptApi/UI/Layout/HorizontalOrVerticalLayoutGroup.h"

namespace UlmarEngine::UI {

/// Lays its children out in a row, from left to right.
class HorizontalLayoutGroup : public HorizontalOrVerticalLayoutGroup {
public:
    static void Describe(Description<HorizontalLayoutGroup>& type);

    void CalculateLayoutInputHorizontal() override;
    void CalculateLayoutInputVertical() override { CalcAlongAxis(1, false); }
    void SetLayoutHorizontal() override { SetChildrenAlongAxis(0, false); }
    void SetLayoutVertical() override { SetChildrenAlongAxis(1, false); }
};

} // namespace UlmarEngine::UI
