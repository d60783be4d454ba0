#pragma once
#include "Platform/Net/ArrivalQueue.h"
#include <memory>

// The inside of an active Peer: its socket, its connections and its thread.

namespace NetKit {
/// The first byte of everything that travels over a connection. In the handshake, the called peer sends a random
/// Challenge. The caller's Proof is its GUID and the challenge's HMAC under the password, and is Accepted or Refused.
enum class Frame : uint8_t { Challenge, Proof, Accepted, Refused, Message, PluginMessage };

class Host {
public:
    struct Settings {
        PeerGUID guid;
        uint16_t port;
        int maximumPeers, maximumIncoming;
        int timeout; // milliseconds
        std::string incomingPassword;
    };
    static std::unique_ptr<Host> Open(Settings settings); // null when the port is taken, or maximumPeers out of range
    virtual ~Host() = default;
    virtual void Close(int blockMilliseconds) = 0; // must be the last call

    virtual const Settings& GetSettings() const = 0;
    virtual PeerAddress GetOwnAddress() const = 0;
    virtual void SetIncomingPassword(std::string password) = 0;

    virtual bool Connect(PeerAddress address, const std::string& password) = 0;
    virtual void Disconnect(PeerAddress address) = 0;
    virtual bool IsConnected(PeerAddress address) = 0;
    virtual int GetConnectionCount() = 0;
    virtual PeerAddress FindAddress(PeerGUID guid) = 0;

    virtual bool Send(Frame frame, std::span<const uint8_t> bytes, bool isReliable, PeerAddress target) = 0;
    virtual void SendDatagram(std::span<const uint8_t> bytes, PeerAddress target) = 0;
    virtual void PushNotice(Packet notice) = 0;
    virtual size_t CountArrivals() = 0;
    virtual std::optional<Arrival> TakeArrival() = 0;
};
} // namespace NetKit
