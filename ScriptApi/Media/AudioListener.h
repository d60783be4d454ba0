#pragma once
#include "ScriptApi/Object/Behaviour.h"

namespace UlmarEngine {

/// The game is heard from its place.
class AudioListener : public Behaviour {
public:
    static void Describe(Description<AudioListener>& type) { type.Class<Behaviour>("UlmarEngine.AudioListener"); }
};

} // namespace UlmarEngine
