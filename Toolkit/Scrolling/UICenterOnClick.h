#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

/// Scrolls its game object to the middle of the view when it is clicked.
class UICenterOnClick : public ScriptBehaviour {
public:
    static void Describe(Description<UICenterOnClick>& type);

private:
    void OnClick();
};

} // namespace UlmarEngine::Brix
