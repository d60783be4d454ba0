/*
 * Runs an ENet host on a thread of its own and takes each connection through a password handshake.
 * Run services the library and gives its events to Handle; TakeFrame then advances the handshake
 * or queues messages in m_Arrivals, where TakeArrival fetches them for the user. Calls from the
 * user's thread change the same peers and queue, so both sides work under m_Lock. A Connection,
 * its library peer and its count of unacknowledged bytes share one index. Close has to come before
 * destruction, because it ends the thread.
 */
#include "Platform/Net/Host.h"
#include "Platform/Net/Peer.h"
#include <atomic>
#include <cassert>
#include <enet/enet.h>
#include <enet/time.h>
#include <fcntl.h>
#include <mutex>
#include <openssl/crypto.h>
#include <openssl/hmac.h>
#include <poll.h>
#include <thread>
#include <time.h>

namespace NetKit {
namespace {
constexpr uint64_t kHandshakeTime = 6000; // milliseconds
constexpr int kSendInterval = 2;          // milliseconds that the thread sleeps at most
constexpr int kSpareConnections = 16;     // for callers who are told that no connection is free
constexpr uint32_t kGoodbye = 1;          // sent with a disconnection on purpose; a time-out has none

// Limits on the memory that remote peers can make this one use.
constexpr size_t kMostMessageBytes = 1 << 20, kMostIncompleteBytes = 4 << 20;
constexpr size_t kMostUnacknowledgedBytes = 32 << 20; // limit per connection

// Begins each datagram that belongs to no connection. No header of the library's own begins like this.
constexpr std::array<uint8_t, 8> kDatagramMark = {0xFF, 0xFF, 'U', 'l', 'm', 'a', 'r', 1};

using Digest = std::array<uint8_t, 32>;
// HMAC-SHA256 with the password as key, over the eight bytes of the challenge as they lie in
// memory. Caller and called peer must arrive at the same eight bytes, or the right password fails.
Digest Prove(const std::string& password, uint64_t challenge) {
    Digest digest = {};
    HMAC(EVP_sha256(), password.c_str(), int(password.size()), reinterpret_cast<const uint8_t*>(&challenge),
         sizeof challenge, digest.data(), nullptr);
    return digest;
}

// What this host knows of one library peer. A caller goes from kCalling to kEstablished, a called
// peer from kChallenging to kEstablished, and assigning {} frees the slot. The deadline counts
// only in the two handshake states. The password is kept because the proof can't be computed until
// the challenge arrives.
struct Connection {
    enum State { kUnused, kCalling, kChallenging, kEstablished };
    State state = kUnused;
    bool isIncoming = false;
    PeerAddress address = {};
    uint64_t handshakeDeadline = 0; // in milliseconds
    std::string password = {};
    uint64_t challenge = 0;
    PeerGUID guid = 0;
};

/// The library reads the wall clock. When the user or the network sets it forward, all connections would time out.
void CorrectLibraryClock() {
    constexpr uint32_t kTolerance = 100; // milliseconds; without it, rounding would now and then turn the clock back
    timespec time;
    clock_gettime(CLOCK_BOOTTIME, &time); // counts the device's sleep, after which the others are gone
    // The 32-bit count wraps after about 49.7 days, as the library's own does, and
    // ENET_TIME_DIFFERENCE gives the distance across the wrap. A clock that is 60 ms off is left
    // alone, one that is an hour off is set.
    const auto now = uint32_t(time.tv_sec * 1000 + time.tv_nsec / 1'000'000);
    if (ENET_TIME_DIFFERENCE(enet_time_get(), now) > kTolerance) enet_time_set(now);
}

// Counts the library's bookkeeping along with the data, or a great many tiny messages would seem
// to cost almost nothing.
size_t GetCost(const ENetPacket& packet) { return sizeof packet + sizeof(ENetOutgoingCommand) + packet.dataLength; }

class ENetBackedHost final : public Host {
public:
    // The vectors get their final size here and must not grow: packets on their way hold pointers
    // into m_UnacknowledgedBytes.
    ENetBackedHost(Settings settings, ENetHost* host)
        : m_Settings(std::move(settings)),
          m_Host(host),
          m_Connections(host->peerCount),
          m_UnacknowledgedBytes(host->peerCount) {
        const std::vector<std::string> interfaces = GetInterfaceAddresses();
        m_OwnAddress = PeerAddress::FromText(interfaces.empty() ? "localhost" : interfaces[0], host->address.port);
        host->maximumPacketSize = kMostMessageBytes;
        host->maximumWaitingData = kMostIncompleteBytes;
        // Returning 1 tells the library that the datagram is dealt with, 0 that it should parse
        // it. s_Serving is set only on the network thread, so what arrives while Close services
        // the host goes to the library.
        host->intercept = [](ENetHost*, ENetEvent*) { return s_Serving ? int(s_Serving->InterceptDatagram()) : 0; };
        // Comes last, because Run at once uses the limits and the hook set above.
        m_Thread = std::thread([this] { Run(); });
    }
    ~ENetBackedHost() override {
        assert(m_IsClosing);
        // Destroying the host frees the packets that are left, and their callbacks write to
        // m_UnacknowledgedBytes. The members still exist while this body runs.
        enet_host_destroy(m_Host);
    }

    // Joins the thread first, so that the rest has the library to itself without the lock. With
    // time to block, each peer gets its queued messages and then a goodbye, and the loop waits
    // until all have disconnected or the time is up. With 0 the wait is skipped, and whoever is
    // still connected gets one goodbye that isn't repeated.
    void Close(int blockMilliseconds) override {
        m_IsClosing = true;
        m_Thread.join();
        const auto isOpen = [](const ENetPeer& peer) { return peer.state != ENET_PEER_STATE_DISCONNECTED; };
        if (blockMilliseconds > 0)
            for (ENetPeer& peer : GetPeers()) enet_peer_disconnect_later(&peer, kGoodbye);
        const uint64_t deadline = GetTimeMilliseconds() + uint64_t(std::max(blockMilliseconds, 0));
        while (GetTimeMilliseconds() < deadline && std::ranges::any_of(GetPeers(), isOpen)) {
            ENetEvent event;
            // Messages that arrive this late are thrown away. Other events have a null packet,
            // which the library accepts here.
            if (enet_host_service(m_Host, &event, 1) > 0) enet_packet_destroy(event.packet);
        }
        enet_host_flush(m_Host);
        for (ENetPeer& peer : GetPeers()) enet_peer_disconnect_now(&peer, kGoodbye);
    }

    const Settings& GetSettings() const override { return m_Settings; }
    PeerAddress GetOwnAddress() const override { return m_OwnAddress; }
    void SetIncomingPassword(std::string password) override {
        // CheckProof reads the password on the network thread. A caller who was challenged before
        // the change is judged by the new one.
        const std::lock_guard lock(m_Lock);
        m_Settings.incomingPassword = std::move(password);
    }

    // ---- called on the user's thread

    bool Connect(PeerAddress address, const std::string& password) override {
        // True means that the attempt has begun or that the connection exists already; the outcome
        // follows as a notice. A second call to an address that is still being called returns
        // false and leaves the first one running.
        const std::lock_guard lock(m_Lock);
        if (const Connection* known = Find(address, Connection::kEstablished)) {
            Notify(kAlreadyConnected, *known);
            return true;
        }
        if (Find(address, Connection::kCalling) || CountInUse() >= m_Settings.maximumPeers) return false;
        const ENetAddress target = {address.ip, address.port};
        ENetPeer* peer = enet_host_connect(m_Host, &target, 1, 0);
        if (peer)
            ConnectionOf(*peer) = {.state = Connection::kCalling,
                                   .address = address,
                                   .handshakeDeadline = GetTimeMilliseconds() + kHandshakeTime,
                                   .password = password};
        return peer != nullptr;
    }

    void Disconnect(PeerAddress address) override {
        const std::lock_guard lock(m_Lock);
        // Ends calls and handshakes in progress too. The user gets no notice, since the slot is
        // already free when the library reports the end.
        for (Connection& connection : m_Connections)
            if (connection.state != Connection::kUnused && connection.address == address) SayGoodbye(connection);
    }

    bool IsConnected(PeerAddress address) override {
        const std::lock_guard lock(m_Lock);
        return Find(address, Connection::kEstablished) != nullptr;
    }

    int GetConnectionCount() override {
        const std::lock_guard lock(m_Lock);
        return CountInUse();
    }

    PeerAddress FindAddress(PeerGUID guid) override {
        const std::lock_guard lock(m_Lock);
        for (const Connection& connection : m_Connections)
            if (connection.state == Connection::kEstablished && connection.guid == guid) return connection.address;
        return {};
    }

    bool Send(Frame frame, std::span<const uint8_t> bytes, bool isReliable, PeerAddress target) override {
        const std::lock_guard lock(m_Lock);
        Connection* connection = Find(target, Connection::kEstablished);
        if (!connection) return false;
        // Looks at the count before the new message is added, so a connection can exceed the 32
        // MiB by one message. A later Send then ends it, unless enough has been acknowledged
        // meanwhile.
        if (UnacknowledgedBytesOf(*connection) > kMostUnacknowledgedBytes) {
            Drop(*connection); // it acknowledges too slowly, but doesn't time out
            return false;
        }
        return SendFrame(*connection, frame, bytes, isReliable);
    }

    void SendDatagram(std::span<const uint8_t> bytes, PeerAddress target) override {
        // Takes no lock, as it uses only the socket and none of the library's peers or queues. The
        // result is ignored, so a caller has to repeat whatever must arrive.
        const ENetAddress address = {target.ip, target.port};
        const ENetBuffer pieces[] = {{const_cast<uint8_t*>(kDatagramMark.data()), kDatagramMark.size()},
                                     {const_cast<uint8_t*>(bytes.data()), bytes.size()}};
        enet_socket_send(m_Host->socket, &address, pieces, std::size(pieces));
    }

    void PushNotice(Packet notice) override {
        const std::lock_guard lock(m_Lock);
        m_Arrivals.Add(Arrival::kForUser, std::move(notice));
    }

    size_t CountArrivals() override {
        const std::lock_guard lock(m_Lock);
        return m_Arrivals.GetCount();
    }

    std::optional<Arrival> TakeArrival() override {
        const std::lock_guard lock(m_Lock);
        return m_Arrivals.Take();
    }

private:
    // ---- called with m_Lock held

    std::span<ENetPeer> GetPeers() { return {m_Host->peers, m_Host->peerCount}; }
    // The place in the library's array is the index here: the peer at peers + 3 belongs to
    // m_Connections[3]. PeerOf goes the other way.
    Connection& ConnectionOf(const ENetPeer& peer) { return m_Connections[size_t(&peer - m_Host->peers)]; }
    ENetPeer* PeerOf(const Connection& connection) { return m_Host->peers + (&connection - m_Connections.data()); }
    size_t& UnacknowledgedBytesOf(const Connection& connection) {
        return m_UnacknowledgedBytes[size_t(&connection - m_Connections.data())];
    }

    Connection* Find(PeerAddress address, Connection::State state) {
        for (Connection& connection : m_Connections)
            if (connection.state == state && connection.address == address) return &connection;
        return nullptr;
    }

    // Leaves out callers who are still being challenged, so that they take none of the user's
    // places before they have proved themselves.
    int CountInUse(bool onlyIncoming = false) const {
        return int(std::ranges::count_if(m_Connections, [=](const Connection& each) {
            return (each.state == Connection::kEstablished || each.state == Connection::kCalling) &&
                   (each.isIncoming || !onlyIncoming);
        }));
    }

    void Notify(uint8_t notice, const Connection& about) {
        m_Arrivals.Add(Arrival::kForUser, {about.address, about.guid, {notice}});
    }

    /// Makes room in a full queue, and ends the connection that had filled it.
    void EvictHeaviestSender() {
        // Must come before Drop, whose notice needs room in the queue. There is no connection to
        // end if the queue names no sender, or one that is no longer established.
        const std::optional<PeerAddress> sender = m_Arrivals.DropHeaviestSender();
        Connection* connection = sender ? Find(*sender, Connection::kEstablished) : nullptr;
        if (connection) Drop(*connection);
    }

    bool SendFrame(Connection& to, Frame frame, std::span<const uint8_t> bytes, bool isReliable = true) {
        ENetPacket* packet = enet_packet_create(nullptr, 1 + bytes.size(), isReliable ? ENET_PACKET_FLAG_RELIABLE : 0);
        if (!packet) return false;
        packet->data[0] = uint8_t(frame);
        std::ranges::copy(bytes, packet->data + 1);

        // Counted before sending, because the callback subtracts the same cost whenever the packet
        // is freed, be it after an acknowledgement, a reset or the failure below.
        UnacknowledgedBytesOf(to) += GetCost(*packet);
        packet->userData = &UnacknowledgedBytesOf(to);
        packet->freeCallback = [](ENetPacket* done) { *static_cast<size_t*>(done->userData) -= GetCost(*done); };
        // On failure the library has not taken the packet over, so it is destroyed here, which
        // also undoes the count. This happens to a message over the limit too: with the frame
        // byte, 1,048,575 bytes are the most that fit.
        if (enet_peer_send(PeerOf(to), 0, packet) == 0) return true;
        enet_packet_destroy(packet);
        return false;
    }

    void SayGoodbye(Connection& connection) {
        // The library first delivers what is queued, such as the Refused frame from Refuse. Until
        // that is done it keeps the peer, though the slot here is free at once; later events for
        // it find kUnused and lead to no notice.
        enet_peer_disconnect_later(PeerOf(connection), kGoodbye);
        connection = {};
    }

    /// Ends a connection without telling the other end.
    void Drop(Connection& connection, uint8_t notice = kConnectionLost) {
        // Notices go first, because they need the address and GUID that are cleared below. A
        // caller who was only being challenged ends silently, as the user has never heard of it.
        if (connection.state == Connection::kEstablished) Notify(notice, connection);
        if (connection.state == Connection::kCalling) Notify(kConnectionAttemptFailed, connection);
        enet_peer_reset(PeerOf(connection));
        connection = {};
    }

    // ---- the network thread

    void Run() {
        constexpr int kMostEventsAtOnce = 256; // a flood must not keep the lock from the user's thread
        s_Serving = this;
        while (!m_IsClosing) {
            pollfd socket = {m_Host->socket, POLLIN, 0};
            // Waits without the lock, which leaves the user's thread its turn. Incoming data ends
            // the wait early; otherwise queued messages and repeats go out every 2 ms or so.
            poll(&socket, 1, kSendInterval);
            const std::lock_guard lock(m_Lock);
            CorrectLibraryClock();
            ENetEvent event;
            // Events beyond the 256th stay with the library until the next round, after the lock
            // has been released.
            for (int i = 0; i < kMostEventsAtOnce && enet_host_service(m_Host, &event, 0) > 0; ++i) Handle(event);
            EndLateHandshakes();
        }
    }

    void EndLateHandshakes() {
        // The library's time-out doesn't catch a peer that acknowledges everything but never sends
        // its part of the handshake. This does, after 6 seconds.
        const uint64_t now = GetTimeMilliseconds();
        for (Connection& each : m_Connections)
            if ((each.state == Connection::kCalling || each.state == Connection::kChallenging) &&
                now > each.handshakeDeadline)
                Drop(each);
    }

    // The library calls this from within enet_host_service, so Run already holds m_Lock.
    // PushNotice would lock it a second time and hang, hence the direct use of m_Arrivals.
    bool InterceptDatagram() {
        const std::span<const uint8_t> bytes(m_Host->receivedData, m_Host->receivedDataLength);
        // A datagram of just the 8 bytes of the mark doesn't count. From 9 on there is at least
        // one byte of data, which plugins read as the message's ID.
        if (bytes.size() <= kDatagramMark.size() ||
            !std::ranges::equal(bytes.first(kDatagramMark.size()), kDatagramMark))
            return false;
        const PeerAddress sender = {m_Host->receivedAddress.host, m_Host->receivedAddress.port};
        // Without room the datagram is lost, but it still counts as handled, so that the library
        // doesn't try to parse it.
        if (m_Arrivals.HasRoomForStrangers())
            m_Arrivals.Add(Arrival::kDatagram, {sender, 0, {bytes.begin() + kDatagramMark.size(), bytes.end()}});
        return true;
    }

    void Handle(const ENetEvent& event) {
        Connection& connection = ConnectionOf(*event.peer);
        if (event.type == ENET_EVENT_TYPE_CONNECT) {
            // The 0 keeps the library's default limit. With minimum and maximum alike, a peer is
            // given up after about that time without an acknowledgement.
            enet_peer_timeout(event.peer, 0, uint32_t(m_Settings.timeout), uint32_t(m_Settings.timeout));
            // On a line that gets slower, the library would hold back unreliable messages, here the newest positions.
            event.peer->packetThrottleDeceleration = 0;
            // An unused slot means that the other end has called. For a call of our own, Connect
            // has set kCalling, and the next step is the other's Challenge.
            if (connection.state == Connection::kUnused) Challenge(connection, event.peer->address);
        } else if (event.type == ENET_EVENT_TYPE_DISCONNECT) {
            Drop(connection, event.data == kGoodbye ? kDisconnected : kConnectionLost);
        } else {
            const std::span<const uint8_t> bytes(event.packet->data, event.packet->dataLength);
            // Skips frames with nothing after the first byte, so that each queued message has an
            // ID to read.
            if (bytes.size() > 1) TakeFrame(connection, Frame(bytes[0]), bytes.subspan(1));
            enet_packet_destroy(event.packet);
        }
    }

    void TakeFrame(Connection& from, Frame frame, std::span<const uint8_t> bytes) {
        if (from.state == Connection::kChallenging && frame == Frame::Proof) return CheckProof(from, BitStream(bytes));
        if (from.state == Connection::kCalling) return TakeAnswer(from, frame, BitStream(bytes));
        if (from.state != Connection::kEstablished) return;
        // Notices are made on this side, so a peer's message that carries the ID of one is
        // discarded. Plugin messages pass, and each plugin checks the sender and ID itself.
        if (frame == Frame::PluginMessage || (frame == Frame::Message && !IsNotice(GetMessageID(bytes))))
            m_Arrivals.Add(frame == Frame::Message ? Arrival::kForUser : Arrival::kForPlugins,
                           {from.address, from.guid, {bytes.begin(), bytes.end()}});
        if (m_Arrivals.IsFull()) EvictHeaviestSender();
    }

    // The called peer's side of the handshake.

    void Challenge(Connection& caller, const ENetAddress& address) {
        // A new random number for each call makes a proof from an earlier one useless.
        caller = {.state = Connection::kChallenging,
                  .isIncoming = true,
                  .address = {address.host, address.port},
                  .handshakeDeadline = GetTimeMilliseconds() + kHandshakeTime,
                  .challenge = GetRandomNumber()};
        BitStream challenge;
        challenge.Write(caller.challenge);
        SendFrame(caller, Frame::Challenge, challenge.GetBytes());
    }

    void CheckProof(Connection& caller, BitStream proof) {
        const Digest expected = Prove(m_Settings.incomingPassword, caller.challenge);
        Digest digest = {};
        proof.Read(caller.guid);
        proof.ReadBytes(digest);
        // Without a password everyone is let in and the digest is ignored. CRYPTO_memcmp takes
        // equally long wherever the first difference is, so the delay doesn't tell how much of a
        // guess was right.
        if (!m_Settings.incomingPassword.empty() && CRYPTO_memcmp(digest.data(), expected.data(), digest.size()) != 0)
            return Refuse(caller, kInvalidPassword);
        // Done after the password check, so that a failed proof can't end a working connection,
        // and before the counts, or the restarted caller would be counted twice and might be
        // refused.
        if (Connection* earlier = Find(caller.address, Connection::kEstablished))
            Drop(*earlier); // the caller has restarted
        // The caller is still kChallenging and not in these counts, hence >=. With maximumIncoming
        // at 4 and four incoming connections, the fifth is refused.
        if (CountInUse(true) >= m_Settings.maximumIncoming || CountInUse() >= m_Settings.maximumPeers ||
            m_Arrivals.IsFull())
            return Refuse(caller, kNoFreeIncomingConnections);

        BitStream acceptance;
        acceptance.Write(m_Settings.guid);
        // Queued ahead of all messages on the single ordered channel. The caller ignores other
        // frames until it has been accepted.
        SendFrame(caller, Frame::Accepted, acceptance.GetBytes());
        caller.state = Connection::kEstablished;
        Notify(kNewIncomingConnection, caller);
    }

    void Refuse(Connection& caller, uint8_t reason) {
        SendFrame(caller, Frame::Refused, {&reason, 1});
        SayGoodbye(caller);
    }

    // The caller's side of the handshake.

    void TakeAnswer(Connection& called, Frame frame, BitStream answer) {
        if (frame == Frame::Challenge) {
            BitStream proof;
            proof.Write(m_Settings.guid);
            // The digest follows the GUID, in the order in which CheckProof reads them. The
            // password itself is not sent.
            proof.WriteBytes(Prove(called.password, answer.ReadOrZero<uint64_t>()));
            SendFrame(called, Frame::Proof, proof.GetBytes());
        } else if (frame == Frame::Accepted) {
            answer.Read(called.guid);
            called.state = Connection::kEstablished;
            Notify(kConnectionAccepted, called);
        } else if (frame == Frame::Refused) {
            const auto reason = answer.ReadOrZero<MessageID>();
            // Only two reasons are passed on as they are. Any other byte becomes
            // kNoFreeIncomingConnections, so the called peer can't raise a notice of its choice.
            Notify(reason == kInvalidPassword || reason == kConnectionBanned ? reason : kNoFreeIncomingConnections,
                   called);
            SayGoodbye(called);
        }
    }

    static inline thread_local ENetBackedHost* s_Serving = nullptr; // the library's hook has no user data

    Settings m_Settings;
    PeerAddress m_OwnAddress;
    std::mutex m_Lock; // guards the library, the connections and the queue
    ENetHost* const m_Host;
    std::vector<Connection> m_Connections;     // one per library peer
    std::vector<size_t> m_UnacknowledgedBytes; // per library peer, since packets may outlive their connection
    ArrivalQueue m_Arrivals;
    std::atomic<bool> m_IsClosing = false;
    std::thread m_Thread;
};
} // namespace

std::unique_ptr<Host> Host::Open(Settings settings) {
    // ENet allows 4095 peers, which leaves at most 4079 for the user beside the 16 spare ones.
    if (settings.maximumPeers < 1 || settings.maximumPeers > ENET_PROTOCOL_MAXIMUM_PEER_ID - kSpareConnections)
        return nullptr;
    const ENetAddress address = {ENET_HOST_ANY, settings.port};
    // With maximumPeers at 8 the library gets 24 peers, so when 8 are in use, further callers can
    // still connect and be told why they are refused.
    ENetHost* host = enet_host_create(&address, size_t(settings.maximumPeers + kSpareConnections), 1, 0, 0);
    if (!host) return nullptr;
    fcntl(host->socket, F_SETFD, FD_CLOEXEC); // or a browser that the game opens would keep the port
    return std::make_unique<ENetBackedHost>(std::move(settings), host);
}
} // namespace NetKit
