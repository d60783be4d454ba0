#pragma once
#include "Tests/HostileScripts/Rogue.h"
#include "Tests/Support/PackedGame.h"

namespace UlmarEngine::Hostile {

/// A level that is being played.
struct Performance {
    PackedGame& game;
    Ref<Rogue> leader;
    const bool& wasHeard;
};

/// One way in which a message comes to the leader of a level.
struct Occasion {
    const char* message;
    const char* stage;
    void (*provoke)(Performance&) = nullptr; // after two frames; without it, the message comes by itself
    const char* variant = "";                // tells apart those that are alike in message and stage
};
std::vector<Occasion> GetOccasions();
std::vector<Occasion> GetNetworkOccasions();

void EndNetworkSessions();

} // namespace UlmarEngine::Hostile
