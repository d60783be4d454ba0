#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

class UIPopupList;
class UIProgressBar;
class UIToggle;

/// Keeps the state of the popup list, toggle or slider beside it in the preferences, and restores it when enabled.
/// Without any of those, it stores the name of the toggle below it that is on when it is disabled.
class UISavedOption : public ScriptBehaviour {
public:
    static void Describe(Description<UISavedOption>& type);

    String keyName = ""; ///< if empty, the key is derived from the game object's name

    // These store the value of the current popup list, toggle or progress bar.
    void SaveSelection();
    void SaveState();
    void SaveProgress();

private:
    String key() const;
    void Awake();
    void OnEnable();
    void OnDisable();

    Ref<UIPopupList> mList;
    Ref<UIToggle> mCheck;
    Ref<UIProgressBar> mSlider;
};

} // namespace UlmarEngine::Brix
