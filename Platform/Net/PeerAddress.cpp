/*
 * Converts IPv4 addresses between text and the network-order number in a PeerAddress, and looks up
 * host names through ENet.
 */
#include "Platform/Net/PeerAddress.h"
#include <arpa/inet.h>
#include <enet/enet.h>

namespace NetKit {
PeerAddress PeerAddress::FromText(const std::string& ip, uint16_t port) {
    // Starts as zero, which is what remains when inet_pton can't read the text.
    in_addr parsed = {};
    inet_pton(AF_INET, ip == "localhost" ? "127.0.0.1" : ip.c_str(), &parsed);
    return {parsed.s_addr, port};
}

std::string PeerAddress::GetIPText() const {
    char text[INET_ADDRSTRLEN];
    return inet_ntop(AF_INET, &ip, text, sizeof text);
}

std::string PeerAddress::ToString() const { return GetIPText() + ":" + std::to_string(port); }

uint32_t ResolveHostName(const std::string& name) {
    ENetAddress address = {};
    return !name.empty() && enet_address_set_host(&address, name.c_str()) == 0 ? address.host : 0;
}
} // namespace NetKit
