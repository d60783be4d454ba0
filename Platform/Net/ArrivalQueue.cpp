/*
 * Keeps arrivals in order, with a running total of the bytes they cost, by which the limits are
 * judged. Add takes a packet even when the queue is full, so the owner has to ask first and make
 * room by dropping a sender.
 */
#include "Platform/Net/ArrivalQueue.h"
#include <algorithm>
#include <cassert>
#include <map>

namespace NetKit {
static constexpr size_t kMostBytes = 32 << 20;

static size_t GetCost(const Arrival& arrival) { return sizeof arrival + arrival.packet.data.size(); }
// Reads the first byte, which is why Add demands a packet with data.
static bool IsKitsOwn(const Arrival& arrival) {
    return arrival.kind == Arrival::kForUser && IsNotice(arrival.packet.data[0]);
}

bool ArrivalQueue::IsFull() const { return m_Bytes > kMostBytes; }
bool ArrivalQueue::HasRoomForStrangers() const { return m_Bytes < kMostBytes / 2; }

void ArrivalQueue::Add(Arrival::Kind kind, Packet packet) {
    assert(!packet.data.empty());
    m_Bytes += GetCost(m_Arrivals.emplace_back(Arrival{kind, std::move(packet)}));
}

std::optional<Arrival> ArrivalQueue::Take() {
    if (m_Arrivals.empty()) return std::nullopt;
    Arrival arrival = std::move(m_Arrivals.front());
    m_Arrivals.pop_front();
    m_Bytes -= GetCost(arrival);
    return arrival;
}

std::optional<PeerAddress> ArrivalQueue::DropHeaviestSender() {
    std::map<PeerAddress, size_t> shares;
    for (const Arrival& each : m_Arrivals)
        if (!IsKitsOwn(each)) shares[each.packet.sender] += GetCost(each);
    // When nothing or only the kit's own notices are queued, there is nobody to drop.
    if (shares.empty()) return std::nullopt;

    const auto heaviest = std::ranges::max_element(shares, {}, [](const auto& share) { return share.second; });
    const PeerAddress sender = heaviest->first;
    // This has to match the condition of the sum above, so that the share is exactly what leaves
    // the total.
    std::erase_if(m_Arrivals, [&](const Arrival& each) { return each.packet.sender == sender && !IsKitsOwn(each); });
    m_Bytes -= heaviest->second;
    return sender;
}
} // namespace NetKit
