#pragma once
#include "Platform/Net/BitStream.h"
#include <cassert>

namespace NetKit {
/// The first byte of a message. Notices (see IsNotice) are made by the kit itself: one that a peer sends is dropped.
enum MessageID : uint8_t {
    kKeepAlive = 1,
    kRPC = 11,

    kConnectionAccepted = 14,
    kConnectionAttemptFailed = 15,
    kAlreadyConnected = 16,
    kNewIncomingConnection = 17,
    kNoFreeIncomingConnections = 18,
    kDisconnected = 19,
    kConnectionLost = 20,
    kPublicKeyMismatch = 21,
    kConnectionBanned = 22,
    kInvalidPassword = 23,
    kModifiedPacket = 26,

    kTimestamp = 27, // a prefix: 64 bits of the sender's milliseconds follow, and then the message

    kPong = 28,
    kNATTargetNotConnected = 69,    // the target's GUID follows
    kNATTargetLost = 71,            // the target's GUID follows
    kNATPunchthroughFailed = 73,    // a bit follows, which is set if this peer began the attempt
    kNATPunchthroughSucceeded = 74, // a byte follows, which is 1 if this peer began the attempt

    kDatabaseQuery = 75,
    kDatabaseUpdateRow = 76,
    kDatabaseRemoveRow = 77,
    kDatabaseTable = 78,
    kDatabaseUnknownTable = 79,
    kDatabaseWrongPassword = 80,

    kNATTypeRequest = 107,
    kNATTypeResult = 108, // a NATType follows
};

constexpr bool IsNotice(uint8_t id) {
    if (id == kTimestamp) return false;
    return (id >= kConnectionAccepted && id <= kPong) ||
           (id >= kNATTargetNotConnected && id <= kNATPunchthroughSucceeded) || id == kNATTypeResult;
}

/// Returns the ID of a message, which stands behind the time stamp if there is one.
inline uint8_t GetMessageID(std::span<const uint8_t> message) {
    assert(!message.empty());
    constexpr size_t kPrefixSize = 1 + sizeof(uint64_t);
    return message[message[0] == kTimestamp && message.size() > kPrefixSize ? kPrefixSize : 0];
}

struct Packet {
    PeerAddress sender; // for a notice, the peer that it is about
    PeerGUID guid = 0;
    std::vector<uint8_t> data; // never empty

    BitStream GetBody() const { return BitStream(std::span(data).subspan(1)); } // what follows the first byte
};

template <class... T> BitStream MakeMessage(uint8_t id, T... numbers) {
    BitStream message;
    message.Write(id);
    (message.Write(numbers), ...);
    return message;
}
} // namespace NetKit
