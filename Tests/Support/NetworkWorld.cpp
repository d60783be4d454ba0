/*
 * Sets up a scene with a boat prefab and builds by hand the messages that a peer would send. Two
 * test scripts do the listening: Lookout notes connection events, while Hold sits on the boat's
 * child, serializes a value and calls the test's hooks. Both report through static members of
 * NetworkWorld, since the engine creates the scripts and a test has no other link to them; the
 * constructor therefore resets these for each test. RunFrame drives the network by hand before the
 * world's own frame.
 */
#include "Tests/Support/NetworkWorld.h"
#include "Runtime/Bindings/Network/BindNetwork.h"
#include "Runtime/Input/RegisterInput.h"
#include "Runtime/Network/RegisterNetwork.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "Runtime/Settings/RegisterSettings.h"
#include "ScriptApi/Network/BitStream.h"

namespace Api = UlmarEngine;

namespace {
struct Hold : Api::ScriptBehaviour {
    static void Describe(Script::Description<Hold>& type) {
        type.Class<Api::ScriptBehaviour>("Test.Hold");
        type.Method("Start", &Hold::Start);
        type.Method("OnNetworkInstantiate", &Hold::OnNetworkInstantiate);
        type.Method("OnSerializeNetworkView", &Hold::OnSerializeNetworkView);
    }
    void Start() {
        if (NetworkWorld::whileStarting) NetworkWorld::whileStarting();
    }
    void OnNetworkInstantiate(Api::NetworkMessageInfo info) {
        NetworkWorld::heard.push_back("OnNetworkInstantiate " + std::to_string(info.sender.index));
    }
    void OnSerializeNetworkView(const Script::Ref<Api::BitStream>& stream, Api::NetworkMessageInfo) {
        // One static value serves the scripts of all boats, so it can't tell which boat wrote it.
        // The hook runs after it has passed through the stream.
        stream->Serialize(NetworkWorld::cargo);
        if (NetworkWorld::whileSerializing) NetworkWorld::whileSerializing();
    }
};

struct Lookout : Api::ScriptBehaviour {
// The bit_cast takes a player, an enum or whatever else has the size of an int, and fails to
// compile for other sizes. Player 1 is thus heard as "OnPlayerConnected 1". OnConnectedToServer
// has no parameter and is written out below.
#define HEAR(name, Parameter)                                                                                          \
    void name(Parameter value) { NetworkWorld::heard.push_back(#name " " + std::to_string(std::bit_cast<int>(value))); }
    HEAR(OnServerInitialized, Api::NetworkPlayer)
    HEAR(OnPlayerConnected, Api::NetworkPlayer)
    HEAR(OnPlayerDisconnected, Api::NetworkPlayer)
    HEAR(OnDisconnectedFromServer, Api::NetworkDisconnection)
    HEAR(OnFailedToConnect, Api::NetworkConnectionError)
    HEAR(OnFailedToConnectToMasterServer, Api::NetworkConnectionError)
    HEAR(OnMasterServerEvent, Api::MasterServerEvent)
    void OnConnectedToServer() { NetworkWorld::heard.push_back("OnConnectedToServer"); }

    static void Describe(Script::Description<Lookout>& type) {
        type.Class<Api::ScriptBehaviour>("Test.Lookout");
        type.Method("OnServerInitialized", &Lookout::OnServerInitialized);
        type.Method("OnPlayerConnected", &Lookout::OnPlayerConnected);
        type.Method("OnPlayerDisconnected", &Lookout::OnPlayerDisconnected);
        type.Method("OnDisconnectedFromServer", &Lookout::OnDisconnectedFromServer);
        type.Method("OnFailedToConnect", &Lookout::OnFailedToConnect);
        type.Method("OnFailedToConnectToMasterServer", &Lookout::OnFailedToConnectToMasterServer);
        type.Method("OnMasterServerEvent", &Lookout::OnMasterServerEvent);
        type.Method("OnConnectedToServer", &Lookout::OnConnectedToServer);
    }
};

// Adds a view to the observed component's own object. Both views of the prefab get the same ID,
// 1000, which is only a placeholder in the prefab; a call from MakeInstantiateCall brings a list
// of IDs of its own.
void Observe(Component& observed) {
    NetworkView* view = observed.GetGameObject()->AddComponent<NetworkView>();
    view->SetObserved(&observed, NetworkView::kReliableDeltaCompressed);
    view->SetViewID({.m_ID = 1000, .m_IsSceneID = 1});
    GetNetworkManager().RemoveView(*view); // the prefab is in the scene here, and must not send its state
}
} // namespace

// Members are made in the order of their declaration: the machine, then the world, which registers
// the network, and only then are the two managers looked up.
NetworkWorld::NetworkWorld() : world({RegisterSettings, RegisterInput, RegisterNetwork, BindNetwork}) {
    // Statics outlive a world, so what an earlier test heard, or a hook that refers to its local
    // variables, must not reach this one.
    heard.clear();
    cargo = 0;
    whileStarting = whileSerializing = nullptr;
    world.Add<Lookout>();
    // A million sends a second makes one due every 1e-6 seconds. RunFrame moves the clock by 1e-5,
    // ten times as much, so each frame is late enough to send.
    manager.SetSendRate(1e6f);

    boat = GameObject::Create("Boat");
    auto& hold = *Unwrap<Component>(world.Add<Hold>("Hold"));
    hold.GetGameObject()->GetTransform()->SetParent(boat->GetTransform(), SetParentMode::KeepLocalPose);
    Observe(*boat->GetTransform());
    Observe(hold);
    // Comes last, when the child and both views are in place. The key is the asset that
    // MakeInstantiateCall names by default.
    manager.AddPrefab(kBoat, *boat);
}

void NetworkWorld::RunFrame() {
    machine.time = machine.time + 1e-5;
    manager.FrameUpdateHook();
    master.FrameUpdateHook();
    world.RunFrame();
}

static BitStream MakeTimedCall(const char* name, const BitStream& parameters) {
    // A fixed time stamp, so that the messages are the same in each run.
    const uint64_t time = 1500;
    BitStream message;
    NetKit::WriteRPC(message, name, parameters, &time);
    return message;
}

// The order of the writes is the format of the message, so none may be moved.
BitStream MakeInstantiateCall(std::vector<uint32_t> viewIDs, int32_t statedCount, AssetGUID asset) {
    BitStream parameters;
    parameters.Write(int32_t(0));
    for (uint32_t word : asset.data) parameters.Write(word);
    parameters.Write(uint8_t(255));
    // The list holds ints, but the loop variable turns each into a float, so that floats and not
    // ints are written.
    for (float number : {1, 2, 3, 0, 0, 0, 1}) parameters.Write(number);
    // A negative count means the true one. Any other is written as it is, even if it doesn't fit
    // the list: with two IDs and a stated count of 1000, two IDs still follow.
    parameters.Write(statedCount < 0 ? int32_t(viewIDs.size()) : statedCount);
    for (uint32_t id : viewIDs) std::ignore = NetworkViewID{.m_ID = id}.Write(parameters);
    return MakeTimedCall("__RPCNetworkInstantiate", parameters);
}

BitStream MakeCall(const char* name, std::optional<NetworkViewID> id) {
    BitStream parameters;
    // Without an ID the call has empty parameters.
    if (id) std::ignore = id->Write(parameters);
    return MakeTimedCall(name, parameters);
}

BitStream MakeTransformState(uint32_t viewID, Vector3f position) {
    BitStream message = NetKit::MakeMessage(NetworkMessageID::StateInitial);
    std::ignore = NetworkViewID{.m_ID = viewID}.Write(message);
    // Ten numbers, each after a set bit, so that none is left out as unchanged. The position (1,
    // 2, 3) gives 1, 2, 3, 0, 0, 0, 1, 1, 1, 1: only the first three depend on the caller.
    for (float number : {position.x, position.y, position.z, 0.f, 0.f, 0.f, 1.f, 1.f, 1.f, 1.f}) {
        message.WriteBit(true);
        message.Write(number);
    }
    return message;
}
