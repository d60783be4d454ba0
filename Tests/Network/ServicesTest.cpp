// The outside services, each played by a small stand-in on the loopback.
#include "Tests/Network/Remote.h"

namespace {
void ServeAsFacilitator(Remote& self) {
    self.serve = [&self](const Packet& request) {
        if (request.data[0] != NatPunchthroughClient::kOpenNAT) return;
        const auto target = request.GetBody().ReadOrZero<PeerGUID>();
        const PeerAddress targetAddress = self.FindAddress(target);
        if (!targetAddress.IsAssigned())
            return void(self.SendToPlugins(MakeMessage(kNATTargetNotConnected, target), request.sender));
        const uint64_t token = GetRandomNumber();
        for (const bool isInitiator : {false, true}) {
            BitStream order = MakeMessage(NatPunchthroughClient::kPunchNow, isInitiator ? target : request.guid, token);
            order.WriteAddress(isInitiator ? targetAddress : request.sender);
            order.WriteBit(isInitiator);
            self.SendToPlugins(order, isInitiator ? request.sender : targetAddress);
        }
    };
}

/// Relays messages between any number of clients and one server.
void ServeAsProxy(Remote& self) {
    self.serve = [&self, server = PeerAddress()](const Packet& packet) mutable {
        const auto relay = [&](std::span<const uint8_t> inner) {
            BitStream message = MakeMessage(ProxyRelayFromClient);
            message.WriteAddress(packet.sender);
            message.WriteBytes(inner);
            self.Tell(message, server);
        };
        PeerAddress client;
        switch (GetMessageID(packet.data)) {
        case ProxyServerInit:
            server = packet.sender;
            return self.Tell(MakeMessage(ProxyServerInit, 1, uint16_t(4711)), server);
        case ProxiedClientInitRequest: return relay(MakeMessage(ClientInitRequest, 1, 1).GetBytes());
        case ProxyClientMessage: return relay(std::span(packet.data).subspan(1));
        case kRPC:
        case kDisconnected: return relay(packet.data);
        case ProxyRelayToClient:
            packet.GetBody().ReadAddress(client);
            self.Send(BitStream(std::span(packet.data).subspan(7)), Reliability::ReliableOrdered, client);
        }
    };
}

struct MasterServer {
    explicit MasterServer(Remote& self) : self(self) {
        self.serve = [this](const Packet& packet) { Serve(packet); };
    }

    void Serve(const Packet& packet) {
        const uint8_t id = packet.data[0];
        BitStream request = packet.GetBody();
        std::string table;
        if (id != kDatabaseRemoveRow) request.Skip(3 * 8);
        if (!request.ReadText(table, 32)) return;
        request.Skip(1);
        if (id == kDatabaseRemoveRow) tables.erase(table);
        if (id == kDatabaseUpdateRow) {
            host = packet.sender;
            Update(tables[table], request);
        }
        if (id != kDatabaseQuery) return;
        BitStream answer = MakeMessage(kDatabaseTable);
        Database::WriteTable(answer, tables.contains(table) ? tables[table] : std::vector<Database::Row>());
        self.Send(answer, Reliability::ReliableOrdered, packet.sender); // the asker may have left by now
    }

    void Update(std::vector<Database::Row>& rows, BitStream& request) {
        bool hasID = false;
        request.Skip(8);
        request.ReadBit(hasID);
        if (hasID)
            EXPECT_EQ(request.ReadOrZero<uint32_t>(), 77u);
        else
            self.Tell(MakeMessage(MasterServerIdentifier, 77), host);
        rows = {Database::Row(4)};
        std::string name;
        for (int count = request.ReadOrZero<uint8_t>(); count > 0 && request.ReadText(name, 64); --count)
            Database::ReadCell(request, rows[0].emplace_back());
        rows[0].push_back("key");
    }

    Remote& self;
    PeerAddress host;
    std::map<std::string, std::vector<Database::Row>> tables;
};

struct Services : NetworkTest {
    ~Services() override { TakeReports(); } // a machine with the loopback alone has no address to register
    const std::vector<HostData>& Query(const char* gameType) {
        master.QueryHostList(gameType);
        EXPECT_TRUE(Hears("OnMasterServerEvent 4"));
        return master.GetHostList();
    }
};
} // namespace

TEST_F(Services, NoneIsBuiltIn) {
    master.QueryHostList("boats");
    EXPECT_THAT(TakeReports(), Contains(HasSubstr("Cannot resolve master server address")));
    EXPECT_THAT(heard, ElementsAre("OnFailedToConnectToMasterServer -3"));

    MasterServer server(AddRemote());
    machine.bundleInfo = {App::Property::Dictionary{{"Ulmar_MasterServerHost", {"127.0.0.1"}}}};
    master.SetAddress({0, server.self.GetAddress().port});
    EXPECT_THAT(Query("boats"), IsEmpty()) << "the failure has blocked nothing";
}

TEST_F(Services, AHostRegistersUpdatesOnChangeAndFollowsARedirect) {
    MasterServer first(AddRemote()), second(AddRemote());
    master.SetAddress(first.self.GetAddress());
    manager.InitializeServer(4, 0);
    master.RegisterHost("boats", "Regatta", "calm");
    ASSERT_TRUE(Hears("OnMasterServerEvent 3"));

    first.tables["boats"][0][9] = Database::Binary(16, '1'); // replaces the addresses of this machine
    first.tables["boats"].push_back(Database::Row(12));
    ASSERT_EQ(Query("boats").size(), 1u);
    EXPECT_THAT(TakeReports(), Contains(HasSubstr("malformed data")));
    const HostData host = master.GetHostList()[0];
    EXPECT_EQ(std::tuple(host.gameName, host.connectedPlayers, host.playerLimit, host.port, host.comment),
              std::tuple("Regatta", 1, 5, manager.GetOwnPort(), "calm"));

    machine.time = machine.time + 11;
    Query("kites"); // a query for another game type leaves the host's updates alone
    EXPECT_EQ(first.tables["boats"].size(), 2u) << "nothing has changed";
    Join();
    ASSERT_TRUE(Play([&] { return first.tables["boats"][0][6] == Database::Cell(2.0); }));

    BitStream redirect = MakeMessage(MasterServerRedirect);
    redirect.WriteAddress(second.self.GetAddress());
    redirect.WriteAddress(PeerAddress::FromText("localhost", 1));
    first.self.Tell(redirect, first.host);
    EXPECT_TRUE(Hears("OnMasterServerEvent 3")) << "at once, although it has just sent an update";
    manager.Disconnect(200, true);
    EXPECT_TRUE(Play([&] { return second.tables.empty(); }));

    manager.InitializeServer(4, 0);
    master.RegisterHost("boats", "Rematch", "calm");
    EXPECT_TRUE(Hears("OnMasterServerEvent 3")) << "the next game follows at once";
}

TEST_F(Services, AHostRegistersAgainWhenTheMasterServerHasRestarted) {
    MasterServer server(AddRemote());
    const PeerAddress address = server.self.GetAddress();
    master.SetAddress(address);
    manager.InitializeServer(4, 0);
    master.RegisterHost("boats", "Regatta", "calm");
    ASSERT_TRUE(Hears("OnMasterServerEvent 3"));

    for (const MessageID notice : {kDisconnected, kConnectionLost}) {
        server.self.Shutdown(0);
        ASSERT_TRUE(Play([&] { return !manager.GetPeer().IsConnected(address); }));
        RunFrame(); // reads the goodbye
        server.tables.clear();
        ASSERT_TRUE(server.self.Startup(address.port, 8, 8));
        if (notice == kConnectionLost)
            master.ProcessPacket({.sender = address, .data = {notice}}, MasterServerInterface::kManagerPeer);
        else
            machine.time = machine.time + 11; // the next update is due
        EXPECT_TRUE(Hears("OnMasterServerEvent 3")) << int(notice);
        EXPECT_TRUE(server.tables.contains("boats"));
    }
}

TEST_F(Services, AClientPunchesThroughAndOutlivesTheFacilitator) {
    Remote &facilitator = AddRemote(), &server = AddRemote();
    ServeAsFacilitator(facilitator);
    NatPunchthroughClient punchthrough;
    punchthrough.facilitator = facilitator.GetAddress();
    server.AttachPlugin(punchthrough);
    server.SetIncomingPassword("ahoy");
    manager.SetFacilitatorAddress(facilitator.GetAddress());

    manager.ConnectThroughNAT(server.GetGUID(), "ahoy");
    EXPECT_TRUE(Hears("OnFailedToConnect 69"));
    server.Connect(facilitator.GetAddress());
    Await(server, kConnectionAccepted);
    manager.ConnectThroughNAT(server.GetGUID(), "ahoy");
    const PeerAddress self = Accept(server);

    facilitator.Shutdown(0);
    EXPECT_TRUE(Play([&] { return manager.GetPeer().GetConnectionCount() == 1; }));
    server.Tell(MakeInstantiateCall({1, 2}), self);
    EXPECT_TRUE(Hears("OnNetworkInstantiate 0"));
    EXPECT_TRUE(manager.IsClient());
}

TEST_F(Services, APunchThroughEndsWithItsSessionOrWithAFailure) {
    Remote &facilitator = AddRemote(), &deaf = AddRemote();
    ServeAsFacilitator(facilitator);
    manager.SetFacilitatorAddress(facilitator.GetAddress());
    deaf.Connect(facilitator.GetAddress());
    Await(deaf, kConnectionAccepted);
    manager.ConnectThroughNAT(deaf.GetGUID());
    Await(deaf, NatPunchthroughClient::kPunchNow);
    for (int i = 0; i < 20; ++i) {
        RunFrame();
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }

    facilitator.serve = [](const Packet&) {};
    manager.ConnectThroughNAT(4711);
    EXPECT_TRUE(Hears("OnFailedToConnect 73"));
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("to target 4711 failed")));
}

TEST_F(Services, AFacilitatorCanNotJoinPastThePassword) {
    Remote& facilitator = AddRemote();
    manager.SetFacilitatorAddress(facilitator.GetAddress());
    manager.SetIncomingPassword("ahoy");
    manager.InitializeServer(4, 0, true);
    facilitator.Tell(MakeMessage(ClientInitRequest, 1), Await(facilitator, kNewIncomingConnection).sender);
    EXPECT_THAT(AwaitReports(), ElementsAre(HasSubstr("Unhandled message 131")));
}

TEST_F(Services, AServerPlaysThroughTheProxy) {
    Remote &proxy = AddRemote(), &client = AddRemote();
    ServeAsProxy(proxy);
    manager.SetProxy(proxy.GetAddress());
    manager.InitializeServer(4, 0);
    ASSERT_TRUE(Hears("OnServerInitialized -2"));
    EXPECT_EQ(manager.GetRelayPort(), 4711);
    manager.Instantiate(*boat, {}, {});

    client.Connect(proxy.GetAddress());
    Await(client, kConnectionAccepted);
    client.Tell(MakeMessage(ProxiedClientInitRequest), proxy.GetAddress());
    for (uint8_t id : {uint8_t(ClientInitialization), uint8_t(kRPC), uint8_t(StateInitial)}) Await(client, id);
    client.Tell(MakeInstantiateCall({100, 101}), proxy.GetAddress());
    EXPECT_TRUE(Hears("OnNetworkInstantiate 1"));

    for (uint16_t port = 1; port <= 4; ++port) {
        BitStream join = MakeMessage(ProxyRelayFromClient);
        join.WriteAddress(PeerAddress::FromText("10.0.0.1", port));
        join.WriteBytes(MakeMessage(ClientInitRequest, 1, 1).GetBytes());
        proxy.Tell(join, GetEngineAddress());
    }
    EXPECT_THAT(AwaitReports(), ElementsAre(HasSubstr("10.0.0.1:4 was refused")));

    proxy.Shutdown(0);
    EXPECT_TRUE(Hears("OnPlayerDisconnected 1"));
    EXPECT_THAT(TakeReports(), IsEmpty());
}

TEST_F(Services, AClientsRoleEndsWithItsProxy) {
    Remote& proxy = AddRemote();
    proxy.SetIncomingPassword("toll");
    manager.SetProxy(proxy.GetAddress(), "toll");
    manager.Connect("10.0.0.1", 258, "x");
    ASSERT_TRUE(Play([&] { return proxy.inbox.size() == 2; }));
    EXPECT_THAT(std::span(proxy.inbox.back().data).first(12),
                ElementsAre(132, 0, 0, 0, 1, 245, 255, 255, 254, 1, 2, 0x80));
    Accept(proxy, ProxiedClientInitRequest);

    manager.Instantiate(*boat, {}, {});
    Await(proxy, ProxyClientMessage);
    proxy.Shutdown(0);
    EXPECT_TRUE(Hears("OnDisconnectedFromServer 19"));
    EXPECT_FALSE(manager.IsClient());
}

TEST_F(Services, TheTesterGivesItsVerdict) {
    using enum ConnectionTester::Status;
    Remote& tester = AddRemote();
    manager.SetConnectionTesterAddress(tester.GetAddress());
    manager.InitializeServer(4, 0);
    const auto getVerdict = [&] {
        Play([&] { return manager.GetLastTestStatus() != kUndetermined; });
        RunFrame();
        return manager.GetLastTestStatus();
    };

    for (const auto& [code, status] : {std::pair(0, kReachable), {1, kFullConeNAT}, {4, kSymmetricNAT}, {5, kError}}) {
        manager.TestConnection(ConnectionTester::kNATTypeTest);
        tester.SendToPlugins(MakeMessage(kNATTypeResult, uint8_t(code)), Await(tester, kNATTypeRequest).sender);
        EXPECT_EQ(getVerdict(), status);
    }

    manager.TestConnection(ConnectionTester::kReachabilityTest);
    tester.Tell(MakeMessage(ConnectionTestUnreachable), Await(tester, ConnectionTestRequest).sender);
    EXPECT_EQ(getVerdict(), kUnreachable);

    manager.TestConnection(ConnectionTester::kReachabilityTest);
    const auto port = Await(tester, ConnectionTestRequest).GetBody().ReadOrZero<int32_t>();
    tester.Connect(PeerAddress::FromText("localhost", uint16_t(port)));
    EXPECT_EQ(getVerdict(), kReachable);

    manager.TestConnection(ConnectionTester::kReachabilityTest);
    machine.time = machine.time + 61;
    EXPECT_EQ(getVerdict(), kError);
}
