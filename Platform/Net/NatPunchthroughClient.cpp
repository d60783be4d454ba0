/*
 * Opens a way through address translators to another peer, on a facilitator's orders. OpenNAT asks
 * for a target, OnMessage receives the order to punch, and BeginAttempt turns it into an Attempt.
 * Update has to run regularly, since it sends the punches and ends whatever is overdue. OnDatagram
 * matches datagrams to attempts by token, answers punches and reports success.
 */
#include "Platform/Net/NatPunchthroughClient.h"
#include <utility>

namespace NetKit {
constexpr uint64_t kPunchInterval = 50, kPunchTime = 3000, kAnswerTime = 5000; // milliseconds
constexpr size_t kMostAttempts = 64;

static void NotifyFailure(Peer& peer, bool isInitiator, PeerAddress about, PeerGUID other) {
    BitStream failure = MakeMessage(kNATPunchthroughFailed);
    failure.WriteBit(isInitiator);
    peer.PushNotice(failure, about, other);
}

bool NatPunchthroughClient::OpenNAT(Peer& peer, PeerGUID target) {
    if (peer.FindAddress(target).IsAssigned()) return false;
    // There is one target at a time: a second call replaces the one still waited for.
    m_Target = target;
    m_AnswerDeadline = GetTimeMilliseconds() + kAnswerTime;
    return peer.SendToPlugins(MakeMessage(kOpenNAT, target), facilitator);
}

void NatPunchthroughClient::Cancel() {
    m_Attempts.clear();
    m_Target = 0;
}

void NatPunchthroughClient::OnMessage(Peer& peer, const Packet& message) {
    if (message.sender != facilitator) return;
    const uint8_t id = message.data[0];
    if (id == kPunchNow) BeginAttempt(message.GetBody());
    if (id == kNATTargetNotConnected || id == kNATTargetLost) {
        m_Target = 0;
        peer.PushNotice(BitStream(message.data), facilitator);
    }
}

void NatPunchthroughClient::BeginAttempt(BitStream order) {
    Attempt attempt;
    const bool isWhole = order.Read(attempt.other) && order.Read(attempt.token) && order.ReadAddress(attempt.address) &&
                         order.ReadBit(attempt.isInitiator);
    if (!isWhole || m_Attempts.size() == kMostAttempts) return;
    // An order to initiate counts only for the target that OpenNAT asked for, so it is ignored
    // after Cancel or once the wait has run out.
    if (attempt.isInitiator && (!m_Target || attempt.other != m_Target)) return;
    // The answer is here, so Update must not report a missing one. From now on the attempt's own
    // deadline counts.
    if (attempt.isInitiator) m_Target = 0;
    attempt.deadline = GetTimeMilliseconds() + kPunchTime;
    m_Attempts.push_back(attempt);
}

// An attempt that has succeeded stays until its deadline, to answer the other's punches.
void NatPunchthroughClient::Update(Peer& peer) {
    const uint64_t now = GetTimeMilliseconds();
    // The exchange clears the target, so this failure is reported once.
    if (m_Target && now > m_AnswerDeadline) NotifyFailure(peer, true, facilitator, std::exchange(m_Target, 0));
    for (Attempt& attempt : m_Attempts) {
        if (attempt.hasSucceeded) continue;
        if (now > attempt.deadline) {
            NotifyFailure(peer, attempt.isInitiator, attempt.address, attempt.other);
        } else if (now >= attempt.nextPunch) {
            // nextPunch begins at 0, so the first punch leaves at the next Update. At 50 ms apart,
            // about 60 fit into the 3 seconds.
            attempt.nextPunch = now + kPunchInterval;
            peer.SendDatagram(MakeMessage(kPunch, attempt.token), attempt.address);
        }
    }
    // Uses the same time as the loop above, so an attempt goes in the very call that reported its
    // failure.
    std::erase_if(m_Attempts, [=](const Attempt& attempt) { return now > attempt.deadline; });
}

void NatPunchthroughClient::OnDatagram(Peer& peer, const Packet& datagram) {
    const uint8_t id = datagram.data[0];
    uint64_t token;
    if ((id != kPunch && id != kPunchAnswer) || !datagram.GetBody().Read(token)) return;
    for (Attempt& attempt : m_Attempts) {
        if (attempt.token != token || attempt.address.ip != datagram.sender.ip) continue;
        attempt.address = datagram.sender; // its translator may have chosen another port for this direction
        if (id == kPunch) peer.SendDatagram(MakeMessage(kPunchAnswer, token), attempt.address);
        // A punch shows only that the other's datagrams get through. An answer shows that ours do
        // as well, so only the first answer means success.
        if (id == kPunch || attempt.hasSucceeded) continue;
        attempt.hasSucceeded = true;
        peer.PushNotice(MakeMessage(kNATPunchthroughSucceeded, uint8_t(attempt.isInitiator)), attempt.address,
                        attempt.other);
    }
}
} // namespace NetKit
