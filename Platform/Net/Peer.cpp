/*
 * Keeps a Host between Startup and Shutdown and passes calls on to it; without one they fail,
 * return empty values or do nothing. Receive drives the rest: it takes queued arrivals one at a
 * time, returns those for the user, hands others to the plug-ins, and ends a round with their
 * Update. Pings and pongs are plain datagrams that are picked out before plug-ins see them. The
 * clock, the random numbers and the interface list at the end need no peer.
 */
#include "Platform/Net/Peer.h"
#include "Platform/Net/Host.h"
#include <chrono>
#include <cstdio>
#include <ifaddrs.h>
#include <net/if.h>
#include <netinet/in.h>
#include <random>

namespace NetKit {
// Setting the lowest bit keeps the GUID from being 0, which means none; 63 bits stay random.
Peer::Peer() : m_GUID(GetRandomNumber() | 1) {}
Peer::~Peer() { Shutdown(0); }

bool Peer::Startup(uint16_t port, int maximumPeers, int maximumIncoming) {
    if (m_Host) return false;
    // The host gets the timeout as it is now, so a later SetTimeout has no effect until the next
    // Startup. A later password is passed on.
    m_Host = Host::Open({.guid = m_GUID,
                         .port = port,
                         .maximumPeers = maximumPeers,
                         .maximumIncoming = maximumIncoming,
                         .timeout = m_Timeout,
                         .incomingPassword = m_IncomingPassword});
    return IsActive();
}

void Peer::Shutdown(int blockMilliseconds) {
    if (m_Host) m_Host->Close(blockMilliseconds);
    m_Host.reset();
    // This count and the pings belong to the closed host. A leftover count would be wrong for the
    // queue of the next one. Plug-ins and the password stay for another Startup.
    m_LeftInRound.reset();
    m_Pings.clear();
}

int Peer::GetMaximumPeers() const { return m_Host ? m_Host->GetSettings().maximumPeers : 0; }
PeerAddress Peer::GetOwnAddress() const { return m_Host ? m_Host->GetOwnAddress() : PeerAddress(); }

void Peer::SetIncomingPassword(std::string password) {
    m_IncomingPassword = password;
    if (m_Host) m_Host->SetIncomingPassword(std::move(password));
}

// ---- connections

bool Peer::Connect(PeerAddress address, const std::string& password) {
    // An IP of 0 comes from text or a host name that could not be resolved, and kNoIP from an
    // unassigned address.
    if (address.ip == 0 || address.ip == PeerAddress::kNoIP || address.port == 0) return false;
    return m_Host && m_Host->Connect(address, password);
}

void Peer::CloseConnection(PeerAddress address) {
    if (m_Host) m_Host->Disconnect(address);
}

bool Peer::IsConnected(PeerAddress address) const { return m_Host && m_Host->IsConnected(address); }
int Peer::GetConnectionCount() const { return m_Host ? m_Host->GetConnectionCount() : 0; }
PeerAddress Peer::FindAddress(PeerGUID guid) const { return m_Host ? m_Host->FindAddress(guid) : PeerAddress(); }

// ---- messages

bool Peer::Send(const BitStream& message, Reliability reliability, PeerAddress target) {
    // Reliable and ReliableOrdered are treated alike from here on.
    const bool isReliable = reliability != Reliability::UnreliableSequenced;
    return m_Host && m_Host->Send(Frame::Message, message.GetBytes(), isReliable, target);
}

bool Peer::SendToPlugins(const BitStream& message, PeerAddress target) {
    return m_Host && m_Host->Send(Frame::PluginMessage, message.GetBytes(), true, target);
}

void Peer::SendDatagram(const BitStream& message, PeerAddress target) {
    if (m_Host) m_Host->SendDatagram(message.GetBytes(), target);
}

void Peer::PushNotice(const BitStream& notice, PeerAddress about, PeerGUID guid) {
    const auto bytes = notice.GetBytes();
    if (m_Host) m_Host->PushNotice({about, guid, {bytes.begin(), bytes.end()}});
}

void Peer::AttachPlugin(Plugin& plugin) {
    // Prevents a second entry, which would call the plug-in twice for each message. Attaching it
    // again moves it to the end of the calling order.
    DetachPlugin(plugin);
    m_Plugins.push_back(&plugin);
}

std::optional<Packet> Peer::Receive() {
    if (!m_Host) return std::nullopt;
    // The count outlives the call, because a user message returns in the middle of a round. With a
    // plug-in datagram and two user messages queued, the first two calls return the messages, and
    // the third finds 0 left, runs the updates and returns none.
    if (!m_LeftInRound) m_LeftInRound = m_Host->CountArrivals();
    while (*m_LeftInRound > 0) {
        --*m_LeftInRound;
        std::optional<Arrival> arrival = m_Host->TakeArrival();
        if (!arrival) break; // a sender's messages were dropped since the count
        const Packet& packet = arrival->packet;
        switch (arrival->kind) {
        case Arrival::kForUser: return std::move(arrival->packet);
        case Arrival::kForPlugins:
            for (Plugin* plugin : m_Plugins) plugin->OnMessage(*this, packet);
            break;
        case Arrival::kDatagram:
            if (TakePingOrPong(packet)) break;
            for (Plugin* plugin : m_Plugins) plugin->OnDatagram(*this, packet);
        }
    }
    m_LeftInRound.reset();
    for (Plugin* plugin : m_Plugins) plugin->Update(*this);
    return std::nullopt;
}

// ---- pings

void Peer::Ping(PeerAddress address) {
    constexpr size_t kMostPings = 64;
    // The oldest ping makes room for the 65th, so unanswered ones can't pile up. A late pong to it
    // gives no notice.
    if (m_Pings.size() == kMostPings) m_Pings.erase(m_Pings.begin());
    m_Pings.emplace_back(address, GetRandomNumber());
    SendDatagram(MakeMessage(kKeepAlive, m_Pings.back().second), address);
}

// Returns true even for a pong that nobody asked for, so plug-ins don't get it. One too short to
// hold the number is left to them.
bool Peer::TakePingOrPong(const Packet& datagram) {
    const uint8_t id = datagram.data[0];
    uint64_t number;
    if ((id != kKeepAlive && id != kPong) || !datagram.GetBody().Read(number)) return false;
    if (id == kKeepAlive && m_Host->GetSettings().maximumIncoming > 0)
        SendDatagram(MakeMessage(kPong, number), datagram.sender);
    // Erasing is also the test: sender and number must both match a waiting ping, and a repeated
    // pong finds nothing left to erase.
    if (id == kPong && std::erase(m_Pings, std::pair(datagram.sender, number)))
        PushNotice(MakeMessage(kPong), datagram.sender);
    return true;
}

// ---- the machine

uint64_t GetTimeMilliseconds() {
    using namespace std::chrono;
    // A steady clock does not jump when the system time is set.
    static const steady_clock::time_point s_Origin = steady_clock::now();
    return uint64_t(duration_cast<milliseconds>(steady_clock::now() - s_Origin).count());
}

uint64_t GetRandomNumber() {
    std::random_device entropy;
    // The entropy source gives 32 bits at a time. The first half is widened before the shift,
    // which would otherwise push it out of its type.
    return uint64_t(entropy()) << 32 | entropy();
}

std::vector<std::string> GetInterfaceAddresses() {
    constexpr size_t kMostAddresses = 10;
    ifaddrs* interfaces = nullptr;
    if (getifaddrs(&interfaces) != 0) {
        perror("Error getting interface addresses");
        return {};
    }
    std::vector<std::string> addresses;
    for (const ifaddrs* each = interfaces; each && addresses.size() < kMostAddresses; each = each->ifa_next) {
        // An interface may have no address at all, so the null check must come before the family
        // is read.
        if (!each->ifa_addr || !(each->ifa_flags & IFF_UP) || each->ifa_addr->sa_family != AF_INET) continue;
        const PeerAddress address = {reinterpret_cast<const sockaddr_in*>(each->ifa_addr)->sin_addr.s_addr, 0};
        if (address.GetIPText() != "127.0.0.1") addresses.push_back(address.GetIPText());
    }
    freeifaddrs(interfaces);
    return addresses;
}
} // namespace NetKit
