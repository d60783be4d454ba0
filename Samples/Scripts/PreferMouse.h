#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

/// In a window the mouse's left button is a finger. Where there is a mouse, this has the event camera beside it read
/// that instead, which brings hovering, the wheel and the other buttons. Who came from the level before by keys or pad
/// finds a button lit.
class PreferMouse : public UlmarEngine::ScriptBehaviour {
public:
    static void Describe(UlmarEngine::Description<PreferMouse>& type);

private:
    void Start();
    void OnDestroy();

    static inline bool s_UsedKeys = false; ///< a keyboard or pad was in use when the last level ended
};
