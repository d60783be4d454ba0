#pragma once
#include "Platform/Net/NatPunchthroughClient.h"
#include "Platform/Net/RPC.h"
#include "Runtime/Math/Quaternion.h"
#include "Runtime/Network/ConnectionTester.h"
#include "Runtime/Network/PingQueue.h"
#include "Runtime/Network/RPCBuffer.h"
#include "Runtime/Network/ServerAddress.h"
#include "Runtime/Network/ViewIDAllocator.h"
#include "Runtime/Objects/GameObject.h"
#include "Runtime/Objects/Managers/GameManager.h"
#include <utility>

class NetworkView;
struct InstantiateParameters;

/// Views and calls belong to one of 32 groups; a mask has a bit for each.
using GroupMask = uint32_t;
constexpr GroupMask kAllGroups = ~0u;
constexpr bool HasGroup(GroupMask mask, uint32_t group) { return mask >> group % 32 & 1; }

/// A peer that takes part in the game. A client has one record: its server's.
struct NetworkPlayerRecord {
    int32_t playerID = 0;  // never reused within a session
    size_t scopeIndex = 0; // the player's index in the scope of every view; reused once the player has left
    PeerAddress address;   // for a relayed player, the address behind the proxy
    GroupMask receiveGroups = kAllGroups, sendGroups = kAllGroups;
    bool isDisconnecting = false, isRelayed = false;
    NetKit::PeerGUID guid = 0;
};

/// Identifies a prefab on all peers.
struct AssetGUID {
    static constexpr const char* kTypeName = "GUID";
    std::array<uint32_t, 4> data = {};
    auto operator<=>(const AssetGUID&) const = default;
    template <class Kind> void Transfer(Kind& transfer);
};

/// This peer's part in a multiplayer game, as its server or as a client. Once a frame it takes all messages that have
/// arrived, and at the send rate it has the network views send their state. Scripts only hear of it, through messages
/// such as OnPlayerConnected: a game starts its sessions from the engine's side.
///     GetNetworkManager().InitializeServer(8, 25000);      GetNetworkManager().Connect("example.org", 25000);
///     GetNetworkManager().Instantiate(boat, position, rotation); // on either: every peer makes one
/// Docs/Multiplayer.md has a small game, and what its author must know.
class NetworkManager : public GlobalGameManager {
    ENGINE_CLASS(NetworkManager, GlobalGameManager, 149)
public:
    enum class PeerRole { None, Server, Client };
    static constexpr int32_t kNoPlayer = -1;

    NetworkManager();
    ~NetworkManager() override;
    void AwakeAfterLoad(AwakeMode mode) override;
    void FrameUpdateHook() override;
    void ApplicationQuitHook() override;

    // Settings, for the next session. An IP of 0 is resolved from the service's setting when it is needed.
    void SetIncomingPassword(std::string password) { m_Peer.SetIncomingPassword(std::move(password)); }
    void SetProxy(PeerAddress address = kProxyService.GetUnresolvedAddress(), std::string password = {});
    void SetFacilitatorAddress(PeerAddress address) { m_NATPunchthrough.facilitator = address; }
    void SetConnectionTesterAddress(PeerAddress address) { m_TesterAddress = address; }
    void SetMinimumAllocatableViewIDs(int32_t count) { m_MinimumAllocatableViewIDs = count; }
    void SetSendRate(float updatesPerSecond) { m_Sendrate = updatesPerSecond; }
    /// While the queue is stopped, messages wait. Stop it while a level loads, or the level's views miss their initial
    /// state and every delta that builds on it. Whoever joins gets the instantiated objects before all states, in their
    /// order, so the first of them can say which level to load.
    void SetMessageQueueRunning(bool running) { m_IsMessageQueueRunning = running; }
    bool IsMessageQueueRunning() const { return m_IsMessageQueueRunning; }
    bool AddPrefab(const AssetGUID& guid, GameObject& prefab); // returns false if another has this GUID

    // Sessions (NetworkSessions.cpp). Starting one ends the one before. The result is 0 or a NetworkFailure; whether a
    // connection succeeds, scripts hear later.
    int InitializeServer(int maximumConnections, uint16_t port, bool useNat = false);
    int Connect(const std::string& host, uint16_t port, const std::string& password = {}); // blocks to look up a name
    int ConnectThroughNAT(NetKit::PeerGUID server, const std::string& password = {});
    int ConnectToFirstThatAnswers(const std::vector<std::string>& ips, uint16_t port, const std::string& password = {});
    void Disconnect(int timeoutMilliseconds, bool resetParameters);
    void ChangeFacilitator(PeerAddress address);
    void IgnoreDisconnectionOf(PeerAddress oldMasterServer) { m_OldMasterServer = oldMasterServer; }

    void TestConnection(ConnectionTester::Mode mode);
    ConnectionTester::Status GetLastTestStatus() const { return m_LastTestStatus; }
    std::shared_ptr<const PingTime> Ping(std::string ip) { return m_Pings.Add(std::move(ip)); }

    // This peer
    bool IsServer() const { return m_Role == PeerRole::Server; }
    bool IsClient() const { return m_Role == PeerRole::Client; }
    int32_t GetOwnPlayerID() const { return m_OwnPlayerID; }
    NetKit::Peer& GetPeer() { return m_Peer; }
    PeerAddress GetOwnAddress() const { return m_Peer.GetOwnAddress(); }
    uint16_t GetOwnPort() const { return m_Peer.IsActive() ? GetOwnAddress().port : 0; }
    bool HasIncomingPassword() const { return m_Peer.HasIncomingPassword(); }
    int32_t GetMaxConnections() const { return m_MaximumConnections; }
    bool GetUseNat() const { return m_UseNat; }
    bool GetUseProxy() const { return m_UseProxy; }
    uint16_t GetRelayPort() const { return m_RelayPort; } // the proxy's port for this server
    int GetDebugLevel() const { return m_DebugLevel; }
    PeerAddress GetMessageSender() const { return m_MessageSender; } // unassigned while no message is handled
    uint32_t CountReportOf(PeerAddress peer) { return ++m_ReportCounts[peer.ip]; }
    uint64_t GetTimestamp() const { return NetKit::GetTimeMilliseconds(); }

    // Players
    std::span<const NetworkPlayerRecord> GetPlayerList() const { return m_Players; } // valid until scripts run
    int32_t GetPlayerCount() const { return int32_t(m_Players.size()); }
    NetworkPlayerRecord* FindPlayer(PeerAddress address);
    int32_t FindPlayerID(PeerAddress address) const;
    PeerAddress GetPlayerAddress(int32_t playerID) const;
    bool IsSendingEnabled(PeerAddress address, uint32_t group) const;
    size_t GetScopeIndexCount() const { return m_UsedScopeIndices.size(); }
    bool SendToPlayer(const NetworkPlayerRecord& player, const BitStream& message,
                      NetKit::Reliability reliability = NetKit::Reliability::ReliableOrdered);

    // Views
    void AddView(NetworkView& view);
    void RemoveView(NetworkView& view);
    NetworkView* FindNetworkView(const NetworkViewID& id) const; // reports when there is none
    int32_t FindViewIDOwner(const NetworkViewID& id) const { return m_ViewIDs.FindOwner(id); }
    bool IsViewIDMine(const NetworkViewID& id) const { return FindViewIDOwner(id) == m_OwnPlayerID; }

    void ForgetLevel() { m_DestroyedLevelViews.clear(); } // called when its objects are gone

    // Networked objects (NetworkObjects.cpp)
    std::optional<NetworkViewID> AllocateViewID();
    /// Clones an object on all peers, including players who join later. It must be a prefab that has a network view, or
    /// a component of one.
    Object* Instantiate(Object& prefab, const Vector3f& position, const Quaternionf& rotation, uint32_t group = 0);
    void Destroy(const NetworkViewID& id);

    // Calls (NetworkCalls.cpp)
    /// Removes calls from the server's buffer; kNoPlayer and the zero ID stand for all.
    void RemoveRPCs(int32_t playerID, const NetworkViewID& viewID, GroupMask groups);

    void ProcessMessage(const Packet& packet); // NetworkMessages.cpp

private:
    enum RPCMode { kToServer = 0, kToOthers = 1, kToAll = 2, kReceiversMask = 3, kBuffered = 4 };
    bool Send(const BitStream& message, PeerAddress target);

    // NetworkManager.cpp
    void ReceiveMessages();
    void SendStates();
    size_t AllocateScopeIndex();

    // NetworkSessions.cpp
    int StartPeer(uint16_t port, int maximumIncoming);
    int ConnectToHost(PeerAddress server, const std::string& password);
    int ConnectToProxy();
    int ConnectToFacilitator();
    void SetUseNat(bool useNat);
    void HandlePong(PeerAddress sender);
    void CheckInternalConnect();

    // NetworkMessages.cpp
    bool IsService(PeerAddress address) const;
    void HandleConnectionAccepted(PeerAddress sender);
    void HandleIncomingConnection(PeerAddress sender);
    void HandleDisconnection(PeerAddress sender, uint8_t reason);
    bool HandleRefusal(PeerAddress sender, uint8_t reason);
    void HandleClientInitRequest(const Packet& packet, BitStream& request, PeerAddress relayedAddress);
    void HandleClientInitialization(const Packet& packet);
    void ReceiveStateUpdate(BitStream message, PeerAddress sender);
    void ClientDisconnected(PeerAddress address);
    void ServerDisconnected(uint8_t reason);

    // NetworkTraversal.cpp
    bool HandleNATNotice(const Packet& packet);
    BitStream MakeProxiedClientInitRequest() const;
    void InitializeProxyServer();
    void HandleProxyServerInit(BitStream answer);
    void HandleRelayedMessage(const Packet& packet);

    // NetworkCalls.cpp
    bool SendRPC(const NetworkPlayerRecord& to, std::string_view name, const BitStream& parameters,
                 const uint64_t* timestamp);
    void RelayRPC(const NetKit::RPCCall& call, int mode, const NetworkViewID& viewID, uint32_t group,
                  const std::vector<NetworkViewID>& madeViews = {});
    void BroadcastRPC(const std::string& name, const BitStream& parameters, PeerAddress excluded,
                      const uint64_t* timestamp, uint32_t group);
    void AddBufferedRPC(BufferedRPC call);
    void SendBufferedRPCs(const NetworkPlayerRecord& player);
    void RemoveCallsOfDestroyedView(const NetworkViewID& id);
    void HandleRemoveRPCs(BitStream request);

    // NetworkObjects.cpp
    void RegisterReservedRPCs();
    void HandleInstantiate(NetKit::RPCCall& call);
    void HandleDestroy(NetKit::RPCCall& call);
    void HandleBatchRequest(NetKit::RPCCall& call);
    void HandleBatch(NetKit::RPCCall& call);
    Object* NetworkInstantiate(const InstantiateParameters& parameters, const NetKit::RPCCall& call);
    uint32_t DestroyLocally(const NetworkViewID& id);
    void DestroyWhatTheLevelHasLost(const NetworkPlayerRecord& newcomer);

    int32_t m_DebugLevel = 0;
    float m_Sendrate = 15; // state updates a second
    std::map<AssetGUID, PPtr<GameObject>> m_AssetToPrefab;
    std::map<InstanceID, AssetGUID> m_PrefabToAsset;
    int32_t m_MinimumAllocatableViewIDs;

    NetKit::NatPunchthroughClient m_NATPunchthrough;
    NetKit::Peer m_Peer;
    NetKit::RPCTable m_RPCs;
    std::vector<NetworkView*> m_Views;

    // The session
    PeerRole m_Role = PeerRole::None;
    bool m_IsMessageQueueRunning = true;
    int32_t m_OwnPlayerID = kNoPlayer, m_HighestPlayerID = 0, m_MaximumConnections = 0;
    std::vector<NetworkPlayerRecord> m_Players;
    PeerAddress m_MessageSender;
    std::map<uint32_t, uint32_t> m_ReportCounts; // by IP, so that a new connection doesn't reset a peer's count
    std::vector<bool> m_UsedScopeIndices;
    ViewIDAllocator m_ViewIDs;
    RPCBuffer m_RPCBuffer;
    std::vector<NetworkViewID> m_DestroyedLevelViews; // of the current level
    GroupMask m_SendingGroups = 0;
    double m_LastSendTime = -1; // seconds of real time

    // A client's way to its server
    PeerAddress m_ServerAddress; // the proxy's address, once the server has answered through it
    std::string m_ServerPassword;
    PeerAddress m_JoiningAddress; // the only peer that may answer the request to join, once
    NetKit::PeerGUID m_NATTarget = 0;
    std::optional<double> m_InternalConnectStart;

    // Outside services
    bool m_UseNat = false, m_UseProxy = false;
    PeerAddress m_ProxyAddress, m_TesterAddress;
    PeerAddress m_PreviousFacilitator, m_OldMasterServer; // disconnected from on purpose
    std::string m_ProxyPassword;
    uint16_t m_RelayPort = 0;
    std::unique_ptr<ConnectionTester> m_Tester;
    ConnectionTester::Status m_LastTestStatus = ConnectionTester::kUndetermined;
    PingQueue m_Pings;
};

NetworkManager* GetNetworkManagerPtr();
inline NetworkManager& GetNetworkManager() { return *GetNetworkManagerPtr(); }

inline void NotifyAllGameObjects(const MessageCall& message) { SendMessageToAllActiveGameObjects(message); }
