#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

/// In a window the mouse's left button is a finger. Where there is a mouse, this has the event camera beside it read
/// that instead, which brings hovering, the wheel and the other buttons.
class PreferMouse : public UlmarEngine::ScriptBehaviour {
public:
    static void Describe(UlmarEngine::Description<PreferMouse>& type);

private:
    void Start();
};
