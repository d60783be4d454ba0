#pragma once
#include "Platform/Net/Peer.h"

namespace NetKit {
enum class NATType : uint8_t { None, FullCone, AddressRestricted, PortRestricted, Symmetric };

/// Asks a tester what kind of address translator this peer is behind. It tells the tester its own address, and echoes
/// the datagrams that the tester sends from its other addresses and ports; the verdict comes as kNATTypeResult.
class NatTypeDetectionClient : public Plugin {
public:
    bool DetectNATType(Peer& peer, PeerAddress tester) {
        m_Tester = tester;
        m_Token = GetRandomNumber();
        BitStream request = MakeMessage(kNATTypeRequest, m_Token);
        request.WriteAddress(peer.GetOwnAddress());
        return peer.SendToPlugins(request, tester);
    }

    void OnDatagram(Peer& peer, const Packet& probe) override {
        if (probe.data[0] != kNATTypeRequest || probe.GetBody().ReadOrZero<uint64_t>() != m_Token) return;
        if (m_Tester.IsAssigned()) peer.SendDatagram(BitStream(probe.data), probe.sender);
    }

    void OnMessage(Peer& peer, const Packet& message) override {
        if (message.sender == m_Tester && message.data[0] == kNATTypeResult)
            peer.PushNotice(BitStream(message.data), m_Tester);
    }

private:
    PeerAddress m_Tester;
    uint64_t m_Token = 0;
};
} // namespace NetKit
