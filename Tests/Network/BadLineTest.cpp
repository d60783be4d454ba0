/*
 * Sends RPCs and state updates between two Remotes through a UDP relay that spoils part of the
 * traffic. The client connects to the relay's address instead of the server's, so both directions
 * pass through it. The relay moves nothing by itself: a test has to call Forward again and again,
 * mostly as the step of RunUntil, and to poll the server before messages are served. The tests
 * cover reliable order, unreliable traffic on a slow line, and a jump of ENet's clock.
 */
#include "Tests/Network/Remote.h"
#include <enet/enet.h>
#include <netinet/in.h>
#include <random>
#include <sys/socket.h>

namespace {
/// Passes datagrams between one client and a server, but drops, doubles or holds back a fifth of them.
class BadLine {
public:
    explicit BadLine(PeerAddress server) : m_Server{AF_INET, htons(server.port), {server.ip}, {}} {
        // Port 0 lets the system choose a free one, which getsockname then reads back for the
        // client.
        sockaddr_in own = {AF_INET, 0, {server.ip}, {}};
        socklen_t size = sizeof own;
        EXPECT_EQ(bind(m_Socket, reinterpret_cast<sockaddr*>(&own), size), 0);
        getsockname(m_Socket, reinterpret_cast<sockaddr*>(&own), &size);
        address = {server.ip, ntohs(own.sin_port)};
    }
    ~BadLine() { close(m_Socket); }

    void Forward() {
        char bytes[2048];
        sockaddr_in sender;
        socklen_t size = sizeof sender;
        while (true) {
            const ssize_t length =
                recvfrom(m_Socket, bytes, sizeof bytes, 0, reinterpret_cast<sockaddr*>(&sender), &size);
            // The socket doesn't block, so an empty queue gives -1 and ends the loop.
            if (length <= 0) return;
            // The sender's port alone tells the direction. Whatever isn't from the server is taken
            // for the client, and replies go to the latest such address, so one relay serves one
            // client.
            const bool isFromServer = sender.sin_port == m_Server.sin_port;
            if (!isFromServer) m_Client = sender;
            Datagram datagram = {isFromServer ? m_Client : m_Server, {bytes, size_t(length)}};
            // Of 15 equally likely fates, 0 drops the datagram, 1 sends it twice and 2 swaps it
            // with the held one, which goes out late in its place. At the first swap nothing is
            // held yet, and Send skips the empty datagram.
            const auto fate = m_Random() % 15;
            mishaps += fate < 3;
            if (fate == 0) continue;
            if (fate == 1) Send(datagram);
            if (fate == 2) std::swap(datagram, m_Held);
            Send(datagram);
        }
    }

    PeerAddress address;
    int mishaps = 0;

private:
    struct Datagram {
        sockaddr_in target = {};
        std::string bytes;
    };
    void Send(const Datagram& datagram) {
        if (datagram.bytes.empty()) return;
        sendto(m_Socket, datagram.bytes.data(), datagram.bytes.size(), 0,
               reinterpret_cast<const sockaddr*>(&datagram.target), sizeof datagram.target);
    }

    const int m_Socket = socket(AF_INET, SOCK_DGRAM | SOCK_NONBLOCK, 0);
    sockaddr_in m_Server, m_Client = {};
    Datagram m_Held;
    // The fixed seed gives the same series of fates in each run.
    std::minstd_rand m_Random{4};
};
} // namespace

TEST(BadLine, ReliableCallsArriveOnceAndInOrder) {
    constexpr int32_t kCalls = 300;
    Remote server, client;
    BadLine line(server.GetAddress());
    std::vector<int32_t> arrived;
    RPCTable table;
    table.Register("Count", [&](RPCCall& call) { arrived.push_back(call.parameters.ReadOrZero<int32_t>()); });
    server.serve = [&](const Packet& packet) { table.Run(packet.data, packet.sender); };
    const auto step = [&] {
        line.Forward();
        server.Poll();
    };

    client.Connect(line.address);
    ASSERT_TRUE(RunUntil(step, [&] { return client.IsConnected(line.address); }));
    for (int32_t i = 0; i < kCalls; ++i) {
        BitStream parameters, message;
        parameters.Write(i);
        // Sizes grow by 7 bytes a call, up to 2093 for the last.
        parameters.WriteBytes(std::vector<uint8_t>(size_t(i) * 7)); // the later ones take two datagrams
        WriteRPC(message, "Count", parameters, nullptr);
        client.Tell(message, line.address);
    }
    ASSERT_TRUE(RunUntil(step, [&] { return arrived.size() >= kCalls; }));
    for (int32_t i = 0; i < kCalls; ++i) ASSERT_EQ(arrived[size_t(i)], i);
    // Shows that the line was bad enough for the result to mean something.
    EXPECT_GT(line.mishaps, 40);
}

TEST(BadLine, UnreliableStatesGoOnWhenTheLineGetsSlower) {
    Remote server, client;
    BadLine line(server.GetAddress());
    size_t calls = 0, states = 0;
    server.serve = [&](const Packet& packet) { ++(GetMessageID(packet.data) == kRPC ? calls : states); };
    client.Connect(line.address);
    ASSERT_TRUE(RunUntil([&] { line.Forward(); }, [&] { return client.IsConnected(line.address); }));

    const auto forwardLate = [&] {
        // The connection was made without this delay, so round trips now take longer than ENet has
        // measured so far.
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        line.Forward();
        server.Poll();
    };
    constexpr size_t kMessages = 30;
    for (size_t i = 0; i < kMessages; ++i) client.Tell(MakeMessage(kRPC), line.address);
    // The reliable calls go first, so ENet has seen the slower round trips before the unreliable
    // states are sent.
    ASSERT_TRUE(RunUntil(forwardLate, [&] { return calls == kMessages; }));
    for (size_t i = 0; i < kMessages; ++i) {
        client.Send(MakeMessage(StateUpdate), Reliability::UnreliableSequenced, line.address);
        forwardLate();
    }
    EXPECT_GT(states, kMessages / 2);
}

TEST(BadLine, ConnectionsOutlastAClockThatIsSet) {
    constexpr uint32_t kHour = 3600'000; // milliseconds
    Remote server, client;
    BadLine line(server.GetAddress());
    client.Connect(line.address);
    ASSERT_TRUE(RunUntil([&] { line.Forward(); }, [&] { return client.IsConnected(line.address); }));

    client.Tell(MakeMessage(kRPC), line.address);
    // Nothing forwards the line from here on, so the message is still unacknowledged when the
    // clock jumps.
    std::this_thread::sleep_for(std::chrono::milliseconds(20)); // until the message is on its way
    enet_time_set(enet_time_get() + kHour);                     // the library's clock follows the wall clock's steps
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    EXPECT_TRUE(client.IsConnected(line.address));
}
