#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

/// Activates a game object only while the chosen input devices are used: a hint at a controller's button, for example.
class UIShowControlScheme : public ScriptBehaviour {
public:
    static void Describe(Description<UIShowControlScheme>& type);

    Ref<GameObject> target;
    bool mouse = false, touch = false, controller = true;

private:
    void OnEnable();
    void OnDisable();
    void OnScheme();
};

} // namespace UlmarEngine::Brix
