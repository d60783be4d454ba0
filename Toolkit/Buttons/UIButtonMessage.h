#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

/// Sends a message by name on one kind of pointer event, with this game object as its argument.
class UIButtonMessage : public ScriptBehaviour {
public:
    static void Describe(Description<UIButtonMessage>& type);

    enum class Trigger { OnClick, OnMouseOver, OnMouseOut, OnPress, OnRelease, OnDoubleClick };

    Ref<GameObject> target; ///< by default this game object
    String functionName;
    Trigger trigger = Trigger::OnClick;
    bool includeChildren = false; ///< also sends to the target's active descendants

private:
    void Start() { mStarted = true; }
    void OnEnable();
    void OnHover(bool isOver) { SendOn(isOver ? Trigger::OnMouseOver : Trigger::OnMouseOut); }
    void OnPress(bool isPressed) { SendOn(isPressed ? Trigger::OnPress : Trigger::OnRelease); }
    void OnSelect(bool isSelected);
    void OnClick() { SendOn(Trigger::OnClick); }
    void OnDoubleClick() { SendOn(Trigger::OnDoubleClick); }
    void SendOn(Trigger event);

    bool mStarted = false;
};

} // namespace UlmarEngine::Brix
