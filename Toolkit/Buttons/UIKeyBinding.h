#pragma once
#include "ScriptApi/Input/KeyCode.h"
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

/// Lets a key press and click this game object as a touch would, or select it. The key is ignored while text is being
/// typed, and when it presses the control that a keyboard or pad has highlighted. If a dialogue covers the object, a
/// binding of the same key in the dialogue takes its place.
class UIKeyBinding : public ScriptBehaviour {
public:
    static void Describe(Description<UIKeyBinding>& type);

    enum class Action { PressAndClick, Select, All };
    enum class Modifier { Any, Shift, Control, Alt, None };

    KeyCode keyCode = KeyCode::None;
    Modifier modifier = Modifier::Any; ///< must be held as the key goes down, not as it goes up
    Action action = Action::PressAndClick;

    static bool IsBound(KeyCode key); ///< true if an enabled binding has that key

protected:
    virtual void OnEnable() { mList.Add(this); }
    virtual void OnDisable() { mList.Remove(this); }
    virtual void Start();
    virtual void OnSubmit();
    virtual bool IsModifierActive();
    virtual void Update();
    virtual void OnBindingPress(bool pressed);
    virtual void OnBindingClick();

private:
    bool IsReplaced();
    void SelectOnRelease();

    static inline List<Ref<UIKeyBinding>> mList;
    bool mIgnoreUp = false; ///< the key has submitted the input field, so its release must not select the field again
    bool mIsInput = false;
    bool mPress = false;    ///< the key went down while the binding was listening
    bool mWasTaken = false; ///< in the previous frame, the keys belonged to an input field or a popup list
};

} // namespace UlmarEngine::Brix
