#pragma once
#include "ScriptApi/Object/Behaviour.h"

namespace UlmarEngine {

/// The position that the game is heard from.
class AudioListener : public Behaviour {
public:
    static void Describe(Description<AudioListener>& type) { type.Class<Behaviour>("UlmarEngine.AudioListener"); }
};

} // namespace UlmarEngine
