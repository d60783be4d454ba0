#pragma once
#include "Tests/HostileScripts/HostileScript.h"

namespace UlmarEngine::Hostile {

/// Something that a script does to an object near it. Does nothing if that object was destroyed.
struct Action {
    std::string name; // such as "DestroyAtOnce_Parent"
    std::function<void(HostileScript& script)> run;
};
const std::vector<Action>& GetActions();

} // namespace UlmarEngine::Hostile
