#pragma once
#include "Toolkit/Controls/ToggleFollower.h"

namespace UlmarEngine::Brix {

/// Enables and disables components as the toggle beside it changes.
class UIToggledComponents : public ToggleFollower<ScriptBehaviour> {
public:
    static void Describe(Description<UIToggledComponents>& type) { DescribeFollower(type, "UIToggledComponents"); }
};

} // namespace UlmarEngine::Brix
