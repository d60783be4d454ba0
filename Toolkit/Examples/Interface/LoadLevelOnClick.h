#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

/// Loads a level when it is clicked.
class LoadLevelOnClick : public ScriptBehaviour {
public:
    static void Describe(Description<LoadLevelOnClick>& type);

    String levelName;

private:
    void OnClick();
};

} // namespace UlmarEngine::Brix
