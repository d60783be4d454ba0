#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

/// On a button of the widget toolkit: a click leads to a level.
class LevelButton : public UlmarEngine::ScriptBehaviour {
public:
    static void Describe(UlmarEngine::Description<LevelButton>& type);

    UlmarEngine::String level;

private:
    void OnClick();
};
