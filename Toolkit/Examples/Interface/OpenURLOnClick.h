#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

/// Opens the link that is clicked in the label beside it.
class OpenURLOnClick : public ScriptBehaviour {
public:
    static void Describe(Description<OpenURLOnClick>& type);

private:
    void OnClick();
};

} // namespace UlmarEngine::Brix
