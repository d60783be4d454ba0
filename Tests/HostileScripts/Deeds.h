#pragma once
#include "Tests/HostileScripts/Rogue.h"

namespace UlmarEngine::Hostile {

/// Something that a script does to an object near it. Where that object is gone already, nothing happens.
struct Deed {
    std::string name; // "DestroyAtOnce_Parent"
    std::function<void(Rogue& doer)> commit;
};
const std::vector<Deed>& GetDeeds();

} // namespace UlmarEngine::Hostile
