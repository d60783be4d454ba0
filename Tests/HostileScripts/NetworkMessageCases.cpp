/*
 * Makes the leader of a level receive network messages by letting the engine talk to a Remote peer
 * within the same test. A trigger starts the engine's side as server, client or asker of a master
 * server; PlayWith then alternates frames and polls of the peer until the awaited message arrives.
 * The peer picks its replies by message ID, so a handshake advances packet by packet. The plain
 * server start needs no peer.
 */
#include "Tests/Network/Remote.h"

#include "Tests/HostileScripts/MessageCases.h"

namespace UlmarEngine::Hostile {
namespace {
/// Runs frames until the message was received. The remote peer answers each packet.
void PlayWith(Remote& remote, LevelRun& run, const std::function<void(const Packet&)>& answer) {
    remote.serve = answer;
    const auto step = [&] {
        run.game.RunFrames();
        remote.Poll();
    };
    RunUntil(
        step, [&] { return run.wasReceived; }, 20);
}

void Serve(LevelRun&) { GetNetworkManager().InitializeServer(2, 0); }

/// Starts a server that a player joins. `then` runs once he has joined.
void ServePlayer(LevelRun& run, void (*then)(Remote& player, PeerAddress server)) {
    // The server has to be started before its port can be read for the player's address.
    Serve(run);
    const PeerAddress server = PeerAddress::FromText("localhost", GetNetworkManager().GetOwnPort());
    Remote player;
    player.Connect(server);
    PlayWith(player, run, [&](const Packet& packet) {
        // Joining takes two steps: the accepted connection is answered with an init request, and
        // only the initialization that comes back sets off `then`.
        if (GetMessageID(packet.data) == kConnectionAccepted) player.Tell(MakeMessage(ClientInitRequest, 1), server);
        if (GetMessageID(packet.data) == ClientInitialization) then(player, server);
    });
}
void LetPlayerJoin(LevelRun& run) {
    ServePlayer(run, [](Remote&, PeerAddress) {});
}
void LetPlayerLeave(LevelRun& run) {
    ServePlayer(run, [](Remote& player, PeerAddress server) { player.CloseConnection(server); });
}
void LetPlayerInstantiate(LevelRun& run) {
    ServePlayer(run, [](Remote& player, PeerAddress server) { player.Tell(MakeInstantiateCall({1}), server); });
}

template <bool isSentAway> void JoinServer(LevelRun& run) {
    Remote server;
    GetNetworkManager().Connect("127.0.0.1", server.GetAddress().port);
    PlayWith(server, run, [&](const Packet& packet) {
        if (GetMessageID(packet.data) != ClientInitRequest) return;
        // The initialization goes out before the connection may be closed, so a client that is
        // sent away has been told of its joining first.
        server.Tell(MakeMessage(ClientInitialization, 1, 0, 3, 50, INT32_MAX, 4, 5), packet.sender);
        if (isSentAway) server.CloseConnection(packet.sender);
    });
}

// The two passwords must differ, or the connection would not be refused.
void GuessPassword(LevelRun& run) {
    Remote server;
    server.SetIncomingPassword("swordfish");
    GetNetworkManager().Connect("127.0.0.1", server.GetAddress().port, "herring");
    PlayWith(server, run, [](const Packet&) {});
}

// The address must be set before the query. An empty table and then a closed connection answer it,
// so one run serves both the event case and the disconnection case.
void AskMaster(LevelRun& run, Remote& master) {
    GetMasterServerInterface().SetAddress(master.GetAddress());
    GetMasterServerInterface().QueryHostList("boats");
    PlayWith(master, run, [&](const Packet& packet) {
        if (GetMessageID(packet.data) != kDatabaseQuery) return;
        BitStream answer = MakeMessage(kDatabaseTable);
        Database::WriteTable(answer, {});
        master.Tell(answer, packet.sender);
        master.CloseConnection(packet.sender);
    });
}
void AskOpenMaster(LevelRun& run) {
    Remote master;
    AskMaster(run, master);
}
void AskLockedMaster(LevelRun& run) {
    Remote master;
    master.SetIncomingPassword("swordfish");
    AskMaster(run, master);
}
} // namespace

std::vector<MessageCase> GetNetworkMessageCases() {
    return {
        {"OnServerInitialized", "Network", Serve},
        {"OnPlayerConnected", "Network", LetPlayerJoin},
        {"OnPlayerDisconnected", "Network", LetPlayerLeave},
        {"OnSerializeNetworkView", "Network", LetPlayerJoin},
        {"OnNetworkInstantiate", "Network", LetPlayerInstantiate},
        {"OnConnectedToServer", "Network", JoinServer<false>},
        {"OnDisconnectedFromServer", "Network", JoinServer<true>},
        {"OnFailedToConnect", "Network", GuessPassword},
        {"OnMasterServerEvent", "Network", AskOpenMaster},
        {"OnDisconnectedFromMasterServer", "Network", AskOpenMaster},
        {"OnFailedToConnectToMasterServer", "Network", AskLockedMaster},
    };
}

// The triggers return with the engine's own server or connection still open; this ends it.
void EndNetworkSessions() { GetNetworkManager().Disconnect(0, true); }

} // namespace UlmarEngine::Hostile
