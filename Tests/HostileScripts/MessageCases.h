#pragma once
#include "Tests/HostileScripts/HostileScript.h"
#include "Tests/Support/PackedGame.h"

namespace UlmarEngine::Hostile {

/// A running level.
struct LevelRun {
    PackedGame& game;
    Ref<HostileScript> leader;
    const bool& wasReceived; // the message that the case waits for
};

/// A way to make the leader of a level receive a message.
struct MessageCase {
    const char* message;
    const char* level;
    void (*trigger)(LevelRun&) = nullptr; // called after two frames; null if the level alone causes the message
    const char* variant = "";             // distinguishes cases with the same message and level
};
std::vector<MessageCase> GetMessageCases();
std::vector<MessageCase> GetNetworkMessageCases();

void EndNetworkSessions();

} // namespace UlmarEngine::Hostile
