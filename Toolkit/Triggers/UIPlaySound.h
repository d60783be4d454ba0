#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"
namespace UlmarEngine {
class AudioClip;
}

namespace UlmarEngine::Brix {

/// Plays a sound on one kind of event. Beside a disabled button, pointer events play nothing.
class UIPlaySound : public ScriptBehaviour {
public:
    static void Describe(Description<UIPlaySound>& type);

    enum class Trigger { OnClick, OnMouseOver, OnMouseOut, OnPress, OnRelease, Custom, OnEnable, OnDisable };

    Ref<AudioClip> audioClip;
    Trigger trigger = Trigger::OnClick;
    float volume = 1, pitch = 1;

    void Play(); ///< ignores the trigger

private:
    bool canPlay() const;
    void OnEnable();
    void OnDisable();
    void OnHover(bool isOver);
    void OnPress(bool isPressed);
    void OnClick();
    void OnSelect(bool isSelected);
    void PlayOn(Trigger event);

    bool mIsOver = false;   ///< the state of the last hover or press, so that repeated events are silent
    bool mMayClick = false; ///< noted at each press and release, as a click may disable its button
};

} // namespace UlmarEngine::Brix
