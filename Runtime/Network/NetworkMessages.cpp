// What the network manager does with each message: connections, the handshake that makes a player, and state.
#include "Runtime/Core/Report.h"
#include "Runtime/Network/NetworkLog.h"
#include "Runtime/Network/NetworkManager.h"
#include "Runtime/Network/NetworkView.h"
#include "Runtime/Objects/Messages/BuiltinMessages.h"

using namespace NetKit;
using namespace NetworkMessageID;

void NetworkManager::ProcessMessage(const Packet& packet) {
    const PeerAddress sender = packet.sender;
    const uint8_t id = GetMessageID(packet.data);
    const bool isFromOwnProxy = IsServer() && m_UseProxy && sender == m_ProxyAddress;
    switch (id) {
    case kKeepAlive: return;
    case kConnectionAccepted: return HandleConnectionAccepted(sender);
    case kNewIncomingConnection: return HandleIncomingConnection(sender);
    case kDisconnected:
    case kConnectionLost: return HandleDisconnection(sender, id);
    case kModifiedPacket: return ReportError("A packet has been tampered with in transit.");
    case kPong: return HandlePong(sender);
    case StateUpdate:
    case StateInitial: return ReceiveStateUpdate(BitStream(packet.data), sender);
    case kRPC:
        if (const char* error = m_RPCs.Run(packet.data, sender)) NetworkError(nullptr, "%s", error);
        return;

    // These are accepted only in one role, and from one kind of sender.
    case ClientInitialization:
        if (sender == m_JoiningAddress) return HandleClientInitialization(packet);
        break;
    case ClientInitRequest:
        if (BitStream request = packet.GetBody(); IsServer() && !FindPlayer(sender) && !IsService(sender))
            return HandleClientInitRequest(packet, request, {});
        break;
    case NetworkMessageID::RemoveRPCs:
        if (IsServer() && FindPlayer(sender)) return HandleRemoveRPCs(packet.GetBody());
        break;
    case ProxyRelayFromClient:
        if (isFromOwnProxy) return HandleRelayedMessage(packet);
        break;
    case ProxyServerInit:
        if (isFromOwnProxy) return HandleProxyServerInit(packet.GetBody());
        break;

    default:
        if (HandleRefusal(sender, id) || HandleNATNotice(packet)) return;
    }
    NetworkError(nullptr, "Unhandled message %d from %s", id, sender.ToString().c_str());
}

// ---- connections

/// Services were called by this peer, so they have proved no password and must not join as players.
bool NetworkManager::IsService(PeerAddress address) const {
    return address == m_NATPunchthrough.facilitator || address == m_ProxyAddress;
}

void NetworkManager::HandleConnectionAccepted(PeerAddress sender) {
    if (sender == m_NATPunchthrough.facilitator && (m_UseNat || IsServer())) {
        NetworkInfo(nullptr, "Connected to facilitator at %s\n", sender.ToString().c_str());
        if (m_Role != PeerRole::None) return;
        NetworkInfo(nullptr, "Doing NAT punch through to %s using %s\n", std::to_string(m_NATTarget).c_str(),
                    sender.ToString().c_str());
        m_NATPunchthrough.OpenNAT(m_Peer, m_NATTarget);
        return;
    }
    if (IsServer() && sender == m_ProxyAddress) return InitializeProxyServer();
    if (m_Role != PeerRole::None) return; // this service was replaced while it was being called

    const bool isProxied = m_UseProxy && sender == m_ProxyAddress;
    if (isProxied)
        NetworkInfo(nullptr, "Sending init req. to %s, relayed through proxy", m_ServerAddress.ToString().c_str());
    else
        m_ServerAddress = sender;
    m_JoiningAddress = sender;
    if (!Send(isProxied ? MakeProxiedClientInitRequest() : MakeMessage(ClientInitRequest, kNetworkProtocolVersion),
              sender))
        ReportError("Failed to send client init to server.");
    NetworkInfo(nullptr, "Connected to %s\n", sender.ToString().c_str());
}

void NetworkManager::HandleIncomingConnection(PeerAddress sender) {
    if (sender == m_TesterAddress) {
        if (m_Tester) m_Tester->Finish(ConnectionTester::kReachable);
    } else if (IsServer()) {
        NetworkInfo(nullptr, "New connection established (%s)", sender.ToString().c_str());
    } else {
        m_Peer.CloseConnection(sender);
        NetworkError(nullptr, "New incoming connection but not a server.");
    }
}

bool NetworkManager::HandleRefusal(PeerAddress sender, uint8_t reason) {
    switch (reason) {
    case kConnectionAttemptFailed:
        ReportError("The connection request to %s failed. Are you sure the server can be connected to?",
                    sender.ToString().c_str());
        break;
    case kAlreadyConnected:
        NetworkError(
            nullptr,
            "Failed to connect to %s because this system is already connected. This can occur when the network "
            "connection is disconnected too quickly for the remote system to receive the disconnect "
            "notification, for example when using Network.Disconnect(0).",
            sender.ToString().c_str());
        break;
    case kNoFreeIncomingConnections:
        ReportError("The system we attempted to connect to is not accepting new connections.");
        break;
    case kPublicKeyMismatch:
        ReportError("We preset an RSA public key which does not match what the system we connected to is using.");
        break;
    case kConnectionBanned: ReportError("We are banned from the system we attempted to connect to."); break;
    case kInvalidPassword:
        ReportError(sender == m_ProxyAddress ? "The proxy server is using a password and has refused our connection "
                                               "because we did not set it correctly."
                                             : "The remote system is using a password and has refused our connection "
                                               "because we did not set the correct password.");
        break;
    default: return false;
    }
    NotifyAllGameObjects(kOnFailedToConnect(reason));
    return true;
}

void NetworkManager::HandleDisconnection(PeerAddress sender, uint8_t reason) {
    const std::string who = sender.ToString();
    if (sender == m_TesterAddress) return;
    if (sender == m_ProxyAddress) NetworkLog(nullptr, "Lost connection to proxy server at %s", who.c_str());

    if (!IsServer()) {
        if (sender != m_JoiningAddress && !FindPlayer(sender)) return; // it was an outside service
        if (sender != m_ProxyAddress)
            NetworkNotice(nullptr,
                          "The server has disconnected from the client. Most likely the server has shut down.");
        ServerDisconnected(reason);
    } else if (sender == m_NATPunchthrough.facilitator) {
        if (m_Peer.Connect(sender))
            NetworkNotice(nullptr, "Connection lost to NAT facilitator, reconnecting.\n");
        else
            ReportError("Failed to reconnect to NAT facilitator at %s\n", who.c_str());
    } else if (sender == m_ProxyAddress) {
        for (const NetworkPlayerRecord& player : std::vector(m_Players))
            if (player.isRelayed && FindPlayer(player.address)) ClientDisconnected(player.address);
    } else if (sender != m_OldMasterServer && sender != m_PreviousFacilitator) {
        NetworkInfo(nullptr, "A client has disconnected from this server. Player ID %d, IP %s", FindPlayerID(sender),
                    who.c_str());
        ClientDisconnected(sender);
    }
}

void NetworkManager::ServerDisconnected(uint8_t reason) {
    m_Role = PeerRole::None; // the role ends first, since a handler may begin the next session
    m_Players.clear();
    m_JoiningAddress = {};
    NotifyAllGameObjects(kOnDisconnectedFromServer(reason));
}

void NetworkManager::ClientDisconnected(PeerAddress address) {
    NetworkPlayerRecord* player = FindPlayer(address);
    if (!player) return ReportError("A client which was not in the connected player list disconnected. ???");
    player->isDisconnecting = true;
    NotifyAllGameObjects(kOnPlayerDisconnected(int32_t(player->playerID)));

    player = FindPlayer(address);
    if (!player) return;
    m_UsedScopeIndices[player->scopeIndex] = false;
    m_Players.erase(m_Players.begin() + (player - m_Players.data()));
}

// ---- the handshake

void NetworkManager::HandleClientInitRequest(const Packet& packet, BitStream& request, PeerAddress relayedAddress) {
    NetworkLog(nullptr, "Network protocol version %d connected", request.ReadOrZero<int32_t>());
    const bool isRelayed = relayedAddress.IsAssigned();
    const NetworkPlayerRecord player = {.playerID = ++m_HighestPlayerID,
                                        .scopeIndex = AllocateScopeIndex(),
                                        .address = isRelayed ? relayedAddress : packet.sender,
                                        .isRelayed = isRelayed,
                                        .guid = packet.guid};
    if (isRelayed) NetworkInfo(nullptr, "Registering new proxied client %s", relayedAddress.ToString().c_str());
    m_Players.push_back(player);

    std::vector<uint32_t> batches;
    for (uint32_t i = 0; i < m_ViewIDs.GetFirstBatchCount(); ++i)
        if (const auto batch = m_ViewIDs.AllocateBatch(player.playerID)) batches.push_back(*batch);
    NetworkLog(nullptr, "Allocated %d batches of size %d for player %d", int(batches.size()), m_ViewIDs.GetBatchSize(),
               player.playerID);

    BitStream answer = MakeMessage(ClientInitialization, kNetworkProtocolVersion, m_OwnPlayerID, player.playerID,
                                   m_ViewIDs.GetBatchSize(), uint32_t(batches.size()));
    for (uint32_t batch : batches) answer.Write(batch);
    if (SendToPlayer(player, answer))
        NetworkInfo(nullptr, "Sent initalization to player %d", player.playerID);
    else
        ReportError("Failed to send initialization message to new client");
    SendBufferedRPCs(player);
    DestroyWhatTheLevelHasLost(player);
    NotifyAllGameObjects(kOnPlayerConnected(player.playerID));
}

void NetworkManager::HandleClientInitialization(const Packet& packet) {
    BitStream answer = packet.GetBody();
    answer.Skip(8 * sizeof kNetworkProtocolVersion);
    const auto serverPlayer = answer.ReadOrZero<int32_t>();
    answer.Read(m_OwnPlayerID);
    m_ViewIDs.Initialize(answer.ReadOrZero<uint32_t>(), m_MinimumAllocatableViewIDs, serverPlayer, m_OwnPlayerID);
    const auto batchCount = answer.ReadOrZero<uint32_t>();
    for (uint32_t i = 0; i < batchCount; ++i) {
        uint32_t batch;
        if (!answer.Read(batch)) break;
        m_ViewIDs.FeedAvailableBatch(batch);
    }

    m_Players.push_back({.playerID = serverPlayer, .address = packet.sender});
    m_Role = PeerRole::Client;
    m_SendingGroups = kAllGroups;
    m_ServerAddress = std::exchange(m_JoiningAddress, {});
    NotifyAllGameObjects(kOnConnectedToServer());
    NetworkInfo(nullptr, "Set player ID to %d\n", m_OwnPlayerID);
}

// ---- state

void NetworkManager::ReceiveStateUpdate(BitStream message, PeerAddress sender) {
    NetworkMessageInfo info;
    info.sender = FindPlayerID(sender);
    auto id = message.ReadOrZero<uint8_t>();
    if (id == kTimestamp) {
        info.timestamp = double(message.ReadOrZero<uint64_t>()) / 1000;
        message.Read(id);
    }
    if (!info.viewID.Read(message))
        return NetworkError(nullptr, "A state update from %s has no view ID. Packet was ignored.",
                            sender.ToString().c_str());

    NetworkView* view = FindNetworkView(info.viewID);
    if (!view)
        return NetworkError(nullptr, "Received state update for view id' %s' but the NetworkView doesn't exist",
                            info.viewID.ToString().c_str());
    const NetworkPlayerRecord* player = FindPlayer(sender);
    if (!player || !HasGroup(player->receiveGroups, view->GetGroup()))
        return NetworkInfo(view,
                           "Received state update for view '%s' and ignored it because the channel %d is disabled.\n",
                           info.viewID.ToString().c_str(), view->GetGroup());

    if (IsClient() && IsViewIDMine(info.viewID))
        return NetworkError(nullptr,
                            "State update for an object this players owns has been received. Packet was ignored.");
    if (IsClient() && sender != m_ServerAddress)
        return NetworkError(
            nullptr, "State update was received from someone else than the server. Packet was ignored. Sender was %s",
            sender.ToString().c_str());
    if (IsServer() && FindViewIDOwner(info.viewID) != info.sender)
        return NetworkError(
            view, "State update for view '%s' was received from player %d, who doesn't own it. Packet was ignored.",
            info.viewID.ToString().c_str(), info.sender);
    view->ReceiveState(message, info, id);
}
