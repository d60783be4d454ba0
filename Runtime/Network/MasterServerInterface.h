#pragma once
#include "Platform/Net/Peer.h"
#include "Runtime/Network/HostData.h"
#include "Runtime/Network/ServerAddress.h"
#include "Runtime/Objects/Managers/GameManager.h"
#include <cmath>

/// The client of a master server, an outside service that lists running games by their type. A server registers over
/// the network manager's peer, and keeps its row up to date; anyone asks for the list over a peer of this one's own.
/// Scripts hear the outcome through OnMasterServerEvent.
class MasterServerInterface : public GlobalGameManager {
    ENGINE_CLASS(MasterServerInterface, GlobalGameManager, 155)
public:
    enum Event { kNoGameType, kNoGameName, kNoServer, kRegistrationSucceeded, kHostListReceived };
    enum Origin { kManagerPeer, kQueryPeer };

    PeerAddress GetAddress() const { return m_Address; }
    void SetAddress(PeerAddress address) { m_Address = address; }
    void SetUpdateRate(int32_t seconds) { m_UpdateRate = seconds; } // interval of automatic updates; 0 turns them off
    void SetDedicatedServer(bool dedicated) { m_IsDedicated = dedicated; } // a dedicated server's host is no player

    /// At most once in two seconds: a call that comes sooner is dropped.
    void RegisterHost(const std::string& gameType, const std::string& gameName, const std::string& comment);
    void SendHostUpdate(); // sends nothing if nothing has changed
    void UnregisterHost();

    void QueryHostList(const std::string& gameType);
    const std::vector<HostData>& GetHostList() const { return m_HostList; }
    void ClosePeer();

    void ProcessPacket(const Packet& packet, Origin origin);
    void FrameUpdateHook() override;
    void ApplicationQuitHook() override;

private:
    bool ConnectThroughManager();
    bool ConnectQueryPeer();
    bool UpdateHostColumns(); // returns true if the row has changed
    void SendRegistration();
    void SendRow(std::optional<uint32_t> hostID);
    void GiveUp(Origin origin);
    void HandleConnectionLost(Origin origin);
    void TakeHostList(BitStream table);
    void FollowRedirect(BitStream redirect);

    PeerAddress m_Address = kMasterServerService.GetUnresolvedAddress();

    // Registration
    static constexpr int32_t kDefaultUpdateRate = 10;
    int32_t m_UpdateRate = kDefaultUpdateRate;
    bool m_IsDedicated = false;
    HostData m_Host;
    std::vector<NetKit::Database::Column> m_HostColumns; // the row as it was last sent
    std::optional<uint32_t> m_HostID;
    bool m_IsRegistrationPending = false, m_IsRegistered = false;
    double m_LastUpdateTime = -INFINITY;

    // Queries
    NetKit::Peer m_QueryPeer;
    std::string m_QueriedGameType;
    std::vector<HostData> m_HostList;
    bool m_IsQueryPending = false;
    double m_LastQueryTime = 0;
};

MasterServerInterface* GetMasterServerInterfacePtr();
inline MasterServerInterface& GetMasterServerInterface() { return *GetMasterServerInterfacePtr(); }
