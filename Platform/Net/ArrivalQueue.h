#pragma once
#include "Platform/Net/Packet.h"
#include <deque>
#include <optional>

namespace NetKit {
struct Arrival {
    enum Kind { kForUser, kForPlugins, kDatagram };
    Kind kind;
    Packet packet;
};

/// What has arrived and waits for the user, in its order. Remote peers fill the queue, so its memory is limited: the
/// owner asks whether there is room, and makes some.
class ArrivalQueue {
public:
    size_t GetCount() const { return m_Arrivals.size(); }
    bool IsFull() const;
    bool HasRoomForStrangers() const; // half of the queue is kept for connected peers

    void Add(Arrival::Kind kind, Packet packet);
    std::optional<Arrival> Take();
    /// Drops all messages of the peer that takes up most of the queue, and returns its address. Notices of the kit's
    /// own stay.
    std::optional<PeerAddress> DropHeaviestSender();

private:
    std::deque<Arrival> m_Arrivals;
    size_t m_Bytes = 0;
};
} // namespace NetKit
