#pragma once
#include "Platform/Net/Packet.h"
#include <memory>
#include <optional>

namespace NetKit {
class Host;
class Peer;

enum class Reliability { UnreliableSequenced = 1, Reliable = 2, ReliableOrdered = 3 };

/// Speaks a protocol of its own beside the peer's messages. It is called within Peer::Receive, and must be detached
/// before it is destroyed, unless the peer goes first.
class Plugin {
public:
    virtual ~Plugin() = default;
    virtual void Update(Peer&) {} // after each round of Receive, when all answers that have arrived are read
    virtual void OnMessage(Peer&, const Packet&) {}  // from a plug-in at the other end of a connection
    virtual void OnDatagram(Peer&, const Packet&) {} // from any sender, connected or not
};

/// One UDP socket with connections to other peers, and a thread that keeps them alive and queues what arrives:
///     peer.Startup(0, 1);
///     peer.Connect(server, "secret");
///     while (auto packet = peer.Receive()) ... // kConnectionAccepted, and then the server's messages
/// Only one thread may use it. Passwords are never sent: the caller proves that it knows one. Messages are not
/// encrypted.
class Peer {
public:
    Peer();
    ~Peer();

    /// Port 0 takes any free port. Returns false if the peer is active already, or if the port is taken.
    bool Startup(uint16_t port, int maximumPeers, int maximumIncoming = 0);
    void Shutdown(int blockMilliseconds); // says goodbye, and waits at most this long until the others have heard it
    bool IsActive() const { return m_Host != nullptr; }
    int GetMaximumPeers() const;
    PeerAddress GetOwnAddress() const; // as the local network sees it; unassigned while it is not active
    PeerGUID GetGUID() const { return m_GUID; }

    void SetIncomingPassword(std::string password);
    bool HasIncomingPassword() const { return !m_IncomingPassword.empty(); }
    /// How long a silent connection is kept. Set it before Startup.
    void SetTimeout(int milliseconds) { m_Timeout = milliseconds; }

    /// Returns true if the attempt has begun. A notice tells the outcome, after six seconds at most.
    bool Connect(PeerAddress address, const std::string& password = {});
    void CloseConnection(PeerAddress address); // delivers what was sent first; only the other end gets a notice
    bool IsConnected(PeerAddress address) const;
    int GetConnectionCount() const;               // including those that are being made
    PeerAddress FindAddress(PeerGUID guid) const; // unassigned when that peer is not connected

    bool Send(const BitStream& message, Reliability reliability, PeerAddress target); // false when not connected
    /// Returns the next message, or none at the end of a round. A round takes only what had arrived when it began, so
    /// that a flood can't hold the caller.
    std::optional<Packet> Receive();
    void Ping(PeerAddress address); // needs no connection; a peer that accepts incoming ones answers with kPong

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
    std::optional<size_t> m_LeftInRound;                   // arrivals that are left to take; unset between rounds
    std::vector<std::pair<PeerAddress, uint64_t>> m_Pings; // unanswered, each with the number that its pong repeats
};

uint64_t GetTimeMilliseconds();                   // since the first call
uint64_t GetRandomNumber();                       // from the system's entropy, so that nobody can guess it
std::vector<std::string> GetInterfaceAddresses(); // up to ten IPs of this machine, without the loopback
} // namespace NetKit
