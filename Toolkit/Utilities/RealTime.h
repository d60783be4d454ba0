#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "ScriptApi/Services/Time.h"

namespace UlmarEngine::Brix {

/// The clock for what goes on while the game is paused: seconds that ignore the time scale.
class RealTime : public ScriptBehaviour {
public:
    static void Describe(Description<RealTime>& type) { type.Class<ScriptBehaviour>("RealTime"); }

    static float time() { return Time::unscaledTime(); }
    static float deltaTime() { return Time::unscaledDeltaTime(); }
};

} // namespace UlmarEngine::Brix
