// The engine as a server and as a client. The tests play the other peers.
#include "Runtime/Objects/Loading/Duplicate.h"
#include "Runtime/Objects/Managers/GlobalHookList.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Objects/Transform.h"
#include "Tests/Network/Remote.h"
#include "Tests/Support/ChildProcess.h"

namespace {
struct Server : NetworkTest {
    Server() {
        manager.InitializeServer(3, 0);
        heard.clear();
    }
    Vector3f GetPosition(uint32_t viewID) {
        return manager.FindNetworkView({.m_ID = viewID})->GetGameObject()->GetTransform()->GetLocalPosition();
    }
    void Tell(Remote& from, const BitStream& message) { from.Tell(message, GetEngineAddress()); }
    /// Waits until the player has received all that the server has sent so far.
    void Settle(Remote& player) {
        RunFrame();
        manager.GetPeer().Send(MakeMessage(kKeepAlive), Reliability::ReliableOrdered, player.GetAddress());
        Await(player, kKeepAlive);
    }
    /// Waits until the server has handled what the player has sent so far.
    void Finish(Remote& player) {
        player.inbox.clear();
        Tell(player, MakeCall("__RPCRequestViewIDBatch"));
        Await(player, kRPC);
    }
};
using Client = NetworkTest;

/// The state of the boat's script, whose view has the ID 2.
BitStream MakeCargoState(int32_t cargo, uint8_t id = StateInitial) {
    BitStream message = MakeMessage(id);
    EXPECT_TRUE(NetworkViewID{.m_ID = 2}.Write(message));
    message.WriteBit(true);
    message.Write(cargo);
    return message;
}
} // namespace

TEST_F(Server, WelcomesAPlayerWithBatchesAndSeesItLeave) {
    Remote& player = Connect();
    Tell(player, MakeMessage(ClientInitRequest, 1));
    EXPECT_THAT(Await(player, ClientInitialization).data,
                testing::ElementsAreArray(MakeMessage(ClientInitialization, 1, 0, 1, 50, 2, 0, 1).GetBytes()));
    Tell(player, MakeCall("__RPCRequestViewIDBatch"));
    EXPECT_EQ(Await(player, kRPC).data.back(), 2);
    EXPECT_EQ(manager.AllocateViewID()->m_ID, 150u);

    player.Shutdown(0);
    EXPECT_TRUE(Hears("OnPlayerDisconnected 1"));
    Join();
    EXPECT_THAT(heard, ElementsAre("OnPlayerConnected 1", "OnPlayerConnected 2"));
    EXPECT_EQ(manager.GetPlayerList()[0].scopeIndex, 0u);
}

TEST_F(Server, RefusesWrongPasswordsAndMoreThanItsPlayers) {
    manager.SetIncomingPassword("ahoy");
    const std::pair<const char*, MessageID> callers[] = {
        {"", kInvalidPassword},        {"ahoy!", kInvalidPassword},   {"ahoy", kConnectionAccepted},
        {"ahoy", kConnectionAccepted}, {"ahoy", kConnectionAccepted}, {"ahoy", kNoFreeIncomingConnections}};
    for (const auto& [password, outcome] : callers) {
        Remote& caller = AddRemote();
        caller.Connect(GetEngineAddress(), password);
        Await(caller, outcome);
    }
}

TEST_F(Server, RelaysCallsAndReplaysThemInOrderToLateJoiners) {
    Remote &maker = Join(), &witness = Join();
    Tell(maker, MakeInstantiateCall({1, 2}));
    Tell(maker, MakeInstantiateCall({3, 4}));
    Await(witness, kRPC);
    Await(witness, kRPC);
    EXPECT_THAT(heard, Contains("OnNetworkInstantiate 1").Times(2));
    EXPECT_EQ(GetPosition(3), Vector3f(1, 2, 3));
    EXPECT_STREQ(manager.FindNetworkView({.m_ID = 4})->GetName(), "Hold");

    Remote& late = Join();
    EXPECT_EQ(Await(late, kRPC).data.end()[-2], MakeInstantiateCall({1, 2}).GetBytes().end()[-2]);
    EXPECT_EQ(Await(late, kRPC).data.end()[-2], MakeInstantiateCall({3, 4}).GetBytes().end()[-2]);
    Settle(maker);
    EXPECT_THAT(maker.inbox, IsEmpty()) << "neither its own calls nor its own state come back";

    BitStream removal = MakeMessage(NetworkMessageID::RemoveRPCs, 1);
    ASSERT_TRUE(NetworkViewID().Write(removal));
    removal.Write(kAllGroups);
    Tell(maker, removal);
    Tell(maker, MakeCall("__RPCNetworkDestroy", NetworkViewID{.m_ID = 1}));
    Await(witness, kRPC);
    late.Shutdown(0);
    ASSERT_TRUE(Hears("OnPlayerDisconnected 3"));
    Remote& last = Join();
    Settle(last);
    EXPECT_EQ(last.inbox.size(), 2u) << "no calls, and the initial states of the one boat that is left";
}

TEST_F(Server, ARelayedCallBearsTheTimeOfItsSender) {
    Remote &maker = Join(), &witness = Join();
    const BitStream call = MakeInstantiateCall({1, 2});
    Tell(maker, call);
    EXPECT_THAT(Await(witness, kRPC).data, testing::ElementsAreArray(call.GetBytes()));
}

TEST_F(Server, ADestroyedObjectIsNotSentToPlayersWhoJoinLater) {
    Remote& maker = Join();
    const auto countCallsForNewcomer = [&] {
        Finish(maker);
        Remote& newcomer = Join();
        Settle(newcomer);
        return std::ranges::count(newcomer.inbox, kRPC, [](const Packet& each) { return GetMessageID(each.data); });
    };
    Tell(maker, MakeInstantiateCall({1, 2}));
    Tell(maker, MakeInstantiateCall({3, 4}));
    BitStream removal = MakeMessage(NetworkMessageID::RemoveRPCs, -1);
    ASSERT_TRUE(NetworkViewID{.m_ID = 3}.Write(removal));
    removal.Write(kAllGroups);
    Tell(maker, removal);
    Tell(maker, MakeCall("__RPCNetworkDestroy", NetworkViewID{.m_ID = 1}));
    Tell(maker, MakeCall("__RPCNetworkDestroy", NetworkViewID{.m_ID = 4}));
    EXPECT_EQ(countCallsForNewcomer(), 1) << "the second boat has only lost its hold";
    Tell(maker, MakeCall("__RPCNetworkDestroy", NetworkViewID{.m_ID = 3}));

    Tell(maker, MakeInstantiateCall({5, 6}));
    Tell(maker, MakeInstantiateCall({7, 8}));
    Finish(maker);
    DestroyObjectChecked(manager.FindNetworkView({.m_ID = 7})->GetGameObject()); // as a level change does
    DestroyObjectChecked(manager.FindNetworkView({.m_ID = 6})->GetGameObject()); // without telling the others
    Tell(maker, MakeCall("__RPCNetworkDestroy", NetworkViewID{.m_ID = 5}));
    EXPECT_EQ(countCallsForNewcomer(), 0);
}

TEST_F(Server, PlayersWhoJoinLaterLoseWhatTheLevelHasLost) {
    constexpr NetworkViewID kCoin = {.m_ID = 7, .m_IsSceneID = 1};
    const std::tuple<bool, bool, bool> cases[] = {
        {true, false, false}, {true, true, false}, {false, false, false}, {true, false, true}};
    for (const auto& [isTaken, isHostedAnew, hasLeftLevel] : cases) {
        GameObject* coin = GameObject::Create("Coin"); // the level brings it each time, and its view has the ID already
        coin->SetActive(false);
        coin->AddComponent<NetworkView>()->SetViewID(kCoin);
        if (isTaken) manager.Destroy(kCoin);
        if (isHostedAnew) manager.InitializeServer(3, 0);
        if (hasLeftLevel) GetGlobalHookList(GlobalHook::LevelUnloaded).InvokeAll();
        Remote& newcomer = Join();
        Settle(newcomer);
        EXPECT_EQ(std::ranges::count(newcomer.inbox, kRPC, [](auto& each) { return GetMessageID(each.data); }),
                  isTaken && !hasLeftLevel);
    }
}

TEST_F(Server, ProgramsThatTheGameHasStartedDoNotKeepItsPort) {
    const uint16_t port = manager.GetOwnPort();
    const ChildProcess browser({"cat"});
    EXPECT_EQ(manager.InitializeServer(3, port), 0);
}

TEST_F(Server, AnObjectOfTheLastSessionIsNotTakenForANewOneWhileItStaysNorWhenItEnds) {
    Object* old = manager.Instantiate(*boat, {}, {});
    manager.InitializeServer(3, 0);
    manager.Instantiate(*boat, {}, {});
    for (const bool isLeft : {true, false}) {
        if (!isLeft) DestroyObjectChecked(old);
        Remote& player = Join();
        Settle(player);
        EXPECT_EQ(player.inbox.size(), 3u) << "the call that makes the new boat, and its two states";
    }
}

TEST_F(Server, ACopyOfAnObjectEndsWithoutTheObject) {
    Object* original = manager.Instantiate(*boat, {}, {});
    DestroyObjectChecked(DuplicateObject(*original)); // a ghost that a script has made of it
    Remote& player = Join();
    Settle(player);
    EXPECT_EQ(player.inbox.size(), 3u) << "the call that makes the boat, and its two states";
}

TEST_F(Server, ACopyOfAnObjectDoesNotMoveTheObjectOfTheOthers) {
    Remote& player = Join();
    Object* original = manager.Instantiate(*boat, {}, {});
    Settle(player);
    player.inbox.clear();
    auto& ghost = static_cast<GameObject&>(*DuplicateObject(*original));
    ghost.GetTransform()->SetLocalPosition({0, 100, 0});
    Settle(player);
    EXPECT_THAT(player.inbox, IsEmpty());
}

TEST_F(Server, SendsOnlyChangesButTheWholeStateToAPlayerWhoIsBackInScope) {
    Remote& player = Join();
    auto& mine = *static_cast<GameObject*>(manager.Instantiate(*boat, {1, 2, 3}, {}));
    Settle(player);
    player.inbox.clear();
    Settle(player);
    EXPECT_THAT(player.inbox, IsEmpty());

    mine.GetTransform()->SetLocalPosition({1, 2, 4});
    EXPECT_EQ(Await(player, StateUpdate).data.size(), 1 + 8 + 1 + 2 + (10 + 32 + 7) / 8u);

    NetworkView& view = *mine.FindComponent<NetworkView>();
    view.SetScope(0, false);
    mine.GetTransform()->SetLocalPosition({5, 2, 4});
    Settle(player);
    EXPECT_THAT(player.inbox, IsEmpty());
    view.SetScope(0, true);
    Await(player, StateInitial);
}

TEST_F(Server, ASignalThatIsSentWhileAnotherPlayerJoinsEndsForAll) {
    Remote& witness = Join();
    Join();
    const auto& mine = *static_cast<GameObject*>(manager.Instantiate(*boat, {}, {}));
    NetworkView& hold = *mine.GetTransform()->GetChild(0)->GetGameObject()->FindComponent<NetworkView>();
    hold.SetScope(1, false);
    Settle(witness);
    witness.inbox.clear();

    hold.SetScope(1, true);
    cargo = 5;
    whileSerializing = [] { cargo = 0; };
    Settle(witness);
    Settle(witness);
    EXPECT_EQ(witness.inbox.size(), 2u) << "the signal, and its end";
}

TEST_F(Server, AViewNeitherSendsNorReceivesUntilItHasAnID) {
    Remote& player = Join();
    GameObject& own = *GameObject::Create("Own");
    NetworkView& view = *own.AddComponent<NetworkView>();
    view.SetObserved(own.GetTransform(), NetworkView::kReliableDeltaCompressed);
    Settle(player);
    EXPECT_THAT(player.inbox, IsEmpty());
    Tell(player, MakeTransformState(0, {7, 8, 9}));
    EXPECT_THAT(AwaitReports(), Contains(HasSubstr("doesn't exist")));
    EXPECT_EQ(own.GetTransform()->GetLocalPosition(), Vector3f());

    view.SetViewID(*manager.AllocateViewID());
    Await(player, StateInitial);
}

TEST_F(Server, AScriptMayDestroyViewsWhileItPacks) {
    Remote& player = Join();
    Object *first = manager.Instantiate(*boat, {}, {}), *second = manager.Instantiate(*boat, {}, {});
    whileSerializing = [&] {
        DestroyObjectChecked(first);
        DestroyObjectChecked(second);
    };
    Settle(player);
    EXPECT_EQ(player.inbox.size(), 3u) << "two calls, and the first boat's transform";
}

TEST_F(Server, AScriptStartsBeforeItReadsTheStateThatArrivesWithItsObject) {
    const PeerAddress owner = Join().GetAddress();
    whileStarting = [] { cargo = 100; };
    for (const BitStream& message : {MakeInstantiateCall({1, 2}), MakeCargoState(5)})
        manager.ProcessMessage({owner, 0, {message.GetBytes().begin(), message.GetBytes().end()}});
    RunFrame();
    EXPECT_EQ(cargo, 5);
}

TEST_F(Server, AnInactiveObjectMissesNeitherItsStateNorItsEnd) {
    Remote& owner = Join();
    Tell(owner, MakeInstantiateCall({1, 2}));
    ASSERT_TRUE(Hears("OnNetworkInstantiate 1"));
    const PPtr<GameObject> hidden = manager.FindNetworkView({.m_ID = 1})->GetGameObject();
    hidden->SetActive(false);

    Tell(owner, MakeTransformState(1, {7, 8, 9}));
    Tell(owner, MakeCargoState(5));
    EXPECT_TRUE(Play([&] { return hidden->GetTransform()->GetLocalPosition().x == 7; }));
    hidden->SetActive(true);
    EXPECT_TRUE(Play([] { return cargo == 5; })) << "a script has to wait until it is shown";
    hidden->SetActive(false);

    Tell(owner, MakeCall("__RPCNetworkDestroy", NetworkViewID{.m_ID = 1}));
    EXPECT_TRUE(Play([&] { return !InstanceIDMap::Find(hidden.GetInstanceID()); }));
}

TEST_F(Server, AScriptThatIsHiddenForLongMissesNoStateAndTheyDoNotFillTheMemory) {
    Remote& owner = Join();
    Tell(owner, MakeInstantiateCall({1, 2}));
    ASSERT_TRUE(Hears("OnNetworkInstantiate 1"));
    GameObject* boat = manager.FindNetworkView({.m_ID = 1})->GetGameObject();
    for (const auto& [states, bytesEach] : {std::pair(30, 1'000'000), {400, 0}}) {
        boat->SetActive(false);
        cargo = 0;
        for (int i = 1; i <= states; ++i) {
            BitStream load = MakeCargoState(i, i == 1 ? StateInitial : StateUpdate);
            load.WriteBytes(std::vector<uint8_t>(size_t(bytesEach)));
            Tell(owner, load);
            Finish(owner);
        }
        EXPECT_GT(cargo, 0) << "it reads them while it is hidden, too, before there are too many";
        boat->SetActive(true);
        EXPECT_TRUE(Play([&] { return cargo == states; })) << cargo;
    }
}

TEST_F(Server, AFloodCostsOnlyItsSenderTheConnection) {
    Remote &flooder = Join(), &bystander = Join();
    manager.SetMessageQueueRunning(false); // as a game does while a level loads
    BitStream junk = MakeMessage(kKeepAlive);
    junk.WriteBytes(std::vector<uint8_t>(1'000'000));
    Tell(bystander, MakeInstantiateCall({100, 101}));
    ASSERT_TRUE(Play([&] {
        flooder.Send(junk, Reliability::ReliableOrdered, GetEngineAddress());
        std::this_thread::sleep_for(std::chrono::milliseconds(30));
        Tell(bystander, MakeMessage(kKeepAlive));
        return !manager.GetPeer().IsConnected(flooder.GetAddress());
    }));
    Tell(bystander, MakeInstantiateCall({102, 103}));
    manager.SetMessageQueueRunning(true);
    EXPECT_TRUE(Hears("OnPlayerDisconnected 1"));
    EXPECT_TRUE(Play([] { return std::ranges::count(heard, "OnNetworkInstantiate 2") == 2; }));
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("Couldn't send RPC"))) << "the first call, to the flooder";
}

TEST_F(Server, APlayerWhoFallsFarBehindIsDisconnected) {
    Remote& slow = Join();
    BitStream load = MakeMessage(kKeepAlive);
    load.WriteBytes(std::vector<uint8_t>(1'000'000));
    slow.serve = [](const Packet&) {};
    for (int sent = 0; manager.GetPeer().Send(load, Reliability::ReliableOrdered, slow.GetAddress());)
        ASSERT_LT(++sent, 500);
    EXPECT_TRUE(Hears("OnPlayerDisconnected 1"));
}

TEST_F(Server, RejectsMessagesThatTheirSenderMayNotSend) {
    Remote &owner = Join(), &other = Join(), &stranger = Connect();
    Tell(owner, MakeInstantiateCall({1, 2}));
    Tell(owner, MakeTransformState(1, {7, 8, 9}));
    ASSERT_TRUE(Hears("OnNetworkInstantiate 1"));
    ASSERT_TRUE(Play([&] { return GetPosition(1).x == 7; }));

    const BitStream whole = MakeTransformState(1, {});
    BitStream relayed = MakeMessage(ProxyRelayFromClient);
    relayed.WriteAddress(owner.GetAddress());
    relayed.WriteBytes(whole.GetBytes());
    const struct {
        Remote& from;
        BitStream message;
        const char* report;
    } cases[] = {
        {other, whole, "doesn't own it"},
        {owner, BitStream(whole.GetBytes().first(20)), "too short"},
        {owner, MakeTransformState(1, {NAN, 0, 0}), "not finite"},
        {owner, MakeMessage(StateUpdate), "no view ID"},
        {owner, MakeInstantiateCall({5, 6}, INT32_MAX), "cut short"},
        {owner, MakeInstantiateCall({5}), "non-matching number"},
        {owner, MakeInstantiateCall({}, 0, {}), "couldn't be found"},
        {owner, MakeCall("Nonsense"), "not registered"},
        {owner, MakeMessage(ClientInitRequest, 1), "Unhandled message 131"},
        {owner, MakeMessage(ClientInitialization, 1, 0, 9), "Unhandled message 129"},
        {owner, MakeMessage(kTimestamp), "Unhandled message 27"},
        {other, relayed, "Unhandled message 135"},
        {stranger, MakeMessage(NetworkMessageID::RemoveRPCs, -1, 0, -1), "Unhandled message 130"},
        {stranger, MakeCall("__RPCNetworkDestroy", NetworkViewID{.m_ID = 1}), "no player"},
        {stranger, MakeCall("__RPCRequestViewIDBatch"), "not in the player list"},
    };
    for (const auto& [from, message, report] : cases) {
        Tell(from, MakeMessage(kDisconnected)); // dropped: only the kit itself makes notices
        Tell(from, MakeMessage(kTimestamp, uint64_t(0), kPong));
        Tell(from, message);
        EXPECT_THAT(AwaitReports(), ElementsAre(HasSubstr(report)));
    }
    EXPECT_EQ(GetPosition(1), Vector3f(7, 8, 9));
    EXPECT_EQ(manager.GetPlayerCount(), 2);
    manager.Disconnect(0, true);
}

TEST_F(Server, OnePeerCanNotFillTheLog) {
    Remote& noisy = Join();
    for (int i = 0; i < 1100; ++i) Tell(noisy, MakeCall("Nonsense"));
    Finish(noisy);
    const std::vector<std::string> reports = TakeReports();
    EXPECT_EQ(reports.size(), 22u);
    EXPECT_THAT(reports.back(), HasSubstr("Line 1000 about messages from 127.0.0.1"));
}

TEST_F(Client, JoinsMakesObjectsOfItsBatchesAndLosesItsServer) {
    Remote& server = AddRemote();
    manager.Connect("127.1", server.GetAddress().port); // an alias of the loopback that has to be looked up
    const PeerAddress self = Accept(server);
    EXPECT_EQ(manager.GetOwnPlayerID(), 3);

    cargo = 12;
    auto* mine = static_cast<GameObject*>(manager.Instantiate(*boat, {}, {}));
    EXPECT_EQ(mine->FindComponent<NetworkView>()->GetViewID().m_ID, 200u);
    Await(server, StateInitial);
    EXPECT_THAT(server.inbox, Contains(testing::Field(&Packet::data, testing::Contains('B')))) << "it asks for a batch";

    server.Tell(MakeTransformState(200, {}), self);
    EXPECT_THAT(AwaitReports(), ElementsAre(HasSubstr("this players owns")));
    server.Tell(MakeMessage(ClientInitialization, 1, 0, 9), self);
    EXPECT_THAT(AwaitReports(), ElementsAre(HasSubstr("Unhandled message 129")));

    server.Shutdown(0);
    EXPECT_TRUE(Hears("OnDisconnectedFromServer 19"));
    manager.Disconnect(0, true);
    EXPECT_THAT(heard, ElementsAre("OnNetworkInstantiate -1"));
}

TEST_F(Client, GetsBatchesAsItUsesThemUpAndDestroysViewsEverywhere) {
    Remote& server = AddRemote();
    manager.Connect("localhost", server.GetAddress().port);
    const PeerAddress self = Accept(server);
    const auto makeCall = [](const char* name, const BitStream& parameters) {
        BitStream message;
        WriteRPC(message, name, parameters, nullptr);
        return message;
    };
    BitStream batch, id;
    batch.Write(uint32_t(9));
    ASSERT_EQ(manager.AllocateViewID()->m_ID, 200u);
    server.Tell(makeCall("__RPCReceiveViewIDBatch", batch), self);
    server.Tell(makeCall("__RPCReceiveViewIDBatch", batch), self);
    EXPECT_THAT(AwaitReports(), ElementsAre(HasSubstr("batch"))) << "it has asked for one";
    for (uint32_t next = 201; next < 300; ++next) ASSERT_EQ(manager.AllocateViewID()->m_ID, next);

    auto* mine = static_cast<GameObject*>(manager.Instantiate(*boat, {}, {}));
    const PPtr<GameObject> boatThere = mine;
    const NetworkViewID viewID = mine->FindComponent<NetworkView>()->GetViewID();
    EXPECT_EQ(viewID.m_ID, 450u);
    Await(server, StateInitial);
    server.inbox.clear();
    manager.Destroy(viewID);
    ASSERT_TRUE(viewID.Write(id));
    EXPECT_THAT(Await(server, kRPC).data, testing::ElementsAreArray(makeCall("__RPCNetworkDestroy", id).GetBytes()));
    EXPECT_EQ(InstanceIDMap::Find(boatThere.GetInstanceID()), nullptr);
    EXPECT_THAT(TakeReports(), IsEmpty());
}

TEST_F(Client, HearsWhyItCanNotConnect) {
    Remote& server = AddRemote();
    server.SetIncomingPassword("ahoy");
    manager.Connect("localhost", server.GetAddress().port, "hello");
    EXPECT_TRUE(Hears("OnFailedToConnect 23"));
    EXPECT_EQ(manager.Connect("no address", 1), kIncorrectParameters);
    EXPECT_EQ(manager.InitializeServer(1, server.GetAddress().port), kCreateSocketOrThreadFailure);
    EXPECT_EQ(TakeReports().size(), 3u);
}

TEST_F(Client, FindsItsServerByPingsAndIgnoresPongsOfOthers) {
    Remote &server = AddRemote(), &liar = AddRemote();
    manager.ConnectToFirstThatAnswers({"127.0.0.1"}, 1, "ahoy");
    liar.SendDatagram(MakeMessage(kPong, uint64_t(0)), GetEngineAddress());
    machine.time = machine.time + 6;
    EXPECT_TRUE(Hears("OnFailedToConnect -5"));
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("no response")));

    server.SetIncomingPassword("ahoy");
    manager.ConnectToFirstThatAnswers({"127.0.0.1"}, server.GetAddress().port, "ahoy");
    Accept(server);
    EXPECT_THAT(liar.inbox, IsEmpty());
}
