#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

/// Activates or deactivates a game object when this one is clicked.
class UIButtonActivate : public ScriptBehaviour {
public:
    static void Describe(Description<UIButtonActivate>& type);

    Ref<GameObject> target;
    bool state = true;

private:
    void OnClick();
};

} // namespace UlmarEngine::Brix
