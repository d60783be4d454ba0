#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

/// A handler for a slider's onChange, which speeds up the tweens here and below.
class Tutorial5 : public ScriptBehaviour {
public:
    static void Describe(Description<Tutorial5>& type);

    void SetDurationToCurrentProgress();
};

} // namespace UlmarEngine::Brix
