/*
 * Provokes network messages for a Performance by setting a Remote peer against the engine's
 * network manager or master server interface. Each trigger but the plain server start builds its
 * peer as a local, opens the connection and passes PlayWith a function that replies to packets.
 * PlayWith runs frames and polls the peer in turn until the message was heard. GetNetworkOccasions
 * ties message names to these triggers, some of which serve two messages.
 */
#include "Tests/Network/Remote.h"

#include "Tests/HostileScripts/Occasions.h"

namespace UlmarEngine::Hostile {
namespace {
/// Until the message was heard, with a peer that answers what it gets.
void PlayWith(Remote& remote, Performance& play, const std::function<void(const Packet&)>& answer) {
    // Set before the first step, so that no poll in the loop runs without this answer.
    remote.serve = answer;
    const auto step = [&] {
        play.game.RunFrames();
        remote.Poll();
    };
    RunUntil(
        step, [&] { return play.wasHeard; }, 20);
}

void Serve(Performance&) { GetNetworkManager().InitializeServer(2, 0); }

/// A player joins, and then does something more.
void ServePlayer(Performance& play, void (*then)(Remote& player, PeerAddress server)) {
    // Starting the server comes first because the player connects to the port that the manager
    // then reports.
    Serve(play);
    const PeerAddress server = PeerAddress::FromText("localhost", GetNetworkManager().GetOwnPort());
    Remote player;
    player.Connect(server);
    PlayWith(player, play, [&](const Packet& packet) {
        // The replies form a chain: connection accepted, init request sent, initialization
        // received, and only then the extra act of the case.
        if (GetMessageID(packet.data) == kConnectionAccepted) player.Tell(MakeMessage(ClientInitRequest, 1), server);
        if (GetMessageID(packet.data) == ClientInitialization) then(player, server);
    });
}
void LetPlayerJoin(Performance& play) {
    ServePlayer(play, [](Remote&, PeerAddress) {});
}
void LetPlayerLeave(Performance& play) {
    ServePlayer(play, [](Remote& player, PeerAddress server) { player.CloseConnection(server); });
}
void LetPlayerInstantiate(Performance& play) {
    ServePlayer(play, [](Remote& player, PeerAddress server) { player.Tell(MakeInstantiateCall({1}), server); });
}

template <bool isSentAway> void JoinServer(Performance& play) {
    Remote server;
    GetNetworkManager().Connect("127.0.0.1", server.GetAddress().port);
    PlayWith(server, play, [&](const Packet& packet) {
        // Packets other than the init request get no reply here, so the initialization is not sent
        // before the client asks for it.
        if (GetMessageID(packet.data) != ClientInitRequest) return;
        server.Tell(MakeMessage(ClientInitialization, 1, 0, 3, 50, INT32_MAX, 4, 5), packet.sender);
        if (isSentAway) server.CloseConnection(packet.sender);
    });
}

// The refusal comes from the mismatch of the two passwords, so the answer has nothing to do.
void GuessPassword(Performance& play) {
    Remote server;
    server.SetIncomingPassword("swordfish");
    GetNetworkManager().Connect("127.0.0.1", server.GetAddress().port, "herring");
    PlayWith(server, play, [](const Packet&) {});
}

void AskMaster(Performance& play, Remote& master) {
    GetMasterServerInterface().SetAddress(master.GetAddress());
    GetMasterServerInterface().QueryHostList("boats");
    PlayWith(master, play, [&](const Packet& packet) {
        if (GetMessageID(packet.data) != kDatabaseQuery) return;
        BitStream answer = MakeMessage(kDatabaseTable);
        Database::WriteTable(answer, {});
        master.Tell(answer, packet.sender);
        master.CloseConnection(packet.sender);
    });
}
void AskOpenMaster(Performance& play) {
    Remote master;
    AskMaster(play, master);
}
// The password must be in place before AskMaster sends the query, since it is what turns the
// engine away.
void AskLockedMaster(Performance& play) {
    Remote master;
    master.SetIncomingPassword("swordfish");
    AskMaster(play, master);
}
} // namespace

std::vector<Occasion> GetNetworkOccasions() {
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

// Needed after a trigger such as Serve or JoinServer, which leaves the engine's session running
// when it returns.
void EndNetworkSessions() { GetNetworkManager().Disconnect(0, true); }

} // namespace UlmarEngine::Hostile
