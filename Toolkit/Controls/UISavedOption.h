#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

class UIPopupList;
class UIProgressBar;
class UIToggle;

/// Keeps the state of the popup list, toggle or slider beside it in the preferences, and restores it when enabled.
/// Without any of those it keeps which of the toggles below it is on, by name, as of the moment it is disabled.
class UISavedOption : public ScriptBehaviour {
public:
    static void Describe(Description<UISavedOption>& type);

    String keyName = ""; ///< when empty, a key is made of the game object's name

    // Each stores the value of its class's current control.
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
