#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

/// Rocks on the swell, which runs across the harbour.
class Afloat : public UlmarEngine::ScriptBehaviour {
public:
    static void Describe(UlmarEngine::Description<Afloat>& type);

    float degrees = 3; ///< the largest tilt to either side

private:
    void Update();
};
