#pragma once
#include "ScriptApi/Script.h"

// Parameters of the messages of a multiplayer game: OnPlayerConnected(NetworkPlayer), OnNetworkInstantiate(info), ...

namespace UlmarEngine {

struct NetworkPlayer {
    static void Describe(Description<NetworkPlayer>& type);
    int32_t index = -1; ///< the server is 0
    bool operator==(const NetworkPlayer&) const = default;
};

/// Names one networked object on all peers.
struct NetworkViewID {
    static void Describe(Description<NetworkViewID>& type);
    uint32_t levelPrefix = 0, id = 0, isSceneID = 0;
    bool operator==(const NetworkViewID&) const = default;
};

struct NetworkMessageInfo {
    static void Describe(Description<NetworkMessageInfo>& type);
    double timestamp = -1; ///< in seconds, by the sender's clock
    NetworkPlayer sender;  ///< -1 for this peer itself
    NetworkViewID viewID;
};

enum class NetworkDisconnection { Disconnected = 19, LostConnection = 20 };

enum class NetworkConnectionError {
    InternalDirectConnectFailed = -5,
    IncorrectParameters = -3,
    CreateSocketOrThreadFailure = -2,
    ConnectionFailed = 15,
    AlreadyConnectedToServer = 16,
    TooManyConnectedPlayers = 18,
    RSAPublicKeyMismatch = 21,
    ConnectionBanned = 22,
    InvalidPassword = 23,
    NATTargetNotConnected = 69,
    NATTargetConnectionLost = 71,
    NATPunchthroughFailed = 73,
};

enum class MasterServerEvent {
    RegistrationFailedGameType,
    RegistrationFailedGameName,
    RegistrationFailedNoServer,
    RegistrationSucceeded,
    HostListReceived,
};

} // namespace UlmarEngine
