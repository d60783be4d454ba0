#include "Runtime/Network/PingTime.h"
#include "Platform/Net/Peer.h"
#include "Runtime/Core/Report.h"
#include <cstdio>
#include <cstring>
#include <netinet/ip_icmp.h>
#include <sys/socket.h>
#include <unistd.h>

uint16_t InternetChecksum(std::span<const uint8_t> bytes) {
    uint32_t sum = 0;
    for (size_t i = 0; i < bytes.size(); ++i) sum += uint32_t(bytes[i]) << 8 * (i % 2);
    sum = (sum >> 16) + (sum & 0xFFFF);
    return uint16_t(~(sum + (sum >> 16)));
}

namespace {
constexpr int32_t kNoTime = -1;
constexpr int kTimeout = 1; // seconds
constexpr size_t kEchoSize = 64;

int32_t Fail(const char* text) {
    perror(text);
    return kNoTime;
}

std::array<uint8_t, kEchoSize> MakeEchoRequest() {
    std::array<uint8_t, kEchoSize> request = {ICMP_ECHO};
    std::fill(request.begin() + sizeof(icmphdr), request.end() - 1, 'X');
    const uint16_t checksum = InternetChecksum(request);
    std::memcpy(&request[offsetof(icmphdr, checksum)], &checksum, sizeof checksum);
    return request;
}

/// A raw socket hears all of the target's ICMP, behind its IP header; over the loopback, the request too.
bool IsEchoReply(std::span<const uint8_t> packet) {
    const size_t headerSize = 4 * (packet[0] & 0xF);
    return packet.size() > headerSize && packet[headerSize] == ICMP_ECHOREPLY;
}

int32_t Measure(int socket, bool isRaw, const std::string& ip) {
    const timeval timeout = {kTimeout, 0};
    if (setsockopt(socket, SOL_SOCKET, SO_RCVTIMEO, &timeout, sizeof timeout) != 0)
        return Fail("Ping: Error setting socket options");
    const sockaddr_in target = {AF_INET, 0, {NetKit::PeerAddress::FromText(ip, 0).ip}, {}};
    if (target.sin_addr.s_addr == 0) errno = EINVAL;
    if (target.sin_addr.s_addr == 0 || connect(socket, reinterpret_cast<const sockaddr*>(&target), sizeof target) != 0)
        return Fail("Ping: Error during connect");

    const uint64_t start = NetKit::GetTimeMilliseconds();
    if (send(socket, MakeEchoRequest().data(), kEchoSize, 0) != kEchoSize)
        return Fail("Ping: Error sending ICMP packet");
    for (int32_t elapsed = 0; elapsed < kTimeout * 1000;) {
        uint8_t reply[kEchoSize];
        const ssize_t length = recv(socket, reply, sizeof reply, 0);
        if (length < 0) return Fail("Ping: Error receiving ICMP packet response. Possibly a timeout.");
        if (length == 0) {
            PrintToConsole("Ping: Nothing to receive");
            break;
        }
        elapsed = int32_t(NetKit::GetTimeMilliseconds() - start);
        if (!isRaw || IsEchoReply({reply, size_t(length)})) return elapsed;
    }
    return kNoTime;
}

int32_t Ping(const std::string& ip) {
    if (ip.empty()) {
        ReportError("No IP present in PingTime structure.");
        return kNoTime;
    }
    int icmp = socket(AF_INET, SOCK_DGRAM, IPPROTO_ICMP);
    const bool isRaw = icmp < 0; // a system may allow only one of these two kinds of socket
    if (isRaw) icmp = socket(AF_INET, SOCK_RAW, IPPROTO_ICMP);
    if (icmp < 0) return Fail("Ping: Error creating socket");
    const int32_t time = Measure(icmp, isRaw, ip);
    if (close(icmp) != 0) perror("Ping: Error closing socket");
    return time;
}
} // namespace

void RunPing(PingTime& ping) {
    ping.time = Ping(ping.ip);
    ping.isDone = true;
}
