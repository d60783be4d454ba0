#pragma once
#include "ScriptApi/Script.h"

namespace UlmarEngine::UI {

/// Names of the animator triggers that stand for a selectable's states.
class AnimationTriggers : public ScriptObject {
public:
    static void Describe(Description<AnimationTriggers>& type);
    static constexpr const char *kDefaultNormalAnimName = "Normal", *kDefaultSelectedAnimName = "Highlighted",
                                *kDefaultPressedAnimName = "Pressed", *kDefaultDisabledAnimName = "Disabled";

    String normalTrigger = kDefaultNormalAnimName;
    String highlightedTrigger = kDefaultSelectedAnimName;
    String pressedTrigger = kDefaultPressedAnimName;
    String disabledTrigger = kDefaultDisabledAnimName;
};

} // namespace UlmarEngine::UI
