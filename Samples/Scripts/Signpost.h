#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

/// Leads to another level when the screen is touched.
class Signpost : public UlmarEngine::ScriptBehaviour {
public:
    static void Describe(UlmarEngine::Description<Signpost>& type);

    UlmarEngine::String nextLevel;

private:
    void Update();
};
