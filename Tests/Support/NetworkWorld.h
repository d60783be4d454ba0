#pragma once
#include "Platform/App/SteppedMachine.h"
#include "Runtime/Network/MasterServerInterface.h"
#include "Runtime/Network/NetworkManager.h"
#include "Runtime/Network/NetworkView.h"
#include "Tests/Support/ScriptWorld.h"

/// The engine with its network, and a prefab of two views: on a boat's transform, and on its child's script.
struct NetworkWorld {
    static constexpr AssetGUID kBoat = {{1, 2, 3, 4}};
    NetworkWorld();
    void RunFrame(); // sends the views' states

    App::SteppedMachine machine;
    ScriptWorld world;
    NetworkManager& manager = GetNetworkManager();
    MasterServerInterface& master = GetMasterServerInterface();
    GameObject* boat;

    static inline std::vector<std::string> heard; // messages to scripts, such as "OnPlayerConnected 1"
    static inline int32_t cargo;                  // the value that the boats' scripts serialize
    static inline std::function<void()> whileStarting, whileSerializing;
};

/// The remote call by which a peer instantiates a boat.
BitStream MakeInstantiateCall(std::vector<uint32_t> viewIDs, int32_t statedCount = -1,
                              AssetGUID asset = NetworkWorld::kBoat);
BitStream MakeCall(const char* name, std::optional<NetworkViewID> id = {});
/// The initial state of a transform, in the delta mode.
BitStream MakeTransformState(uint32_t viewID, Vector3f position);
