#pragma once
#include <compare>
#include <cstdint>
#include <string>

namespace NetKit {
struct PeerAddress {
    static constexpr uint32_t kNoIP = 0xFFFFFFFF;
    uint32_t ip = kNoIP; // IPv4, its bytes in network order; 0 while a host is not resolved yet
    uint16_t port = 0xFFFF;

    /// Reads dotted text or "localhost"; any other text gives an IP of 0.
    static PeerAddress FromText(const std::string& ip, uint16_t port);
    bool IsAssigned() const { return *this != PeerAddress(); }
    std::string GetIPText() const;
    std::string ToString() const; // "127.0.0.1:25000"
    auto operator<=>(const PeerAddress&) const = default;
};

/// Identifies a peer, whatever address others see it under. 0 means none.
using PeerGUID = uint64_t;

uint32_t ResolveHostName(const std::string& name); // 0 when that fails; blocks until the name server answers
} // namespace NetKit
