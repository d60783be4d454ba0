#pragma once
#include "Toolkit/Controls/ToggleFollower.h"

namespace UlmarEngine::Brix {

/// Activates and deactivates game objects as the toggle beside it changes: the pages behind tabs, say.
class UIToggledObjects : public ToggleFollower<GameObject> {
public:
    static void Describe(Description<UIToggledObjects>& type) { DescribeFollower(type, "UIToggledObjects"); }
};

} // namespace UlmarEngine::Brix
