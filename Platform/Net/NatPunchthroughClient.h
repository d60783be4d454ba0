#pragma once
#include "Platform/Net/Peer.h"

namespace NetKit {
/// Opens a way between two peers behind address translators (UDP hole punching). Both are connected to a facilitator,
/// which tells each where the other is seen from outside; then both send there at once. Each hears the outcome as a
/// notice, and the one who began then connects as usual.
class NatPunchthroughClient : public Plugin {
public:
    enum Message : uint8_t {
        kOpenNAT = 64, // to the facilitator: the target's GUID
        kPunchNow,     // from the facilitator: the other's GUID, a token, the other's address, a bit for the initiator
        kPunch,        // datagrams between the two peers, with the token
        kPunchAnswer,
    };

    PeerAddress facilitator; // orders from anyone else are ignored
    /// Returns false if the facilitator is not connected, or if the target already is.
    bool OpenNAT(Peer& peer, PeerGUID target);
    void Cancel(); // ends all attempts without a notice

    void Update(Peer& peer) override;
    void OnMessage(Peer& peer, const Packet& message) override;
    void OnDatagram(Peer& peer, const Packet& datagram) override;

private:
    struct Attempt {
        PeerGUID other = 0;
        uint64_t token = 0;
        PeerAddress address;
        bool isInitiator = false, hasSucceeded = false;
        uint64_t nextPunch = 0, deadline = 0; // milliseconds
    };
    void BeginAttempt(BitStream order);

    std::vector<Attempt> m_Attempts;
    PeerGUID m_Target = 0;         // the peer that OpenNAT asked for; 0 once the facilitator has answered
    uint64_t m_AnswerDeadline = 0; // milliseconds
};
} // namespace NetKit
