/*
 * Declares a component that repeats the events of its game object on another one. Each private
 * handler pairs a public flag with a message name and leaves the decision to Forward.
 */
#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

/// Passes the chosen events of this game object on to another, unchanged.
class UIForwardEvents : public ScriptBehaviour {
public:
    static void Describe(Description<UIForwardEvents>& type);

    Ref<GameObject> target;
    // The flags differ from the handlers only in the case of the first letter. All start out
    // false, so a new component forwards nothing.
    bool onHover = false, onPress = false, onClick = false, onDoubleClick = false, onSelect = false;
    bool onDrag = false, onDrop = false, onSubmit = false, onScroll = false;

private:
    void OnHover(bool isOver) { Forward(onHover, "OnHover", isOver); }
    void OnPress(bool pressed) { Forward(onPress, "OnPress", pressed); }
    void OnClick() { Forward(onClick, "OnClick"); }
    void OnDoubleClick() { Forward(onDoubleClick, "OnDoubleClick"); }
    void OnSelect(bool selected) { Forward(onSelect, "OnSelect", selected); }
    void OnDrag(Vector2 delta) { Forward(onDrag, "OnDrag", delta); }
    void OnDrop(const Ref<GameObject>& go) { Forward(onDrop, "OnDrop", go); }
    void OnSubmit() { Forward(onSubmit, "OnSubmit"); }
    void OnScroll(float delta) { Forward(onScroll, "OnScroll", delta); }

    void Forward(bool isChosen, const char* message, const Value& argument = {});

    // Holds views, not copies, so Forward must be given names that outlive the call, as the string
    // literals above do.
    List<std::string_view> mForwarding; ///< the messages that are being forwarded
};

} // namespace UlmarEngine::Brix
