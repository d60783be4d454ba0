#pragma once
#include "Platform/Net/Packet.h"
#include <memory>
#include <optional>

namespace NetKit {
class Host;
class Peer;

enum class Reliability { UnreliableSequenced = 1, Reliable = 2, ReliableOrdered = 3 };

/// Speaks a protocol of its own beside the peer's messages. It runs inside Peer::Receive.
class Plugin {
public:
    virtual ~Plugin() = default;
    virtual void Update(Peer&) {} // after each round, so that no answer is taken for missing that is only unread
    virtual void OnMessage(Peer&, const Packet&) {}  // from a plug-in at the other end of a connection
    virtual void OnDatagram(Peer&, const Packet&) {} // from anyone at all
};

/// One UDP socket with connections to other peers, and a thread that keeps them alive and queues what arrives:
///     peer.Startup(0, 1);
///     peer.Connect(server, "secret");
///     while (auto packet = peer.Receive()) ... // kConnectionAccepted, and then the server's messages
/// One thread uses it. Passwords don't travel: the caller proves that it knows one. Messages are not encrypted.
class Peer {
public:
    Peer();
    ~Peer();

    /// Port 0 takes any. False when it is active already, or the port is taken.
    bool Startup(uint16_t port, int maximumPeers, int maximumIncoming = 0);
    void Shutdown(int blockMilliseconds); // says goodbye, and waits so long for the others to hear it
    bool IsActive() const { return m_Host != nullptr; }
    int GetMaximumPeers() const;
    PeerAddress GetOwnAddress() const; // as the local network sees it; unassigned while it is not active
    PeerGUID GetGUID() const { return m_GUID; }

    void SetIncomingPassword(std::string password);
    bool HasIncomingPassword() const { return !m_IncomingPassword.empty(); }
    void SetTimeout(int milliseconds) { m_Timeout = milliseconds; } // of silence until one is lost; before Startup

    /// True when it is tried: for six seconds, and a notice tells the outcome.
    bool Connect(PeerAddress address, const std::string& password = {});
    void CloseConnection(PeerAddress address); // after what was sent; only the other end gets a notice
    bool IsConnected(PeerAddress address) const;
    int GetConnectionCount() const;               // with those that are being made
    PeerAddress FindAddress(PeerGUID guid) const; // unassigned when that peer is not connected

    bool Send(const BitStream& message, Reliability reliability, PeerAddress target); // false when not connected
    /// In rounds, so that no flood can hold its caller: none once all is taken that was there when the round began.
    std::optional<Packet> Receive();
    void Ping(PeerAddress address); // without a connection; a peer that takes incoming ones answers with kPong

    // For plug-ins
    void AttachPlugin(Plugin& plugin);
    void DetachPlugin(Plugin& plugin) { std::erase(m_Plugins, &plugin); }
    bool SendToPlugins(const BitStream& message, PeerAddress target);
    void SendDatagram(const BitStream& message, PeerAddress target);
    void PushNotice(const BitStream& notice, PeerAddress about, PeerGUID guid = 0);

private:
    bool TakePingOrPong(const Packet& datagram);

    const PeerGUID m_GUID;
    std::string m_IncomingPassword;
    int m_Timeout = 10'000;
    std::unique_ptr<Host> m_Host;
    std::vector<Plugin*> m_Plugins;
    std::optional<size_t> m_LeftInRound;                   // arrivals
    std::vector<std::pair<PeerAddress, uint64_t>> m_Pings; // unanswered, each with the number that its pong repeats
};

uint64_t GetTimeMilliseconds();                   // since its first use
uint64_t GetRandomNumber();                       // that nobody can guess
std::vector<std::string> GetInterfaceAddresses(); // up to ten of this machine's, as dotted text; not the loopback
} // namespace NetKit
