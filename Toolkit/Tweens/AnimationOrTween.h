#pragma once

/// What tweens, animations and the components that trigger them have in common. Scenes store the numbers.
namespace UlmarEngine::Brix::AnimationOrTween {

/// The event that starts a play. OnHover, OnPress, OnActivate and OnSelect play forward when the event says true and
/// backward when it says false; the others answer one half only. OnActivate is the change of a toggle.
enum class Trigger {
    OnClick,
    OnHover,
    OnPress,
    OnHoverTrue,
    OnHoverFalse,
    OnPressTrue,
    OnPressFalse,
    OnActivate,
    OnActivateTrue,
    OnActivateFalse,
    OnDoubleClick,
    OnSelect,
    OnSelectTrue,
    OnSelectFalse
};

enum class Direction { Reverse = -1, Toggle = 0, Forward = 1 };

/// What a play does about an inactive target.
enum class EnableCondition { DoNothing, EnableThenPlay, IgnoreDisabledState };

/// After which direction the target is deactivated. The numbers are those of Direction.
enum class DisableCondition { DisableAfterReverse = -1, DoNotDisable = 0, DisableAfterForward = 1 };

} // namespace UlmarEngine::Brix::AnimationOrTween
