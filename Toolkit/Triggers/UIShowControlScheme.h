#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

/// Keeps a game object active only while input comes by the chosen means: a hint at a controller's button, say.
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
