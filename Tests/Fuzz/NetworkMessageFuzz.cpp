// Whatever a connected peer, a service or a stranger sends, in any role: it is handled or reported.
// The first byte chooses the role; then come messages, each behind its sender and its length.
#include "Runtime/Core/Report.h"
#include "Tests/Fuzz/Fuzz.h"
#include "Tests/Support/NetworkWorld.h"

using namespace NetKit;
using namespace NetworkMessageID;

// Builds a network world in the role that the first byte chooses, then delivers the remaining
// bytes as a series of messages, running a frame after each. Every sender has an address of its
// own, which tells the receiving code whom a message is from. Deliver picks the receiver: the
// master server interface, a connection tester or the network manager.
enum Sender : uint8_t { kPlayer, kStranger, kProxy, kFacilitator, kMaster, kTester, kSenderCount };
// The port tells the senders apart: kPlayer gets 1 and kTester 6. The seeds also pass
// kSenderCount, which gives port 7 and so an address that no sender has.
static PeerAddress AddressOf(uint8_t sender) { return PeerAddress::FromText("localhost", uint16_t(1 + sender)); }

// The bytes must not be empty, since the first one is read as the message's kind.
static void Deliver(NetworkWorld& world, uint8_t sender, std::span<const uint8_t> bytes) {
    const Packet packet = {AddressOf(sender), 1, {bytes.begin(), bytes.end()}};
    if (sender == kMaster) {
        if (bytes[0] == MasterServerRedirect)
            world.manager.Disconnect(0, true); // keeps it from connecting to the redirect's address
        world.master.ProcessPacket(packet, MasterServerInterface::kManagerPeer);
    } else if (sender == kTester) {
        // A new tester for each message, so nothing carries over from one to the next.
        ConnectionTester({0, 0}, ConnectionTester::kNATTypeTest, 1).ProcessPacket(packet);
    } else {
        world.manager.ProcessMessage(packet);
    }
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    if (size == 0) return 0;
    NetworkWorld world;
    world.manager.SetProxy(AddressOf(kProxy));
    world.manager.SetFacilitatorAddress(AddressOf(kFacilitator));
    // Remainder 1 makes a server and 2 a client, while 0 leaves the world in neither role. A first
    // byte of 5 thus means a client.
    if (data[0] % 3 == 1) {
        world.manager.InitializeServer(4, 0);
        world.manager.GetPeer().Shutdown(0); // keeps the role of a server, but sends nothing
        Deliver(world, kPlayer, MakeMessage(ClientInitRequest, 1).GetBytes());
    } else if (data[0] % 3 == 2) {
        Deliver(world, kPlayer, MakeMessage(kConnectionAccepted).GetBytes());
        Deliver(world, kPlayer, MakeMessage(ClientInitialization, 1, 0, 3, 50, 1, 4).GetBytes());
    }
    for (std::span rest(data + 1, size - 1); rest.size() > 2;) {
        // The length byte holds the length less one, so 0 means 1 byte and 255 means 256. A length
        // beyond the end is cut: with 4 bytes left and a length byte of 9, the message is min(10,
        // 2) = 2 bytes.
        const auto message = rest.subspan(2, std::min<size_t>(rest[1] + 1, rest.size() - 2));
        Deliver(world, rest[0] % kSenderCount, message);
        rest = rest.subspan(2 + message.size());
        world.RunFrame();
    }
    return 0;
}

std::vector<FuzzSeed> MakeFuzzSeeds() {
    BitStream relayedJoin = MakeMessage(ProxyRelayFromClient), table = MakeMessage(kDatabaseTable);
    relayedJoin.WriteAddress(AddressOf(kSenderCount));
    relayedJoin.WriteBytes(MakeMessage(ClientInitRequest, 1, 1).GetBytes());
    Database::Row row(13);
    row[10].emplace<double>(25000);
    for (int text : {5, 12}) row[text].emplace<std::string>("name");
    row[9].emplace<Database::Binary>(16, 49);
    Database::WriteTable(table, {&row, 1});

    const std::pair<Sender, BitStream> messages[] = {
        {kPlayer, MakeInstantiateCall({1, 2})},
        {kPlayer, MakeTransformState(1, {1, 2, 3})},
        {kPlayer, MakeTransformState(2, {})},
        {kPlayer, MakeCall("__RPCRequestViewIDBatch")},
        {kPlayer, MakeCall("__RPCReceiveViewIDBatch", NetworkViewID{.m_ID = 1 << 20})},
        {kProxy, relayedJoin},
        {kPlayer, MakeCall("__RPCNetworkDestroy", NetworkViewID{.m_ID = 1})},
        {kPlayer, MakeMessage(RemoveRPCs, -1, uint16_t(0x4000), -1)},
        {kMaster, table},
        {kMaster, MakeMessage(MasterServerText, 4, 0x61626364)},
        {kTester, MakeMessage(kNATTypeResult, uint8_t(2))},
    };
    std::vector<FuzzSeed> seeds = {{0}, {1}, {2}};
    for (FuzzSeed& seed : seeds)
        for (const auto& [sender, message] : messages) {
            // Matches the reading loop, which adds the one back. This holds for messages of 1 to
            // 256 bytes.
            seed.insert(seed.end(), {sender, uint8_t(message.GetBytes().size() - 1)});
            seed.insert(seed.end(), message.GetBytes().begin(), message.GetBytes().end());
        }
    return seeds;
}
