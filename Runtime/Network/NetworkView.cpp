#include "Runtime/Network/NetworkView.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Network/NetworkLog.h"
#include "Runtime/Network/NetworkManager.h"
#include "Runtime/Network/ObservedState.h"
#include "Runtime/Transfer/Transfer.h"

using namespace NetworkMessageID;

template <class Kind> void NetworkView::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_ViewID, "m_ViewID");
    transfer.Transfer(m_Observed, "m_Observed");
    transfer.Transfer(m_Group, "m_Group");
    transfer.Transfer(m_StateSynchronization, "m_StateSynchronization");
}
IMPLEMENT_TRANSFER(NetworkView)

// ---- registration. The manager knows a view from its first activation, or from when it has an ID, until its end:
// an inactive view still needs the deltas that later ones build on, and the call that destroys it.

void NetworkView::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    if (IsActive() || m_ViewID.m_IsSceneID) Register();
}

void NetworkView::WillBeDestroyed() {
    Unregister();
    Super::WillBeDestroyed();
}

void NetworkView::Register() {
    if (GetNetworkManagerPtr() && !std::exchange(m_IsRegistered, true)) GetNetworkManager().AddView(*this);
}

void NetworkView::Unregister() {
    if (std::exchange(m_IsRegistered, false) && GetNetworkManagerPtr()) GetNetworkManager().RemoveView(*this);
}

void NetworkView::SetObserved(Component* observed, Synchronization mode) {
    m_Observed = observed;
    m_StateSynchronization = mode;
    m_InitialStateSent.clear();
}

void NetworkView::SetViewID(const NetworkViewID& id) {
    const NetworkManager& manager = GetNetworkManager();
    NetworkLog(this, "Assigning a view ID: old view ID '%s', new view ID '%s'\n", m_ViewID.ToString().c_str(),
               id.ToString().c_str());
    if (manager.IsViewIDMine(id))
        m_OwnerAddress = manager.GetOwnAddress();
    else if (manager.IsServer())
        m_OwnerAddress = manager.GetPlayerAddress(manager.FindViewIDOwner(id));
    else
        m_OwnerAddress.ip = 0;
    m_Scope.resize(manager.GetScopeIndexCount(), true);
    m_ViewID = id;
    Register();
}

// ---- scope

bool NetworkView::IsInScope(size_t scopeIndex) {
    if (scopeIndex >= m_Scope.size()) SetScope(scopeIndex, true);
    return m_Scope[scopeIndex];
}

void NetworkView::SetScope(size_t scopeIndex, bool inScope) {
    const bool isNew = scopeIndex >= m_Scope.size();
    if (isNew) m_Scope.resize(scopeIndex + 1, true);
    m_Scope[scopeIndex] = inScope;
    NetworkInfo(this, isNew ? "New scope index %d is now %s scope for %s" : "Scope index %d is now %s scope for %s",
                int(scopeIndex), inScope ? "in" : "out of", m_ViewID.ToString().c_str());
}

void NetworkView::SetInitialStateSent(size_t scopeIndex, bool sent) {
    if (scopeIndex < m_InitialStateSent.size())
        NetworkInfo(this, "Initial state being sent to index %d", int(scopeIndex));
    else if (sent)
        m_InitialStateSent.resize(scopeIndex + 1);
    else
        return;
    m_InitialStateSent[scopeIndex] = sent;
}

void NetworkView::ClearInitialState() {
    m_InitialStateSent.clear();
    m_HeldStates.Clear();
    m_OwnerAddress.ip = 0;
}

// ---- sending

bool NetworkView::PackState(BitStream& stream, std::span<const uint8_t> reference, uint8_t messageID) {
    const NetworkManager& manager = GetNetworkManager();
    if (manager.IsClient() && manager.GetUseProxy()) stream.Write(ProxyClientMessage);
    stream.Write(NetKit::kTimestamp);
    stream.Write(manager.GetTimestamp());
    stream.Write(messageID);

    StatePacker packer(stream, StatePacker::kWriting, IsDeltaCompressed() ? &m_NewState : nullptr, reference);
    if (!m_ViewID.Write(stream)) packer.Fail();
    Component* observed = m_Observed;
    if (observed && !SerializeObserved(*observed, packer, {.viewID = m_ViewID}))
        ReportErrorAbout(GetInstanceID(),
                         "Network View synchronization of  %s is not supported. Pack the state manually from a script.",
                         observed->GetClassName());
    if (IsDestroyed()) return false;
    if (!packer.IsOK())
        NetworkError(this, "The state of %s has a view ID that is too large to be sent.", m_ViewID.ToString().c_str());
    return packer.IsOK() && (packer.HasChanged() || messageID == StateInitial);
}

void NetworkView::SendState(PeerAddress address, bool broadcast) {
    const NetworkManager& manager = GetNetworkManager();
    Receivers updates, newcomers;
    for (const NetworkPlayerRecord& player : manager.GetPlayerList()) {
        const size_t index = player.scopeIndex;
        const bool hasInitialState = index < m_InitialStateSent.size() && m_InitialStateSent[index];
        const bool isAddressed = broadcast ? player.address != address : player.address == address;
        const bool isSelected =
            manager.IsClient() || (isAddressed && manager.IsSendingEnabled(player.address, m_Group));
        if (!isSelected || !IsInScope(index)) {
            if (hasInitialState) m_InitialStateSent[index] = false; // it misses what later deltas build on
            continue;
        }
        (hasInitialState ? updates : newcomers).push_back(player);
        if (!hasInitialState) SetInitialStateSent(index, true);
    }
    if (!updates.empty()) SendTo(updates, StateUpdate, broadcast);
    if (newcomers.empty() || IsDestroyed()) return;
    const StatePacker::Record stateOfOthers = m_LastSentState;
    SendTo(newcomers, StateInitial, broadcast);
    // Deltas build on the state that was packed last. A script may have packed another for the others: then all get the
    // next one whole.
    if (!updates.empty() && m_LastSentState != stateOfOthers) m_InitialStateSent.clear();
}

void NetworkView::SendTo(const Receivers& receivers, uint8_t messageID, bool broadcast) {
    const bool isInitial = messageID == StateInitial;
    BitStream message;
    if (!PackState(message, isInitial ? std::span<const uint8_t>() : m_LastSentState, messageID)) return;
    m_LastSentState.swap(m_NewState);

    using enum NetKit::Reliability;
    for (const NetworkPlayerRecord& player : receivers) {
        if (!GetNetworkManager().SendToPlayer(player, message,
                                              isInitial || IsDeltaCompressed() ? ReliableOrdered : UnreliableSequenced))
            NetworkError(this, "Failed to send %s%s update", player.isRelayed ? "relayed " : "",
                         isInitial ? "initial" : "state");
        if (player.isRelayed && IsNetworkLogOn())
            NetworkLog(this, "Sending %s relay message through proxy, destination is %s",
                       isInitial ? "initial state" : "state update", player.address.ToString().c_str());
    }
    if (IsNetworkLogOn())
        NetworkLog(this, "Sending generic %sstate update, broadcast %s, view ID '%s'\n", isInitial ? "initial " : "",
                   broadcast ? "on" : "off", m_ViewID.ToString().c_str());
}

// ---- receiving

void NetworkView::ReceiveState(BitStream& stream, const NetworkMessageInfo& info, uint8_t messageID) {
    if (messageID == StateInitial) m_HeldStates.Clear();
    if (IsHiddenScript(m_Observed)) {
        if (!IsDeltaCompressed()) return; // the next state is whole, too
        // One that stays hidden for long reads them all the same, since those that follow build on each of them.
        if (m_HeldStates.Add(stream, info, messageID)) return;
    }
    ApplyHeldStates();
    if (!IsDestroyed()) ApplyState(stream, info, messageID);
}

/// A script that was hidden reads the states that it has missed.
void NetworkView::ReceiveHeldStates() {
    if (m_HeldStates.IsEmpty() || IsHiddenScript(m_Observed))
        return; // the script may be on a child that is still hidden
    ApplyHeldStates();
}

void NetworkView::ApplyHeldStates() {
    for (HeldStates::State& held : m_HeldStates.TakeAll())
        if (!IsDestroyed()) ApplyState(held.stream, held.info, held.messageID);
}

void NetworkView::ApplyState(BitStream& stream, const NetworkMessageInfo& info, uint8_t messageID) {
    const bool isInitial = messageID == StateInitial;
    if (!isInitial && !m_HasReceivedInitialState && IsDeltaCompressed())
        return NetworkError(
            this, "Received state update for view ID %s but no initial state has ever been sent. Ignoring message.\n",
            m_ViewID.ToString().c_str());
    if (isInitial) {
        m_HasReceivedInitialState = true;
        m_LastReceivedState.clear();
    }

    StatePacker packer(stream, StatePacker::kReading, IsDeltaCompressed() ? &m_NewState : nullptr, m_LastReceivedState);
    Component* observed = m_Observed;
    if (!observed)
        NetworkNotice(
            this, "Receiving state for an object whose network view exists but the observed object no longer exists");
    else if (!SerializeObserved(*observed, packer, info))
        ReportErrorAbout(GetInstanceID(), "Network View synchronization error. Received packet but the observed class "
                                          "is not supported as a synchronization type");
    if (IsDestroyed()) return;

    // The sender already uses this state as its reference, so it becomes the reference here, even if it could not be
    // applied.
    if (!m_NewState.empty()) m_LastReceivedState.swap(m_NewState);
    if (!packer.IsOK())
        NetworkError(this, "The state for view ID %s is too short, or not finite. Ignoring message.",
                     m_ViewID.ToString().c_str());
    else if (IsNetworkLogOn())
        NetworkLog(this, "Received state update for view ID %s\n", m_ViewID.ToString().c_str());
}
