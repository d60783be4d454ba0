#include "Runtime/Network/NetworkManager.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Input/InputManager.h"
#include "Runtime/Network/MasterServerInterface.h"
#include "Runtime/Network/NetworkLog.h"
#include "Runtime/Network/NetworkView.h"
#include "Runtime/Settings/TimeManager.h"
#include "Runtime/Transfer/Transfer.h"
#include <unordered_set>

constexpr int32_t kDefaultMinimumViewIDs = 100;

NetworkManager* GetNetworkManagerPtr() {
    return static_cast<NetworkManager*>(GetManagerInSlot(ManagerSlot::NetworkManager));
}

// ---- stored form

template <class Kind> void AssetGUID::Transfer(Kind& transfer) {
    transfer.Transfer(data[0], "data[0]");
    transfer.Transfer(data[1], "data[1]");
    transfer.Transfer(data[2], "data[2]");
    transfer.Transfer(data[3], "data[3]");
}

template <class Kind> void NetworkManager::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_DebugLevel, "m_DebugLevel");
    transfer.Transfer(m_Sendrate, "m_Sendrate");
    transfer.Transfer(m_AssetToPrefab, "m_AssetToPrefab", kHiddenField);
}
IMPLEMENT_TRANSFER(NetworkManager)

void NetworkManager::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    m_PrefabToAsset.clear();
    for (const auto& [guid, prefab] : m_AssetToPrefab) m_PrefabToAsset[prefab.GetInstanceID()] = guid;
}

bool NetworkManager::AddPrefab(const AssetGUID& guid, GameObject& prefab) {
    if (!m_AssetToPrefab.emplace(guid, &prefab).second) return false;
    m_PrefabToAsset[prefab.GetInstanceID()] = guid;
    return true;
}

// ---- life

NetworkManager::NetworkManager()
    : m_MinimumAllocatableViewIDs(kDefaultMinimumViewIDs),
      m_ProxyAddress(kProxyService.GetUnresolvedAddress()),
      m_TesterAddress(kConnectionTesterService.GetUnresolvedAddress()) {
    SetFacilitatorAddress(kFacilitatorService.GetUnresolvedAddress());
    RegisterReservedRPCs();
}

NetworkManager::~NetworkManager() = default;

void NetworkManager::ApplicationQuitHook() {
    constexpr int kGoodbyeTime = 100; // milliseconds
    if (!GetInputManager().quitRequested) return;
    Disconnect(kGoodbyeTime, true);
    m_MinimumAllocatableViewIDs = kDefaultMinimumViewIDs;
    m_MaximumConnections = 0;

    SetUseNat(false);
    SetFacilitatorAddress(kFacilitatorService.GetUnresolvedAddress());
    SetProxy();
    m_UseProxy = false;

    m_TesterAddress = kConnectionTesterService.GetUnresolvedAddress();
    m_Tester.reset();
    m_LastTestStatus = ConnectionTester::kUndetermined;
    m_Pings.WaitForRunningPing();
}

// ---- a frame

void NetworkManager::FrameUpdateHook() {
    CheckInternalConnect();
    if (m_Tester) m_LastTestStatus = m_Tester->Update();
    m_Pings.Update();
    ReceiveMessages();
    SendStates();
}

void NetworkManager::ReceiveMessages() {
    while (m_IsMessageQueueRunning) {
        const std::optional<Packet> packet = m_Peer.Receive();
        if (!packet) break;
        if (!NetKit::IsNotice(NetKit::GetMessageID(packet->data))) m_MessageSender = packet->sender;
        MasterServerInterface* master = GetMasterServerInterfacePtr();
        if (master && packet->sender == master->GetAddress())
            master->ProcessPacket(*packet, MasterServerInterface::kManagerPeer);
        else
            ProcessMessage(*packet);
        m_MessageSender = {};
    }
}

void NetworkManager::SendStates() {
    if (m_Players.empty()) return;
    const double now = GetTimeManager().GetRealtimeSinceStartup();
    if (!(m_LastSendTime + 1 / double(m_Sendrate) < now)) return;

    // Scripts that pack their state may destroy views, whose memory stays until the frame ends.
    const TempVector<NetworkView*> views(m_Views.begin(), m_Views.end());
    const auto hash = [](const NetworkViewID& id) { return size_t(id.m_ID); };
    std::unordered_set<NetworkViewID, decltype(hash)> seen(views.size());
    const PeerAddress ownAddress = GetOwnAddress();
    for (NetworkView* view : views) {
        if (view->IsDestroyed() || !view->IsActive() || !view->IsSynchronized()) continue;
        view->ReceiveHeldStates();
        if (view->IsDestroyed()) continue;
        const NetworkViewID& id = view->GetViewID();
        if (id == NetworkViewID()) continue;   // no peer could tell whose state it is
        if (!seen.insert(id).second) continue; // the others would take a copy for the object
        if (!HasGroup(m_SendingGroups, view->GetGroup())) continue;
        if (IsServer())
            view->SendStateToAll();
        else if (view->GetOwnerAddress() == ownAddress)
            view->SendState(m_ServerAddress, false);
    }
    m_LastSendTime = now;
}

// ---- the connection test

void NetworkManager::TestConnection(ConnectionTester::Mode mode) {
    ResolveServerAddress(m_TesterAddress, kConnectionTesterService);
    m_Tester = std::make_unique<ConnectionTester>(m_TesterAddress, mode, GetOwnPort());
    m_LastTestStatus = ConnectionTester::kUndetermined;
}

// ---- players

static auto* FindByAddress(auto& players, PeerAddress address) {
    const auto found = std::ranges::find(players, address, &NetworkPlayerRecord::address);
    return found != players.end() ? &*found : nullptr;
}

NetworkPlayerRecord* NetworkManager::FindPlayer(PeerAddress address) { return FindByAddress(m_Players, address); }

int32_t NetworkManager::FindPlayerID(PeerAddress address) const {
    const NetworkPlayerRecord* player = FindByAddress(m_Players, address);
    return player ? player->playerID : kNoPlayer;
}

PeerAddress NetworkManager::GetPlayerAddress(int32_t playerID) const {
    const auto found = std::ranges::find(m_Players, playerID, &NetworkPlayerRecord::playerID);
    return found != m_Players.end() ? found->address : PeerAddress();
}

bool NetworkManager::IsSendingEnabled(PeerAddress address, uint32_t group) const {
    if (const NetworkPlayerRecord* player = FindByAddress(m_Players, address))
        return HasGroup(player->sendGroups, group);
    NetworkInfo(nullptr, "NetworkPlayer instance not found for address %s, probably not connected",
                address.ToString().c_str());
    return false;
}

size_t NetworkManager::AllocateScopeIndex() {
    const auto index = size_t(std::ranges::find(m_UsedScopeIndices, false) - m_UsedScopeIndices.begin());
    if (index == m_UsedScopeIndices.size()) m_UsedScopeIndices.push_back(true);
    m_UsedScopeIndices[index] = true;
    for (NetworkView* view : m_Views) {
        view->SetInitialStateSent(index, false);
        view->SetScope(index, true);
    }
    return index;
}

bool NetworkManager::Send(const BitStream& message, PeerAddress target) {
    return m_Peer.Send(message, NetKit::Reliability::ReliableOrdered, target);
}

bool NetworkManager::SendToPlayer(const NetworkPlayerRecord& player, const BitStream& message,
                                  NetKit::Reliability reliability) {
    if (!player.isRelayed) return m_Peer.Send(message, reliability, player.address);
    BitStream relayed = NetKit::MakeMessage(NetworkMessageID::ProxyRelayToClient);
    relayed.WriteAddress(player.address);
    relayed.WriteBytes(message.GetBytes());
    return m_Peer.Send(relayed, reliability, m_ProxyAddress);
}

// ---- views

void NetworkManager::AddView(NetworkView& view) {
    m_Views.push_back(&view);
    std::erase(m_DestroyedLevelViews, view.GetViewID());
}

void NetworkManager::RemoveView(NetworkView& view) {
    std::erase(m_Views, &view);
    // The view may end without Destroy, as in a level change. A copy that a script has made of an object shares its ID,
    // and whichever of them is left keeps the calls.
    if (std::ranges::find(m_Views, view.GetViewID(), &NetworkView::GetViewID) == m_Views.end())
        RemoveCallsOfDestroyedView(view.GetViewID());
}

NetworkView* NetworkManager::FindNetworkView(const NetworkViewID& id) const {
    NetworkView* unused = nullptr; // comes last: a copy shares the ID of the hidden object that it was made from
    for (NetworkView* view : m_Views) {
        if (id == NetworkViewID() || view->GetViewID() != id || view->IsDestroyed()) continue;
        if (view->IsActive() && view->IsSynchronized()) return view;
        if (!unused) unused = view;
    }
    if (!unused)
        NetworkError(nullptr, "View ID %s not found during lookup. Strange behaviour may occur", id.ToString().c_str());
    return unused;
}
