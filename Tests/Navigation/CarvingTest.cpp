// Obstacles that carve the mesh, and agents whose ways they close and open.
#include "Runtime/Navigation/NavMeshAgent.h"
#include "Runtime/Navigation/OffMeshLink.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Tests/Navigation/NavigationTest.h"

TEST_F(Navigation, OnlyTouchedTilesAreCarvedAndHolesFollowTheirObstacles) {
    LoadMap({"............", "............"});
    const Nav::PolyHandle farAway = GroundAt({23, 0, 1});
    auto& obstacle = AddCarver({3, 0, 2}, 0.5f);
    Run(1);
    const Nav::PolyHandle beside = GroundAt({0.5f, 0, 0.5f});
    TransformOf(obstacle).SetPosition({3.4f, 0, 2});
    Run(1);
    EXPECT_EQ(GroundAt({0.5f, 0, 0.5f}), beside);
    EXPECT_FALSE(GroundAt({2.1f, 0, 2}));

    TransformOf(obstacle).SetPosition({11, 0, 2});
    Run(1);
    EXPECT_TRUE(GroundAt({3, 0, 2}));
    EXPECT_FALSE(GroundAt({11, 0, 2}));
    DestroyObjectChecked(obstacle.GetGameObject());
    Run(1);
    EXPECT_TRUE(GroundAt({11, 0, 2}));
    EXPECT_EQ(GroundAt({23, 0, 1}), farAway);
}

TEST_F(Navigation, AnObstacleThatBecomesAnAgentSetsOutFromItsPlace) {
    LoadMap({"........", "........"});
    auto& sentry = AddCarver({5, 0, 2});
    Run(1);
    sentry.SetEnabled(false);
    auto& agent = PhysicsWorld::Add<NavMeshAgent>(*sentry.GetGameObject());
    agent.SetDestination({15, 0, 2});
    Run(1);
    EXPECT_TRUE(IsAt(agent, {5, 0, 2}));
    Run(250);
    EXPECT_TRUE(IsAt(agent, {15, 0, 2}));
}

TEST_F(Navigation, AnAgentThatIsMovedOffTheMeshReturnsAlsoIfTheMeshChanges) {
    LoadMap({"........"});
    auto& agent = Add<NavMeshAgent>({5, 0, 1});
    AddCarver({2, 0, 1});
    TransformOf(agent).SetPosition({5, 50, 1});
    Run(1);
    EXPECT_TRUE(IsAt(agent, {5, 0, 1}));
}

TEST_F(Navigation, AnAgentWaitsAtAClosedWayAndGoesOnWhenItOpens) {
    LoadMap({"........"});
    auto& agent = Add<NavMeshAgent>({1, 0, 1});
    agent.SetDestination({15, 0, 1});
    Run(20);
    auto& gate = AddCarver({10, 0, 1});
    Run(300);
    EXPECT_NEAR(TransformOf(agent).GetPosition().x, 9, 0.01f);
    gate.SetEnabled(false);
    Run(300);
    EXPECT_TRUE(IsAt(agent, {15, 0, 1}));
}

TEST_F(Navigation, AnAgentThatWalksOnOverFinelyCutGroundDoesNotJumpBack) {
    Load(WriteTileSet(PlanFromMap(std::vector(4, std::string(48, '.')), 0.25f)).bytes);
    auto& agent = Add<NavMeshAgent>({0, 0, 0.1f}, {{"m_AutoRepath", false}});
    agent.SetDestination({11, 0, 0.1f});
    Run(20);
    Add<NavMeshObstacle>({1.5f, 0, 0.95f}, {{"m_Carve", true}, {"m_Radius", 0.1}}); // beside its way
    Run(300);
    agent.SetDestination({0, 0, 0.1f});
    Run(2);
    EXPECT_TRUE(IsAt(agent, {11, 0, 0.1f}));
}

TEST_F(Navigation, AnAgentGetsToThePlaceOfACrateThatIsLiftedAsItIsSent) {
    LoadMap({"....", "...."});
    const Vector3f place{3, 0, 2};
    auto& agent = Add<NavMeshAgent>({7, 0, 1});
    auto& crate = AddCarver(place);
    Run(150);
    crate.SetEnabled(false);
    agent.SetDestination(place);
    Run(150);
    EXPECT_TRUE(IsAt(agent, place));
}

TEST_F(Navigation, AnAgentWhoseGroundIsCarvedAwayStandsStillUntilItIsBack) {
    LoadMap({"....####", "........"});
    auto& agent = Add<NavMeshAgent>({1, 0, 1});
    agent.SetDestination({15, 0, 3});
    Run(20);
    const Vector3f place = TransformOf(agent).GetPosition();
    auto& flood = Add<NavMeshObstacle>({4, 0, 2}, {{"m_Carve", true}, {"m_Radius", 30}});
    Run(20);
    EXPECT_FALSE(agent.IsPlaced());
    EXPECT_TRUE(IsAt(agent, place));
    flood.SetEnabled(false);
    Run(20);
    EXPECT_TRUE(agent.IsPlaced() && IsAt(agent, place));
    agent.SetDestination({15, 0, 3});
    Run(300);
    EXPECT_TRUE(IsAt(agent, {15, 0, 3}));
}

TEST_F(Navigation, AFlockGetsThroughWhileAnObstacleKeepsCarving) {
    for (const int size : {10, 30}) {
        LoadMap(std::vector<std::string>(24, std::string(24, '.')));
        std::vector<std::pair<NavMeshAgent*, Vector3f>> flock;
        for (int i = 0; i < size; ++i) {
            const float x = 3 + 1.4f * float(i);
            flock.emplace_back(&Add<NavMeshAgent>({x, 0, 2}), Vector3f{x, 0, 45});
            flock.back().first->SetDestination(flock.back().second);
        }
        Transform& roller = TransformOf(AddCarver({4, 0, 24}));
        for (int frame = 0; frame < 2000; ++frame) {
            roller.SetPosition({24 + 20 * std::sin(float(frame) * 0.01f), 0, 24});
            Run(1);
        }
        for (const auto& [agent, goal] : flock) EXPECT_TRUE(IsAt(*agent, goal));
        DestroySceneObjects();
    }
}

TEST_F(Navigation, AgentsWalkOnWhileTheyLookForShorterWays) {
    std::vector<std::string> map(40, std::string(40, '.'));
    for (const bool hasLinks : {false, true}) {
        if (hasLinks) map[30] = std::string(40, '#');
        LoadMap(map);
        std::vector<NavMeshAgent*> agents;
        for (int i = 0; i < 30; ++i) {
            const float x = 2 + 2 * float(i);
            agents.push_back(&Add<NavMeshAgent>({x, 0, 2}));
            agents.back()->SetDestination({x, 0, 78});
            if (hasLinks)
                Add<OffMeshLink>({}, {{"m_Start", PhysicsWorld::Place({x, 0, 59.5f}).GetTransform()},
                                      {"m_End", PhysicsWorld::Place({x, 0, 62.5f}).GetTransform()}});
        }
        Transform& roller = TransformOf(AddCarver({76, 0, 4}));
        for (int frame = 0; frame < 600; ++frame) {
            roller.SetPosition({76, 0, 10 + 5 * std::sin(float(frame) * 0.1f)});
            std::vector<Vector3f> before;
            for (NavMeshAgent* agent : agents) before.push_back(TransformOf(*agent).GetPosition());
            Run(1);
            for (size_t i = 0; i < agents.size() && frame > 100; ++i)
                ASSERT_GT(Magnitude(TransformOf(*agents[i]).GetPosition() - before[i]), 0.05f)
                    << i << " in frame " << frame << hasLinks;
        }
        DestroySceneObjects();
    }
}

TEST_F(Navigation, AgentsGetAcrossWhileTheirWayIsCarvedInEveryFrame) {
    std::vector<std::string> map(16, std::string(16, '.'));
    map[7] = map[8] = std::string(16, '#');
    LoadMap(map);
    Add<OffMeshLink>({}, {{"m_Start", PhysicsWorld::Place({15, 0, 13.5f}).GetTransform()},
                          {"m_End", PhysicsWorld::Place({15, 0, 18.5f}).GetTransform()}});
    std::vector<std::pair<NavMeshAgent*, Vector3f>> agents;
    for (int i = 0; i < 6; ++i) {
        const float x = 2 + 2 * float(i);
        agents.emplace_back(&Add<NavMeshAgent>({x, 0, 4}), Vector3f{x, 0, 28});
        agents.back().first->SetDestination(agents.back().second);
    }
    Transform& atLink = TransformOf(AddCarver({12, 0, 11}));
    Transform& atGoals = TransformOf(AddCarver({16, 0, 28}));
    for (int frame = 0; frame < 900; ++frame) {
        const float swing = std::sin(float(frame) * 0.05f);
        atLink.SetPosition({12 + 2 * swing, 0, 11});
        atGoals.SetPosition({16, 0, 28 + 2 * swing});
        Run(1);
    }
    for (const auto& [agent, goal] : agents) EXPECT_TRUE(IsAt(*agent, goal));
}

TEST_F(Navigation, AgentsTurnRoundWhenAShorterWayOpens) {
    LoadMap({"....................", ".##################.", "...................."});
    auto& gate = AddCarver({1, 0, 3});
    auto& agent = Add<NavMeshAgent>({1, 0, 1});
    agent.SetDestination({1, 0, 5});
    Run(200);
    ASSERT_GT(TransformOf(agent).GetPosition().x, 8);
    gate.SetEnabled(false);
    Run(300);
    EXPECT_TRUE(IsAt(agent, {1, 0, 5}));
}

TEST_F(Navigation, AnAgentThatIsSentOffWhileThePausedGameCarvesIsNotThereYet) {
    LoadMap({"........"});
    auto& agent = Add<NavMeshAgent>({0.2f, 0, 1});
    Run(1);
    AddCarver({7.5f, 0, 1});
    LookupNavMeshManager()->Update(0);
    agent.SetDestination({1.4f, 0, 1});
    EXPECT_GT(agent.GetRemainingDistance(), 1);
}
