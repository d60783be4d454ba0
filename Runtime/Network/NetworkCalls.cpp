// How the network manager passes remote calls on, and keeps them for players who join later.
#include "Runtime/Core/Report.h"
#include "Runtime/Network/NetworkLog.h"
#include "Runtime/Network/NetworkManager.h"
#include "Runtime/Network/NetworkView.h"
#include <algorithm>

bool NetworkManager::SendRPC(const NetworkPlayerRecord& to, std::string_view name, const BitStream& parameters,
                             const uint64_t* timestamp) {
    BitStream message;
    NetKit::WriteRPC(message, name, parameters, timestamp);
    return SendToPlayer(to, message);
}

void NetworkManager::RelayRPC(const NetKit::RPCCall& call, int mode, const NetworkViewID& viewID, uint32_t group,
                              const std::vector<NetworkViewID>& madeViews) {
    NetworkLog(nullptr, "Relay RPC - name: %s - mode %d - sender %s", call.name.c_str(), mode,
               call.sender.ToString().c_str());
    if (!IsServer()) return;
    if ((mode & kReceiversMask) == kToOthers || (mode & kReceiversMask) == kToAll)
        BroadcastRPC(call.name, call.parameters, call.sender, &call.timestamp, group);
    const int32_t playerID = call.sender == GetOwnAddress() ? m_OwnPlayerID : FindPlayerID(call.sender);
    if (mode & kBuffered) AddBufferedRPC({call.name, viewID, playerID, group, call.parameters, madeViews});
}

void NetworkManager::BroadcastRPC(const std::string& name, const BitStream& parameters, PeerAddress excluded,
                                  const uint64_t* timestamp, uint32_t group) {
    for (const NetworkPlayerRecord& player : m_Players) {
        if (player.address == excluded || !HasGroup(player.sendGroups, group) || player.isDisconnecting) continue;
        if (SendRPC(player, name, parameters, timestamp)) continue;
        NetworkError(nullptr,
                     player.isRelayed ? "Couldn't send RPC function '%s' through proxy\n"
                                      : "Couldn't send RPC function '%s'\n",
                     name.c_str());
    }
}

// ---- the buffer

void NetworkManager::AddBufferedRPC(BufferedRPC call) {
    const std::string name = call.name;
    if (!m_RPCBuffer.Add(std::move(call)))
        return NetworkError(nullptr,
                            "The RPC buffer is full: players who join later will miss '%s'. Remove calls that "
                            "are no longer needed with RemoveRPCs.",
                            name.c_str());
    NetworkInfo(nullptr, "Added RPC '%s' to buffer.", name.c_str());
}

void NetworkManager::SendBufferedRPCs(const NetworkPlayerRecord& player) {
    const uint64_t now = GetTimestamp();
    for (const BufferedRPC& call : m_RPCBuffer.GetCalls())
        if (!SendRPC(player, call.name, call.parameters, &now))
            ReportError(player.isRelayed ? "Couldn't send buffered RPCs to proxied client"
                                         : "Couldn't send buffered RPCs to client");
}

/// Removes the calls to a view. The call that made an object is removed with the last of its views, or players who join
/// later would see the object again.
void NetworkManager::RemoveCallsOfDestroyedView(const NetworkViewID& id) {
    if (id == NetworkViewID()) return;
    const auto isLeft = [this](const NetworkViewID& other) { // a script may have destroyed it without Destroy
        return std::ranges::find(m_Views, other, &NetworkView::GetViewID) != m_Views.end();
    };
    m_RPCBuffer.Remove([&](BufferedRPC& call) {
        if (call.viewID == id) return true;
        return std::erase(call.madeViews, id) > 0 && std::ranges::none_of(call.madeViews, isLeft);
    });
}

void NetworkManager::RemoveRPCs(int32_t playerID, const NetworkViewID& viewID, GroupMask groups) {
    if (IsClient()) {
        BitStream request = NetKit::MakeMessage(NetworkMessageID::RemoveRPCs, playerID);
        const bool isEncodable = viewID.Write(request);
        request.Write(groups);
        if (!isEncodable || !Send(request, m_ServerAddress))
            return NetworkError(nullptr, "Failed to send remove RPCs command to network");
        return NetworkInfo(nullptr, "Sent remove RPCs player command to server");
    }

    const size_t removed = m_RPCBuffer.Remove([&](const BufferedRPC& call) {
        if (!HasGroup(groups, call.group)) return false;
        if (viewID != NetworkViewID() && viewID != call.viewID) return false;
        return playerID == kNoPlayer || playerID == call.playerID;
    });
    NetworkInfo(nullptr, "%d RPC function were removed with RemoveRPC", int(removed));
}

void NetworkManager::HandleRemoveRPCs(BitStream request) {
    const auto playerID = request.ReadOrZero<int32_t>();
    NetworkViewID viewID;
    if (!viewID.Read(request))
        return NetworkError(nullptr, "A request to remove RPCs has no view ID. Packet was ignored.");
    RemoveRPCs(playerID, viewID, request.ReadOrZero<GroupMask>());
}
