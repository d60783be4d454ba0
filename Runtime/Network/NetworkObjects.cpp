// The network manager's four reserved calls: making and destroying objects on all peers, and dealing out view IDs.
#include "Runtime/Network/InvokeRPCMethod.h"
#include "Runtime/Network/NetworkLog.h"
#include "Runtime/Network/NetworkManager.h"
#include "Runtime/Network/NetworkView.h"
#include "Runtime/Network/ObservedState.h"
#include "Runtime/Objects/GameObjectOf.h"
#include "Runtime/Objects/Loading/Duplicate.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Scripting/ScriptBehaviour.h"

using NetKit::RPCCall;

namespace {
constexpr const char* kInstantiateRPC = "__RPCNetworkInstantiate";
constexpr const char* kDestroyRPC = "__RPCNetworkDestroy";
constexpr const char* kBatchRequestRPC = "__RPCRequestViewIDBatch";
constexpr const char* kBatchRPC = "__RPCReceiveViewIDBatch";
} // namespace

struct InstantiateParameters {
    static constexpr uint8_t kWholePrefab = 255;
    int32_t group = 0;
    AssetGUID asset = {};
    uint8_t componentIndex = kWholePrefab;
    Vector3f position = {};
    Quaternionf rotation = {};
    std::vector<NetworkViewID> viewIDs = {};

    bool Serialize(BitStream& stream, StatePacker::Direction direction) {
        constexpr size_t kLeastIDBits = 16;
        StatePacker packer(stream, direction);
        packer.Serialize(group);
        for (uint32_t& word : asset.data) packer.Serialize(reinterpret_cast<int32_t&>(word));
        packer.Serialize(componentIndex);
        packer.PackNetworkVector3(position, 0);
        packer.PackNetworkQuaternion(rotation, 0);
        auto count = int32_t(viewIDs.size());
        packer.Serialize(count);
        if (packer.IsReading() && uint32_t(count) > stream.GetUnreadBits() / kLeastIDBits) return false;
        viewIDs.resize(size_t(count));
        for (NetworkViewID& id : viewIDs) packer.Serialize(id);
        return packer.IsOK() && AreFinite(position, rotation);
    }
};

namespace {
/// Depth first, each game object's own before its children's: the order in which views take their IDs.
Vector<Component*> CollectComponents(const GameObject& root, ClassID id) {
    Vector<Component*> found;
    root.CollectComponentsInHierarchy(true, id, found);
    return found;
}

/// Returns false if there are more or fewer IDs than views.
bool AssignViewIDs(const GameObject& root, std::span<const NetworkViewID> ids) {
    const Vector<Component*> views = CollectComponents(root, NetworkView::kClassID);
    for (size_t i = 0; i < std::min(views.size(), ids.size()); ++i)
        static_cast<NetworkView*>(views[i])->SetViewID(ids[i]);
    return views.size() == ids.size();
}

void SendNetworkInstantiateMessage(const GameObject& root, const RPCCall& call) {
    for (Component* component : CollectComponents(root, ScriptBehaviour::kClassID)) {
        if (component->IsDestroyed()) continue; // another of these scripts has destroyed it
        auto& script = static_cast<ScriptBehaviour&>(*component);
        BitStream noArguments;
        if (!script.GetScriptClass())
            NetworkError(script.GetGameObject(),
                         "Network instantiated object, %s, has a missing script component attached", script.GetName());
        else if (const Script::Method* method = script.FindMethod("OnNetworkInstantiate"))
            InvokeRPCMethod(script, *method, noArguments, call.sender, {}, call.timestamp, nullptr);
    }
}

std::nullptr_t Refuse(const char* reason) {
    NetworkError(nullptr, "%s", reason);
    return nullptr;
}
} // namespace

void NetworkManager::RegisterReservedRPCs() {
    m_RPCs.Register(kInstantiateRPC, [this](RPCCall& call) { HandleInstantiate(call); });
    m_RPCs.Register(kDestroyRPC, [this](RPCCall& call) { HandleDestroy(call); });
    m_RPCs.Register(kBatchRequestRPC, [this](RPCCall& call) { HandleBatchRequest(call); });
    m_RPCs.Register(kBatchRPC, [this](RPCCall& call) { HandleBatch(call); });
}

// ---- making objects. The call is sent before the object's scripts run, so that what they send arrives after it.

Object* NetworkManager::Instantiate(Object& prefab, const Vector3f& position, const Quaternionf& rotation,
                                    uint32_t group) {
    if (m_Role == PeerRole::None) return Refuse("Network.Instantiate needs a server, or a connection to one.");
    const GameObject* root = GameObjectOf(&prefab);
    const auto asset = root ? m_PrefabToAsset.find(root->GetInstanceID()) : m_PrefabToAsset.end();
    if (asset == m_PrefabToAsset.end())
        return Refuse("Network.Instantiate takes only prefabs that have a network view.");

    InstantiateParameters parameters = {
        .group = int32_t(group), .asset = asset->second, .position = position, .rotation = rotation};
    const auto components = root->GetComponents();
    for (size_t i = 0; i < std::min<size_t>(components.size(), InstantiateParameters::kWholePrefab); ++i)
        if (components[i].component.Get() == &prefab) parameters.componentIndex = uint8_t(i);
    for (size_t i = CollectComponents(*root, NetworkView::kClassID).size(); i > 0; --i) {
        const std::optional<NetworkViewID> id = AllocateViewID();
        if (!id)
            return Refuse("Network.Instantiate has run out of view IDs. Raise the minimum of allocatable view IDs.");
        parameters.viewIDs.push_back(*id);
    }

    RPCCall call = {kInstantiateRPC, {}, GetOwnAddress(), GetTimestamp()};
    if (!parameters.Serialize(call.parameters, StatePacker::kWriting))
        return Refuse("Network.Instantiate needs a finite position and rotation.");
    if (IsServer())
        RelayRPC(call, kToAll | kBuffered, {}, group, parameters.viewIDs);
    else
        BroadcastRPC(call.name, call.parameters, {}, &call.timestamp, group);
    return NetworkInstantiate(parameters, call);
}

void NetworkManager::HandleInstantiate(RPCCall& call) {
    InstantiateParameters parameters;
    const bool isWhole = parameters.Serialize(call.parameters, StatePacker::kReading);
    const auto group = uint32_t(parameters.group);
    const NetworkPlayerRecord* player = FindPlayer(call.sender);
    if (!player || !HasGroup(player->receiveGroups, group))
        return NetworkInfo(nullptr, "Network.Instantiate was ignored since the group of the network view is disabled.");
    constexpr size_t kMostViews = 65536; // far more than any game has; a hostile player could fill the memory
    if (m_Views.size() >= kMostViews)
        return NetworkError(nullptr, "Network.Instantiate from %s was ignored: there are too many network views.",
                            call.sender.ToString().c_str());
    RelayRPC(call, kToAll | kBuffered, {}, group, parameters.viewIDs); // relayed even if it fails here
    if (isWhole)
        NetworkInstantiate(parameters, call);
    else
        Refuse("Network.Instantiate was ignored since its parameters are cut short or not finite.");
}

Object* NetworkManager::NetworkInstantiate(const InstantiateParameters& parameters, const RPCCall& call) {
    const auto entry = m_AssetToPrefab.find(parameters.asset);
    if (entry == m_AssetToPrefab.end())
        return Refuse(
            "Network.Instantiate on the receiving client failed because the asset couldn't be found in the project");
    GameObject* prefab = entry->second;
    if (!prefab) return Refuse("Network.Instantiate sent component but found asset is not a prefab.");
    Object* source = prefab;
    if (parameters.componentIndex != InstantiateParameters::kWholePrefab) {
        if (parameters.componentIndex >= prefab->GetComponents().size())
            return Refuse("Network.Instantiate component index is out of bounds.");
        source = prefab->GetComponents()[parameters.componentIndex].component.Get();
    }

    RemapTable clones;
    Object* clone = DuplicateObjectCore(*source, clones);
    GameObject& root = *GameObjectOf(clone);
    root.GetTransform()->SetWorldPositionAndRotation(parameters.position, parameters.rotation);
    if (!AssignViewIDs(root, parameters.viewIDs))
        NetworkError(nullptr, "Network.Instantiate received non-matching number of view id's as contained in prefab");
    AwakeClones(clones);
    if (!root.IsDestroyed()) SendNetworkInstantiateMessage(root, call);
    return clone->IsDestroyed() ? nullptr : clone;
}

// ---- destroying them

void NetworkManager::Destroy(const NetworkViewID& id) {
    BitStream parameters;
    if (!id.Write(parameters))
        return NetworkError(nullptr, "Network.Destroy can't send the view ID '%s': it is too large.",
                            id.ToString().c_str());
    BroadcastRPC(kDestroyRPC, parameters, {}, nullptr, DestroyLocally(id));
}

void NetworkManager::HandleDestroy(RPCCall& call) {
    NetworkViewID id;
    if (!FindPlayer(call.sender) || !id.Read(call.parameters))
        return NetworkError(nullptr, "Network.Destroy from %s was ignored: that is no player, or it names no view.",
                            call.sender.ToString().c_str());
    const uint32_t group = DestroyLocally(id);
    if (IsServer()) BroadcastRPC(kDestroyRPC, call.parameters, call.sender, nullptr, group);
}

/// Returns the view's group.
uint32_t NetworkManager::DestroyLocally(const NetworkViewID& id) {
    NetworkLog(nullptr, "Network destroying view ID '%s'", id.ToString().c_str());
    NetworkView* view = FindNetworkView(id);
    if (!view) {
        RemoveCallsOfDestroyedView(id);
        NetworkError(nullptr,
                     "Couldn't perform remote Network.Destroy because the network view '%s' could not be located.",
                     id.ToString().c_str());
        return 0;
    }
    if (id.m_IsSceneID) m_DestroyedLevelViews.push_back(id); // a client may host in this level later
    const uint32_t group = view->GetGroup();
    for (Component* each : CollectComponents(*view->GetGameObject(), NetworkView::kClassID))
        RemoveCallsOfDestroyedView(static_cast<NetworkView*>(each)->GetViewID());
    DisableAndScheduleDestroy(*view->GetGameObject());
    return group;
}

/// A player who joins later loads the level whole.
void NetworkManager::DestroyWhatTheLevelHasLost(const NetworkPlayerRecord& newcomer) {
    for (const NetworkViewID& id : m_DestroyedLevelViews) {
        BitStream parameters;
        if (id.Write(parameters)) SendRPC(newcomer, kDestroyRPC, parameters, nullptr);
    }
}

// ---- view IDs

std::optional<NetworkViewID> NetworkManager::AllocateViewID() {
    if (m_Role == PeerRole::None) return std::nullopt;
    if (IsServer() && m_ViewIDs.IsRunningLow()) m_ViewIDs.TakeOwnBatch();
    const std::optional<NetworkViewID> id = m_ViewIDs.AllocateID();
    if (IsClient() && m_ViewIDs.IsRunningLow() && SendRPC(m_Players.front(), kBatchRequestRPC, {}, nullptr))
        ++m_ViewIDs.batchesOutstanding;
    return id;
}

void NetworkManager::HandleBatchRequest(RPCCall& call) {
    const NetworkPlayerRecord* player = IsServer() ? FindPlayer(call.sender) : nullptr;
    if (!player) return NetworkError(nullptr, "Failed to send RPC batch to because he is not in the player list!");
    const std::optional<uint32_t> batch = m_ViewIDs.AllocateBatch(player->playerID);
    BitStream parameters;
    parameters.Write(batch.value_or(0));
    if (!batch || !SendRPC(*player, kBatchRPC, parameters, nullptr))
        return NetworkError(nullptr, "Failed to send RPC batch to client!");
    NetworkLog(nullptr, "Sent batch %d of size %d to %d\n", *batch, m_ViewIDs.GetBatchSize(), player->playerID);
}

void NetworkManager::HandleBatch(RPCCall& call) {
    uint32_t batch;
    if (!call.parameters.Read(batch) || call.sender != m_ServerAddress || m_ViewIDs.batchesOutstanding == 0)
        return NetworkError(nullptr, "Failed receiving RPC batch index");
    m_ViewIDs.FeedAvailableBatch(batch);
    --m_ViewIDs.batchesOutstanding;
}
