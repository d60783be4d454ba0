#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

/// Does nothing. Older scenes have it beside an input field.
class UIInputOnGUI : public ScriptBehaviour {
public:
    static void Describe(Description<UIInputOnGUI>& type) { type.Class<ScriptBehaviour>("UIInputOnGUI"); }
};

} // namespace UlmarEngine::Brix
