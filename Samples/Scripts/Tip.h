#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

/// Gives a control of the widget toolkit a tooltip, in the current language.
class Tip : public UlmarEngine::ScriptBehaviour {
public:
    static void Describe(UlmarEngine::Description<Tip>& type);

    UlmarEngine::String key;

private:
    void OnTooltip(bool show);
};
