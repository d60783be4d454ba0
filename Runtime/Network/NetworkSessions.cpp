// How the network manager becomes a server or a client, and stops being one.
#include "Platform/App/Clock.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Network/MasterServerInterface.h"
#include "Runtime/Network/NetworkLog.h"
#include "Runtime/Network/NetworkManager.h"
#include "Runtime/Network/NetworkView.h"
#include "Runtime/Objects/Messages/BuiltinMessages.h"

void NetworkManager::SetProxy(PeerAddress address, std::string password) {
    m_UseProxy = true;
    m_ProxyAddress = address;
    m_ProxyPassword = std::move(password);
}

void NetworkManager::SetUseNat(bool useNat) {
    m_UseNat = useNat;
    m_NATPunchthrough.Cancel(); // the outcome of an old attempt would be taken for the next session's
    if (useNat)
        m_Peer.AttachPlugin(m_NATPunchthrough);
    else
        m_Peer.DetachPlugin(m_NATPunchthrough);
}

int NetworkManager::StartPeer(uint16_t port, int maximumIncoming) {
    constexpr int kGoodbyeTime = 200;       // milliseconds
    constexpr int kOutgoingConnections = 6; // a server, and services while they are replaced by others
    Disconnect(kGoodbyeTime, false);
    SetUseNat(false);
    const bool isCountSane = maximumIncoming >= 0 && maximumIncoming <= UINT16_MAX;
    if (isCountSane && m_Peer.Startup(port, maximumIncoming + kOutgoingConnections, maximumIncoming)) {
        // The game may still show the last session's objects, but their IDs are dealt out anew.
        for (NetworkView* view : m_Views)
            if (!view->GetViewID().m_IsSceneID) view->SetViewID({});
        return 0;
    }
    ReportError("Failed to open the UDP port %d for %d players. Is another program listening on it?", port,
                maximumIncoming);
    return kCreateSocketOrThreadFailure;
}

int NetworkManager::ConnectToProxy() {
    ResolveServerAddress(m_ProxyAddress, kProxyService);
    if (!m_Peer.Connect(m_ProxyAddress, m_ProxyPassword)) {
        ReportError("Failed to connect to proxy server at %s\n", m_ProxyAddress.ToString().c_str());
        return kCreateSocketOrThreadFailure;
    }
    NetworkInfo(nullptr, "Sent connect request to proxy at %s\n", m_ProxyAddress.ToString().c_str());
    return 0;
}

int NetworkManager::ConnectToFacilitator() {
    SetUseNat(true);
    ResolveServerAddress(m_NATPunchthrough.facilitator, kFacilitatorService);
    if (m_Peer.Connect(m_NATPunchthrough.facilitator)) return 0;
    ReportError("Failed to connect to the NAT facilitator at %s.", m_NATPunchthrough.facilitator.ToString().c_str());
    return kIncorrectParameters;
}

void NetworkManager::ChangeFacilitator(PeerAddress address) {
    m_PreviousFacilitator = std::exchange(m_NATPunchthrough.facilitator, address);
    if (!m_Peer.IsConnected(m_PreviousFacilitator) || address == m_PreviousFacilitator) return;
    m_Peer.CloseConnection(m_PreviousFacilitator);
    if (!m_Peer.Connect(address)) ReportError("Internal problem connecting to new facilitator address");
}

// ---- the server

int NetworkManager::InitializeServer(int maximumConnections, uint16_t port, bool useNat) {
    constexpr int32_t kServerPlayer = 0;
    if (const int failure = StartPeer(port, maximumConnections)) return failure;
    m_Role = PeerRole::Server;
    m_OwnPlayerID = kServerPlayer;
    m_MaximumConnections = maximumConnections;
    m_SendingGroups = kAllGroups;
    m_ViewIDs.Initialize(ViewIDAllocator().GetBatchSize(), m_MinimumAllocatableViewIDs, kServerPlayer, kServerPlayer);
    if (useNat) ConnectToFacilitator();      // without it, those who can reach the port still play
    if (m_UseProxy) return ConnectToProxy(); // scripts hear of the server when the proxy has answered
    NotifyAllGameObjects(kOnServerInitialized(kServerPlayer));
    return 0;
}

// ---- a client

int NetworkManager::Connect(const std::string& host, uint16_t port, const std::string& password) {
    if (const int failure = StartPeer(0, 0)) return failure;
    return ConnectToHost({NetKit::ResolveHostName(host), port}, password);
}

int NetworkManager::ConnectToHost(PeerAddress server, const std::string& password) {
    SetUseNat(false);
    if (m_UseProxy) {
        if (const int failure = ConnectToProxy()) return failure;
        m_ServerAddress = server;
        if (!password.empty()) m_ServerPassword = password;
    } else if (!m_Peer.Connect(server, password)) {
        ReportError("Failed to connect. This is caused by an incorrect parameters, internal error or too many existing "
                    "connections.");
        return kIncorrectParameters;
    }
    NetworkInfo(nullptr, "Running as client. No player ID set yet.");
    return 0;
}

int NetworkManager::ConnectThroughNAT(NetKit::PeerGUID server, const std::string& password) {
    if (const int failure = StartPeer(0, 0)) return failure;
    m_NATTarget = server;
    m_ServerPassword = password;
    return ConnectToFacilitator();
}

int NetworkManager::ConnectToFirstThatAnswers(const std::vector<std::string>& ips, uint16_t port,
                                              const std::string& password) {
    if (const int failure = StartPeer(0, 0)) return failure;
    m_ServerPassword = password;
    m_InternalConnectStart = App::GetTime();
    for (const std::string& ip : ips) m_Peer.Ping(PeerAddress::FromText(ip, port));
    return 0;
}

void NetworkManager::HandlePong(PeerAddress sender) {
    NetworkNotice(nullptr, "Received pong from %s", sender.ToString().c_str());
    if (std::exchange(m_InternalConnectStart, std::nullopt)) ConnectToHost(sender, m_ServerPassword);
}

void NetworkManager::CheckInternalConnect() {
    constexpr double kTimeout = 5; // seconds
    if (!m_InternalConnectStart || App::GetTime() - *m_InternalConnectStart <= kTimeout) return;
    m_InternalConnectStart.reset();
    NetworkError(nullptr, "Unable to connect internally to NAT target(s), no response.");
    NotifyAllGameObjects(kOnFailedToConnect(kInternalConnectFailed));
}

// ---- the end

void NetworkManager::Disconnect(int timeoutMilliseconds, bool resetParameters) {
    if (MasterServerInterface* master = GetMasterServerInterfacePtr()) {
        master->UnregisterHost();
        master->ClosePeer();
    }
    m_Peer.Shutdown(timeoutMilliseconds);
    // The role ends before the handlers run, since one of them may disconnect again.
    if (std::exchange(m_Role, PeerRole::None) != PeerRole::None)
        NotifyAllGameObjects(kOnDisconnectedFromServer(NetKit::kDisconnected));
    if (m_Peer.IsActive()) return; // a handler has begun the next session
    if (resetParameters) m_Peer.SetIncomingPassword({});

    m_Players.clear();
    m_ReportCounts.clear();
    m_UsedScopeIndices.clear();
    m_OwnPlayerID = kNoPlayer;
    m_HighestPlayerID = 0;
    m_RPCBuffer.Clear();
    m_IsMessageQueueRunning = true;
    m_SendingGroups = 0;
    m_LastSendTime = -1;
    m_ServerAddress = m_JoiningAddress = {};
    m_ServerPassword.clear();
    m_InternalConnectStart.reset();
    for (NetworkView* view : m_Views) view->ClearInitialState();
}
