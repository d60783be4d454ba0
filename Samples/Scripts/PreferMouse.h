#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

/// In a window the mouse's buttons are fingers. Where there is a mouse, this has the event camera beside it read that
/// instead, which brings hovering and the wheel.
class PreferMouse : public UlmarEngine::ScriptBehaviour {
public:
    static void Describe(UlmarEngine::Description<PreferMouse>& type);

private:
    void Start();
};
