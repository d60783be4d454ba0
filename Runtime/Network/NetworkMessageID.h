#pragma once
#include "Platform/Net/Packet.h"

using NetKit::BitStream;
using NetKit::Packet;
using NetKit::PeerAddress;

/// The first byte of the engine's own messages, beside the kit's NetKit::MessageID.
namespace NetworkMessageID {
enum : uint8_t {
    StateUpdate = 127, // follows a time stamp, and precedes the view's ID and its state
    StateInitial = 128,
    ClientInitialization = 129,
    RemoveRPCs = 130,
    ClientInitRequest = 131,

    ProxiedClientInitRequest = 132,
    ProxyClientMessage = 133,   // precedes a client's message, which the proxy passes on to the server
    ProxyRelayToClient = 134,   // precedes a client's address and a message to it
    ProxyRelayFromClient = 135, // precedes a client's address and a message from it
    ProxyServerInit = 136,

    MasterServerIdentifier = 200,
    MasterServerRedirect = 201,
    MasterServerText = 202,

    ConnectionTestRequest = 253,
    ConnectionTestUnreachable = 254,
};
} // namespace NetworkMessageID

constexpr int32_t kNetworkProtocolVersion = 1, kProxyProtocolVersion = 1;

/// Why a connection failed, as scripts are told. They may also get one of the kit's notices.
enum NetworkFailure : int { kCreateSocketOrThreadFailure = -2, kIncorrectParameters = -3, kInternalConnectFailed = -5 };
