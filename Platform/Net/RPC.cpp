/*
 * Packs calls into messages and runs those that arrive; WriteRPC and RPCTable::Run must keep the
 * same order of fields. Run checks the claimed lengths before it looks for a handler, and returns
 * an error text if either step fails.
 */
#include "Platform/Net/RPC.h"

namespace NetKit {
constexpr uint16_t kMostNameBytes = 255;

void WriteRPC(BitStream& message, std::string_view name, const BitStream& parameters, const uint64_t* timestamp) {
    if (timestamp) {
        message.Write(kTimestamp);
        message.Write(*timestamp);
    }
    message.Write(kRPC);
    message.WriteText(name, kMostNameBytes);
    message.Write(uint32_t(parameters.GetBitCount()));
    message.WriteBytes(parameters.GetBytes());
}

const char* RPCTable::Run(std::span<const uint8_t> message, PeerAddress sender) const {
    BitStream stream(message);
    RPCCall call;
    call.sender = sender;
    if (stream.ReadOrZero<MessageID>() == kTimestamp) {
        stream.Read(call.timestamp);
        stream.Skip(8); // kRPC, the ID behind the time stamp
    }
    uint32_t bitCount = 0;
    if (!stream.ReadText(call.name, kMostNameBytes) || !stream.Read(bitCount) || bitCount > stream.GetUnreadBits())
        return "A remote procedure call is shorter than it says.";
    const auto handler = m_Handlers.find(call.name);
    if (handler == m_Handlers.end()) return "A remote procedure call names a function that is not registered.";

    // Rounds up to whole bytes: 13 bits take (13 + 7) / 8 = 2. Widening the count first keeps the
    // sum from wrapping around.
    call.parameters.WriteBytes(message.last(stream.GetUnreadBits() / 8).first((size_t(bitCount) + 7) / 8));
    handler->second(call);
    return nullptr;
}
} // namespace NetKit
