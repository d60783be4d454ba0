#pragma once
#include "Platform/Net/Packet.h"

using NetKit::BitStream;
using NetKit::Packet;
using NetKit::PeerAddress;

/// The first byte of the engine's own messages, beside the kit's NetKit::MessageID.
namespace NetworkMessageID {
enum : uint8_t {
    StateUpdate = 127, // behind a time stamp: the view's ID and its state
    StateInitial = 128,
    ClientInitialization = 129,
    RemoveRPCs = 130,
    ClientInitRequest = 131,

    ProxiedClientInitRequest = 132,
    ProxyClientMessage = 133,   // a prefix
    ProxyRelayToClient = 134,   // a prefix, with the client's address
    ProxyRelayFromClient = 135, // likewise
    ProxyServerInit = 136,

    MasterServerIdentifier = 200,
    MasterServerRedirect = 201,
    MasterServerText = 202,

    ConnectionTestRequest = 253,
    ConnectionTestUnreachable = 254,
};
} // namespace NetworkMessageID

constexpr int32_t kNetworkProtocolVersion = 1, kProxyProtocolVersion = 1;

/// What scripts hear of a connection that failed, beside the kit's notices.
enum NetworkFailure : int { kCreateSocketOrThreadFailure = -2, kIncorrectParameters = -3, kInternalConnectFailed = -5 };
