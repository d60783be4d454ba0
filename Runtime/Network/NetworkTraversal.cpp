// How the network manager gets past address translators: by punching through them, or by way of a proxy.
#include "Runtime/Core/Report.h"
#include "Runtime/Network/NetworkLog.h"
#include "Runtime/Network/NetworkManager.h"
#include "Runtime/Objects/Messages/BuiltinMessages.h"

using namespace NetKit;
using namespace NetworkMessageID;

bool NetworkManager::HandleNATNotice(const Packet& packet) {
    const uint8_t id = packet.data[0];
    const std::string sender = packet.sender.ToString();
    BitStream body = packet.GetBody();
    bool isInitiator = false;
    switch (id) {
    case kNATPunchthroughSucceeded:
        if (body.ReadOrZero<uint8_t>() == 0) {
            NetworkInfo(nullptr, "Successfully accepted NAT punchthrough connection from %s\n", sender.c_str());
            return true;
        }
        NetworkInfo(nullptr, "Successfully performed NAT punchthrough to %s\n", sender.c_str());
        m_ServerAddress = packet.sender;
        if (!m_Peer.Connect(m_ServerAddress, m_ServerPassword))
            ReportError("Failed to connect. This is caused by an incorrect parameters, internal error or too many "
                        "existing connections.");
        return true;
    case kNATTargetNotConnected:
        ReportError("NAT target %s not connected to NAT facilitator %s\n",
                    std::to_string(body.ReadOrZero<PeerGUID>()).c_str(), sender.c_str());
        break;
    case kNATTargetLost:
        ReportError("Connection to target %s lost\n", std::to_string(body.ReadOrZero<PeerGUID>()).c_str());
        break;
    case kNATPunchthroughFailed:
        if (!body.ReadBit(isInitiator) || !isInitiator) {
            ReportError("Receiving NAT punchthrough attempt from target %s failed\n",
                        std::to_string(packet.guid).c_str());
            return true;
        }
        ReportError("Initiating NAT punchthrough attempt to target %s failed\n", std::to_string(packet.guid).c_str());
        break;
    default: return false;
    }
    NotifyAllGameObjects(kOnFailedToConnect(id));
    return true;
}

// ---- a client of the proxy

BitStream NetworkManager::MakeProxiedClientInitRequest() const {
    BitStream request = MakeMessage(ProxiedClientInitRequest, kProxyProtocolVersion);
    request.WriteAddress(m_ServerAddress);
    request.WriteBit(!m_ServerPassword.empty());
    if (!m_ServerPassword.empty()) {
        request.Write(uint64_t(m_ServerPassword.size()));
        request.WriteBytes(AsBytes(m_ServerPassword));
    }
    request.WriteBit(m_UseNat);
    request.Write(kNetworkProtocolVersion);
    return request;
}

// ---- a server behind the proxy

void NetworkManager::InitializeProxyServer() {
    if (!m_UseProxy) return ReportError("Connected to proxy server but proxy support not enabled.");
    if (Send(MakeMessage(ProxyServerInit, kProxyProtocolVersion), m_ProxyAddress))
        NetworkInfo(nullptr, "Sending init req. to proxy server at %s", m_ProxyAddress.ToString().c_str());
    else
        ReportError("Failed to send server init to proxy server.");
}

void NetworkManager::HandleProxyServerInit(BitStream answer) {
    constexpr int32_t kNoRelay = -1, kRelayed = -2; // passed to scripts in place of a player ID
    NetworkLog(nullptr, "Proxy version %d", answer.ReadOrZero<int32_t>());
    const auto port = answer.ReadOrZero<uint16_t>();
    if (port == 0) {
        NetworkLog(nullptr, "Failed to initialize relay service from proxy server. No available ports reported.");
        return NotifyAllGameObjects(kOnServerInitialized(kNoRelay));
    }
    m_RelayPort = port;
    NetworkLog(nullptr, "Successfully initialized relay service from proxy server. Using port %u.", port);
    NotifyAllGameObjects(kOnServerInitialized(kRelayed));
}

void NetworkManager::HandleRelayedMessage(const Packet& packet) {
    constexpr size_t kHeaderSize = 1 + 4 + 2;
    PeerAddress client;
    if (packet.data.size() <= kHeaderSize || !packet.GetBody().ReadAddress(client) || !client.IsAssigned())
        return NetworkError(nullptr, "The proxy at %s has relayed nothing.", packet.sender.ToString().c_str());
    m_MessageSender = client;
    const auto inner = std::span(packet.data).subspan(kHeaderSize);
    const uint8_t id = GetMessageID(inner);

    // The proxy may speak for its own clients, but not for players who are connected directly.
    const NetworkPlayerRecord* player = FindPlayer(client);
    switch (player && !player->isRelayed ? 0 : id) {
    case kRPC:
        if (const char* error = m_RPCs.Run(inner, client))
            NetworkError(nullptr, "Error receiving proxy RPC: %s", error);
        return;
    case kDisconnected:
        NetworkInfo(nullptr, "A proxied client has disconnected from this server. Player ID %d, IP %s",
                    FindPlayerID(client), client.ToString().c_str());
        return ClientDisconnected(client);
    case StateUpdate:
    case StateInitial:
        if (IsNetworkLogOn())
            NetworkLog(nullptr, "State update from client %s, through proxy", client.ToString().c_str());
        return ReceiveStateUpdate(BitStream(inner), client);
    case ClientInitRequest:
        if (player) break;
        if (GetPlayerCount() >= m_MaximumConnections) // the kit limits only direct connections
            return NetworkError(nullptr, "The proxied client %s was refused: the server has its %d players.",
                                client.ToString().c_str(), m_MaximumConnections);
        BitStream request(inner.subspan(1));
        NetworkLog(nullptr, "Proxy version %d", request.ReadOrZero<int32_t>());
        return HandleClientInitRequest(packet, request, client);
    }
    NetworkError(nullptr, "Unhandled relayed message %d from %s", id, packet.sender.ToString().c_str());
}
