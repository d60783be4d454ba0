#pragma once

/// Enumerations of tweens, animations and the components that trigger them. Scenes store their values.
namespace UlmarEngine::Brix::AnimationOrTween {

/// The event that starts a play. OnHover, OnPress, OnActivate and OnSelect have a state: they play forward if it is
/// true, and backward if it is false. Their variants react to one state only. OnActivate is the change of a toggle.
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

/// How a play treats an inactive target.
enum class EnableCondition { DoNothing, EnableThenPlay, IgnoreDisabledState };

/// The direction after which the target is deactivated, with the values of Direction.
enum class DisableCondition { DisableAfterReverse = -1, DoNotDisable = 0, DisableAfterForward = 1 };

} // namespace UlmarEngine::Brix::AnimationOrTween
