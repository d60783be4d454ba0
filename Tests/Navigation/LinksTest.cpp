#include "Runtime/Navigation/NavMeshAgent.h"
#include "Runtime/Navigation/OffMeshLink.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Tests/Navigation/NavigationTest.h"

TEST_F(Navigation, ACrossingAndALinksSettingsSurviveCarving) {
    const Vector3f start{3.5f, 0, 1}, end{12.5f, 0, 1};
    for (bool isBaked : {true, false}) {
        NavMeshPlan plan = PlanFromMap({"..####..", "..####..", "..####.."});
        if (isBaked) plan.connectors = {{start, end}};
        const WrittenTileSet set = WriteTileSet(plan);
        Nav::NavMesh& mesh = *Load(set.bytes).GetRuntimeMesh();
        auto& link = Add<OffMeshLink>({}, {{"m_Start", PhysicsWorld::Place(start).GetTransform()},
                                           {"m_End", PhysicsWorld::Place(end).GetTransform()},
                                           {"m_DtPolyRef", isBaked ? set.connectorHandles[0] : 0},
                                           {"m_CostOverride", 3}});
        const auto connector = [&] { return isBaked ? link.GetBakedConnector() : link.GetRunTimeConnector(); };
        auto& agent = Add<NavMeshAgent>({1, 0, 1});
        agent.SetDestination({15, 0, 3});
        Run(60);
        ASSERT_TRUE(agent.IsCrossingConnector());

        const uint32_t before = connector();
        auto& obstacle = AddCarver({1, 0, 5});
        AddCarver({15, 0, 6});
        Run(1);
        EXPECT_NE(connector(), before);
        EXPECT_EQ(agent.CurrentConnectorOf(), connector());
        EXPECT_EQ(mesh.connectorRecord(connector())->cost, 3);
        EXPECT_EQ(mesh.connectorUserId(connector()), uint32_t(link.GetInstanceID()));
        Run(250);
        EXPECT_TRUE(IsAt(agent, {15, 0, 3}));

        PhysicsWorld::Set(link, {{"m_Activated", false}});
        obstacle.SetEnabled(false);
        agent.SetDestination({1, 0, 1});
        Run(250);
        EXPECT_GE(TransformOf(agent).GetPosition().x, 12);
        PhysicsWorld::Set(link, {{"m_Activated", true}});
        Run(350);
        EXPECT_TRUE(IsAt(agent, {1, 0, 1}));
        DestroySceneObjects();
    }
}

TEST_F(Navigation, ALinkFollowsItsTransformsAndTakesItsConnectorAlong) {
    Nav::NavMesh& mesh = *LoadMap({".#.."}).GetRuntimeMesh();
    Transform& end = *PhysicsWorld::Place({5, 0, 1}).GetTransform();
    auto& link = Add<OffMeshLink>(
        {},
        {{"m_Start", PhysicsWorld::Place({1, 0, 1}).GetTransform()}, {"m_End", &end}, {"m_AutoUpdatePositions", true}});
    const auto endAfterMoveTo = [&](float x) {
        end.SetPosition({x, 0, 1});
        Run(1);
        return mesh.runTimeConnectorOf(link.GetRunTimeConnector())->end.x;
    };
    EXPECT_EQ(endAfterMoveTo(5), 5);
    EXPECT_EQ(endAfterMoveTo(5.4f), 5);
    EXPECT_EQ(endAfterMoveTo(5.5f), 5.5f);

    const uint32_t connector = link.GetRunTimeConnector();
    DestroyObjectChecked(&link);
    Run(1);
    EXPECT_EQ(mesh.runTimeConnectorOf(connector), nullptr);
}

TEST_F(Navigation, ALinkThatFindsNoGroundLeavesPathsFresh) {
    NavMeshPlan plan = PlanFromMap({"....#..."});
    plan.connectors = {{{7.5f, 0, 1}, {10.5f, 0, 1}}};
    const WrittenTileSet set = WriteTileSet(plan);
    const Nav::NavMesh& mesh = *Load(set.bytes).GetRuntimeMesh();
    Add<OffMeshLink>({}, {{"m_Start", PhysicsWorld::Place({7.5f, 0, 1}).GetTransform()},
                          {"m_End", PhysicsWorld::Place({10.5f, 9, 1}).GetTransform()},
                          {"m_DtPolyRef", set.connectorHandles[0]},
                          {"m_AutoUpdatePositions", true}});
    Run(1);
    const uint32_t changes = mesh.changeCount();
    Run(2);
    EXPECT_EQ(mesh.changeCount(), changes);
}

TEST_F(Navigation, AnAgentThatStandsOnAConnectorsStartCrossesIt) {
    NavMeshPlan plan = PlanFromMap({".#.#."});
    plan.connectors = {{{2, 0, 1}, {4, 0, 1}}, {{4, 0, 1}, {8, 0, 1}}}; // the second starts where the first ends
    Load(WriteTileSet(plan).bytes);
    auto& agent = Add<NavMeshAgent>({2, 0, 1});
    for (const Vector3f goal : {Vector3f{8, 0, 1}, Vector3f{1, 0, 1}}) {
        agent.SetDestination(goal);
        Run(200);
        EXPECT_TRUE(IsAt(agent, goal));
    }
}

TEST_F(Navigation, AnAgentDoesNotJumpWhereItCannotLand) {
    NavMeshPlan plan = PlanFromMap({"..##...."});
    plan.connectors = {{{3.5f, 0, 1}, {8.5f, 0, 1}}};
    Load(WriteTileSet(plan).bytes);
    auto& crate = AddCarver({8.5f, 0, 1});
    auto& agent = Add<NavMeshAgent>({1, 0, 1});
    agent.SetDestination({15, 0, 1});
    Run(200);
    EXPECT_TRUE(IsAt(agent, {4, 0, 1}));
    crate.SetEnabled(false);
    Run(250);
    EXPECT_TRUE(IsAt(agent, {15, 0, 1}));
}

TEST_F(Navigation, AnAgentThatIsSentOnAfterALinkHasChangedIsNotThereYet) {
    LoadMap({"...."});
    auto& agent = Add<NavMeshAgent>({0.2f, 0, 1});
    agent.SetDestination({0.4f, 0, 1});
    Run(50);
    Add<OffMeshLink>({}, {{"m_Start", PhysicsWorld::Place({5, 0, 1}).GetTransform()},
                          {"m_End", PhysicsWorld::Place({7, 0, 1}).GetTransform()}});
    LookupNavMeshManager()->Update(0);
    for (const float distance : {1.f, 1.4f}) { // the second time, it is looking for a path
        agent.SetDestination({0.4f + distance, 0, 1});
        EXPECT_NEAR(agent.GetRemainingDistance(), distance, 0.001f);
    }
}

TEST_F(Navigation, AnAgentThatIsSentAgainInEveryFrameSetsOutAfterALinkHasChanged) {
    LoadMap({std::string(200, '.')});
    auto& agent = Add<NavMeshAgent>({1, 0, 1});
    auto& link = Add<OffMeshLink>({}, {{"m_Start", PhysicsWorld::Place({3, 0, 1}).GetTransform()},
                                       {"m_End", PhysicsWorld::Place({9, 0, 1}).GetTransform()}});
    Run(1);
    for (bool isOpen : {false, true}) {
        PhysicsWorld::Set(link, {{"m_Activated", isOpen}});
        const float start = TransformOf(agent).GetPosition().x;
        for (int frame = 0; frame < 100; ++frame) {
            agent.SetDestination({399, 0, 1});
            Run(1);
        }
        EXPECT_GT(TransformOf(agent).GetPosition().x, start + 4);
        EXPECT_FALSE(agent.IsPathOutdated());
    }
}
