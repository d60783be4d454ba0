#pragma once
#include "Platform/Net/Packet.h"
#include <functional>
#include <map>

namespace NetKit {
struct RPCCall {
    std::string name;
    BitStream parameters;
    PeerAddress sender;
    uint64_t timestamp = 0; // the sender's milliseconds; 0 when it gave none
};

/// Appends a call: kTimestamp and 64 bits of time if there is one, kRPC, the name as a text, the 32-bit number of the
/// parameters' bits, and the parameters.
void WriteRPC(BitStream& message, std::string_view name, const BitStream& parameters, const uint64_t* timestamp);

/// The functions that other peers may call by name.
class RPCTable {
public:
    using Handler = std::function<void(RPCCall& call)>;
    void Register(const char* name, Handler handler) { m_Handlers[name] = std::move(handler); }
    /// Calls the function that the message names. Returns null, or what was wrong with the message.
    const char* Run(std::span<const uint8_t> message, PeerAddress sender) const;

private:
    std::map<std::string, Handler> m_Handlers;
};
} // namespace NetKit
