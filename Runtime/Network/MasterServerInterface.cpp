#include "Runtime/Network/MasterServerInterface.h"
#include "Platform/App/Clock.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Network/NetworkLog.h"
#include "Runtime/Network/NetworkManager.h"
#include "Runtime/Objects/Messages/BuiltinMessages.h"
#include "Runtime/Transfer/Transfer.h"

using namespace NetKit;

constexpr Database::ProtocolTag kProtocolTag = {2, 0, 0};

template <class Kind> void MasterServerInterface::Transfer(Kind& transfer) { Super::Transfer(transfer); }
IMPLEMENT_TRANSFER(MasterServerInterface)

MasterServerInterface* GetMasterServerInterfacePtr() {
    return static_cast<MasterServerInterface*>(GetManagerInSlot(ManagerSlot::MasterServerInterface));
}

// ---- registration

static void RefuseRegistration(const char* reason, MasterServerInterface::Event event) {
    ReportError("%s", reason);
    NotifyAllGameObjects(kOnMasterServerEvent(event));
}

void MasterServerInterface::RegisterHost(const std::string& gameType, const std::string& gameName,
                                         const std::string& comment) {
    constexpr double kLeastInterval = 2; // seconds
    if (m_IsRegistrationPending || m_LastUpdateTime > App::GetTime() - kLeastInterval) return;
    if (gameType.empty())
        return RefuseRegistration("Empty game type given during host registration, aborting", kNoGameType);
    if (gameName.empty())
        return RefuseRegistration("Empty game name given during host registration, aborting", kNoGameName);
    if (GetNetworkManager().GetOwnPort() == 0)
        return RefuseRegistration("It's not possible to register a host until it is running.", kNoServer);

    m_Host.gameType = gameType;
    m_Host.gameName = gameName;
    m_Host.comment = comment;
    if (ConnectThroughManager()) SendRegistration();
}

bool MasterServerInterface::ConnectThroughManager() {
    ResolveServerAddress(m_Address, kMasterServerService);
    Peer& peer = GetNetworkManager().GetPeer();
    if (peer.IsConnected(m_Address)) return true;
    if (m_IsRegistrationPending) return false;

    NetworkInfo(nullptr, "Attempting to connect to master server at %s:%d", m_Address.GetIPText().c_str(),
                m_Address.port);
    m_IsRegistrationPending = peer.Connect(m_Address);
    if (!m_IsRegistrationPending) {
        GiveUp(kManagerPeer);
        ReportError("Internal error while attempting to connect to master server\n");
        NotifyAllGameObjects(kOnFailedToConnectToMasterServer(kInternalConnectFailed));
    }
    return false;
}

bool MasterServerInterface::UpdateHostColumns() {
    const NetworkManager& manager = GetNetworkManager();
    m_Host.useNat = manager.GetUseNat();
    m_Host.connectedPlayers = manager.GetPlayerCount() + !m_IsDedicated;
    m_Host.playerLimit = manager.GetMaxConnections() + !m_IsDedicated;
    m_Host.passwordProtected = manager.HasIncomingPassword();
    m_Host.ips = GetInterfaceAddresses();
    m_Host.port = manager.GetOwnPort();

    std::vector<Database::Column> columns = m_Host.ToColumns();
    if (columns == m_HostColumns) return false;
    if (m_Host.ips.empty()) ReportError("Could not retrieve internal IP address. Host registration failed.");
    m_HostColumns = std::move(columns);
    return true;
}

void MasterServerInterface::SendRow(std::optional<uint32_t> hostID) {
    m_LastUpdateTime = App::GetTime();
    m_IsRegistered = true;
    GetNetworkManager().GetPeer().Send(Database::MakeRowUpdate(kProtocolTag, m_Host.gameType, hostID, m_HostColumns),
                                       Reliability::ReliableOrdered, m_Address);
}

void MasterServerInterface::SendRegistration() {
    UpdateHostColumns();
    SendRow(std::nullopt);
    NetworkLog(
        nullptr,
        "Sent host registration to master server, registering a %sNAT assisted game as\n \"%s\", %d, %d, %s, \"%s\"",
        m_Host.useNat ? "" : "non-", m_Host.gameName.c_str(), m_Host.connectedPlayers, m_Host.playerLimit,
        m_Host.passwordProtected ? "password protected" : "not password protected", m_Host.comment.c_str());
}

void MasterServerInterface::SendHostUpdate() {
    if (m_Host.gameType.empty() || !ConnectThroughManager() || !UpdateHostColumns()) return;
    SendRow(m_HostID);
    if (m_HostID)
        NetworkInfo(nullptr, "Sent host update to master server with identifier %d", *m_HostID);
    else
        NetworkInfo(nullptr, "Sent new host update to master server");
}

void MasterServerInterface::UnregisterHost() {
    if (GetNetworkManagerPtr() && !m_Host.gameType.empty()) {
        Peer& peer = GetNetworkManager().GetPeer();
        peer.Send(Database::MakeRowRemoval(m_Host.gameType, m_HostID.value_or(UINT32_MAX)),
                  Reliability::ReliableOrdered, m_Address);
        if (m_IsRegistrationPending) peer.CloseConnection(m_Address);
    }
    m_Host = {};
    m_HostID.reset();
    m_LastUpdateTime = -INFINITY; // the next game may register at once
    GiveUp(kManagerPeer);
}

// ---- queries

void MasterServerInterface::QueryHostList(const std::string& gameType) {
    m_LastQueryTime = App::GetTime();
    if (m_IsQueryPending) return;
    if (gameType.empty()) return ReportError("Empty game type given in QueryHostList(), aborting query.");

    m_QueriedGameType = gameType;
    ResolveServerAddress(m_Address, kMasterServerService);
    if (m_QueryPeer.Send(Database::MakeQuery(kProtocolTag, gameType), Reliability::ReliableOrdered, m_Address)) return;
    if (ConnectQueryPeer()) m_IsQueryPending = true;
}

bool MasterServerInterface::ConnectQueryPeer() {
    if (!m_QueryPeer.IsActive() && !m_QueryPeer.Startup(0, 1)) {
        NotifyAllGameObjects(kOnFailedToConnectToMasterServer(kCreateSocketOrThreadFailure));
        return false;
    }
    if (m_QueryPeer.Connect(m_Address)) return true;
    if (m_QueryPeer.GetConnectionCount() >= m_QueryPeer.GetMaximumPeers()) {
        ReportError("Internal error while connecting to master server. Too many connected peers.");
    } else {
        ReportError("Internal error while attempting to connect to master server.");
        NotifyAllGameObjects(kOnFailedToConnectToMasterServer(kIncorrectParameters));
    }
    return false;
}

void MasterServerInterface::ClosePeer() {
    constexpr int kGoodbyeTime = 200; // milliseconds
    m_QueryPeer.Shutdown(kGoodbyeTime);
    GiveUp(kQueryPeer);
}

void MasterServerInterface::TakeHostList(BitStream table) {
    NetworkInfo(nullptr, "Incoming host list query response from master server.");
    m_HostList.clear();
    if (const auto rows = Database::ReadTable(table))
        for (const Database::Row& row : *rows)
            if (auto host = HostData::FromRow(row, m_QueriedGameType)) m_HostList.push_back(std::move(*host));
    NotifyAllGameObjects(kOnMasterServerEvent(kHostListReceived));
}

// ---- messages of the master server

/// Notes that a connection has failed or ended. Called before scripts hear of it, so that they may try again at once.
void MasterServerInterface::GiveUp(Origin origin) {
    if (origin == kQueryPeer)
        m_IsQueryPending = false;
    else
        m_IsRegistrationPending = m_IsRegistered = false;
}

void MasterServerInterface::HandleConnectionLost(Origin origin) {
    GiveUp(origin);
    if (origin == kManagerPeer && GetNetworkManager().IsServer()) {
        NetworkInfo(nullptr, "Lost connection to master server, reconnecting and resending host info");
        return SendHostUpdate();
    }
    ReportError("Connection with master server lost");
    NotifyAllGameObjects(kOnDisconnectedFromMasterServer(kConnectionLost));
}

void MasterServerInterface::FollowRedirect(BitStream redirect) {
    PeerAddress master, facilitator;
    if (!redirect.ReadAddress(master) || !redirect.ReadAddress(facilitator))
        return NetworkError(nullptr, "The master server's redirect is too short. Packet was ignored.");

    NetworkManager& manager = GetNetworkManager();
    const PeerAddress previous = std::exchange(m_Address, master);
    manager.ChangeFacilitator(facilitator);
    manager.IgnoreDisconnectionOf(previous);
    manager.GetPeer().CloseConnection(previous);
    GiveUp(kManagerPeer);
    NetworkInfo(nullptr,
                manager.IsServer() ? "Redirecting master server host updates to %s"
                                   : "Redirecting master server host list queries to %s",
                master.ToString().c_str());
    NetworkInfo(nullptr, "Changing facilitator location to %s", facilitator.ToString().c_str());

    const bool wasQuerying = m_QueryPeer.IsActive();
    ClosePeer();
    if (manager.IsServer()) SendHostUpdate();
    if (wasQuerying) QueryHostList(std::string(m_QueriedGameType));
}

static void LogMasterServerText(BitStream message) {
    const auto length = message.ReadOrZero<int32_t>();
    if (length <= 0) return;
    std::string text(std::min(size_t(length), message.GetUnreadBits() / 8), '\0');
    message.ReadBytes(AsWritableBytes(text));
    NetworkNotice(nullptr, "Message from master server: %s", text.c_str());
}

void MasterServerInterface::ProcessPacket(const Packet& packet, Origin origin) {
    const uint8_t id = packet.data[0];
    const std::string sender = packet.sender.ToString();
    switch (id) {
    case kConnectionAccepted:
        NetworkInfo(nullptr, "Connected to master server at %s", sender.c_str());
        if (origin == kManagerPeer && std::exchange(m_IsRegistrationPending, false)) SendRegistration();
        if (origin == kQueryPeer && std::exchange(m_IsQueryPending, false))
            QueryHostList(std::string(m_QueriedGameType));
        return;
    case kDisconnected:
        NetworkInfo(nullptr, "Disconnected from master server");
        if (origin == kQueryPeer) GiveUp(origin);
        return NotifyAllGameObjects(kOnDisconnectedFromMasterServer(id));
    case kConnectionLost: return HandleConnectionLost(origin);
    case kDatabaseTable: return TakeHostList(packet.GetBody());
    case kDatabaseUnknownTable: return ReportError("Unkown game type");
    case kDatabaseWrongPassword: return ReportError("Incorrect master server password");
    case NetworkMessageID::MasterServerRedirect: return FollowRedirect(packet.GetBody());
    case NetworkMessageID::MasterServerText: return LogMasterServerText(packet.GetBody());
    case NetworkMessageID::MasterServerIdentifier: {
        const auto hostID = packet.GetBody().ReadOrZero<uint32_t>();
        NetworkInfo(nullptr, "Received identifier %u from master server", hostID);
        NotifyAllGameObjects(kOnMasterServerEvent(kRegistrationSucceeded));
        m_HostID = hostID;
        return;
    }

    // The connection could not be made.
    case kConnectionAttemptFailed:
    case kNoFreeIncomingConnections:
    case kInvalidPassword: ReportError("Failed to connect to master server at %s", sender.c_str()); break;
    case kAlreadyConnected:
        NetworkError(nullptr,
                     "Already connected to the master server, the server probably hasn't cleaned up because of "
                     "an abrupt disconnection.");
        break;
    case kConnectionBanned: ReportError("Temporarily banned from the master server"); break;
    default: return NetworkError(nullptr, "Unknown message from master server (%s) %d", sender.c_str(), id);
    }
    GiveUp(origin);
    NotifyAllGameObjects(kOnFailedToConnectToMasterServer(id));
}

// ---- frames and the end

void MasterServerInterface::FrameUpdateHook() {
    constexpr double kQueryIdleTime = 20; // seconds
    constexpr int kGoodbyeTime = 50;      // milliseconds
    if (m_UpdateRate > 0 && m_IsRegistered && !m_IsRegistrationPending && m_Host.gameName.size() > 1 &&
        App::GetTime() - m_LastUpdateTime > m_UpdateRate)
        SendHostUpdate();

    if (!m_QueryPeer.IsActive()) return;
    if (!m_IsRegistered && !m_IsRegistrationPending && App::GetTime() - m_LastQueryTime > kQueryIdleTime) {
        m_QueryPeer.Shutdown(kGoodbyeTime);
        GiveUp(kQueryPeer);
    }
    while (const std::optional<Packet> packet = m_QueryPeer.Receive()) ProcessPacket(*packet, kQueryPeer);
}

void MasterServerInterface::ApplicationQuitHook() {
    constexpr int kGoodbyeTime = 100; // milliseconds
    m_QueryPeer.Shutdown(kGoodbyeTime);
    m_HostList.clear();
    m_QueriedGameType.clear();
    GiveUp(kQueryPeer);

    UnregisterHost();
    m_Address = kMasterServerService.GetUnresolvedAddress();
    m_UpdateRate = kDefaultUpdateRate;
    m_IsDedicated = false;
}
