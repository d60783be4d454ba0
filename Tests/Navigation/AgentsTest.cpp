#include "Runtime/Nav/Crowd/AgentCrowd.h"
#include "Runtime/Navigation/NavMeshAgent.h"
#include "Runtime/Navigation/NavMeshLayers.h"
#include "Runtime/Navigation/OffMeshLink.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Tests/Navigation/NavigationTest.h"
#include "Tests/Support/CountAllocations.h"
#include "Tests/Support/Reports.h"

using testing::ElementsAre;
using testing::HasSubstr;

TEST_F(Navigation, AnAgentMovesAndTurnsItsTransformAndFollowsATeleport) {
    LoadMap({"........"});
    auto& agent = Add<NavMeshAgent>({1, 1.3f, 1}, {{"m_BaseOffset", 1}});
    Run(1);
    EXPECT_TRUE(IsAt(agent, {1, 1, 1}));
    TransformOf(agent).SetPosition({5, 1, 1});
    Run(1);
    EXPECT_TRUE(IsAt(agent, {5, 1, 1}));

    EXPECT_FALSE(agent.SetDestination({500, 0, 0}));
    ASSERT_TRUE(agent.SetDestination({15, 0, 1}));
    LookupNavMeshManager()->Update(0);
    EXPECT_TRUE(IsAt(agent, {5, 1, 1}));
    const long allocations = CountAllocations();
    Run(250);
    EXPECT_EQ(CountAllocations(), allocations);
    EXPECT_TRUE(IsAt(agent, {15, 1, 1}));
    EXPECT_NEAR(TransformOf(agent).TransformDirection({0, 0, 1}).x, 1, 0.001f);
    EXPECT_FALSE(agent.HasArrived());
    PhysicsWorld::Set(agent, {{"m_StoppingDistance", 0.5f}});
    Run(1);
    EXPECT_TRUE(agent.HasArrived());

    agent.SetDestination({14.5f, 0, 1});
    EXPECT_NEAR(agent.GetRemainingDistance(), 0.5f, 0.001f) << "at once, though no search is needed";

    PhysicsWorld::Set(agent, {{"m_StoppingDistance", 4}});
    agent.SetDestination({1, 0, 1});
    Run(250);
    EXPECT_TRUE(agent.HasArrived());
    EXPECT_NEAR(agent.GetRemainingDistance(), 3.3f, 0.5f);
    agent.SetDestination({15, 0, 1});
    EXPECT_FALSE(agent.HasArrived()) << "at once, or a patrol would skip this stop";
}

TEST_F(Navigation, AnAgentBeforeAWallHasNotArrivedBehindIt) {
    LoadMap({"....#..."});
    auto& agent = Add<NavMeshAgent>({1, 0, 1}, {{"m_StoppingDistance", 1}});
    Run(1);
    ASSERT_TRUE(agent.SetDestination({15, 0, 1}));
    Run(250);
    EXPECT_NEAR(TransformOf(agent).GetPosition().x, 7, 1.5f);
    EXPECT_FALSE(agent.HasArrived());
}

TEST_F(Navigation, AnAgentInAMirroredHalfOfTheLevelLooksWhereItWalksAndKeepsItsSize) {
    LoadMap({"........"});
    for (const Vector3f& scale : {Vector3f{-1, 1, 1}, {1, 1, -1}, {-1, -1, 1}}) {
        GameObject& half = PhysicsWorld::Place();
        half.GetTransform()->SetLocalScale(scale);
        GameObject& walker = PhysicsWorld::Place({1, 0, 1}, &half);
        walker.GetTransform()->SetLocalRotation(TurnAbout({0, 1, 0}, 45));
        auto& agent = PhysicsWorld::Add<NavMeshAgent>(walker, {{"m_Radius", 0.5f}});
        Run(1);
        EXPECT_NEAR(LookupNavMeshManager()->GetCrowd()->agent(0).radius, 0.5f, 1e-5f);
        ASSERT_TRUE(agent.SetDestination({15, 0, 1}));
        Run(100);
        EXPECT_NEAR(TransformOf(agent).GetLocalToWorldMatrix().GetAxis(2).x, 1, 0.001f);
        EXPECT_NEAR(TransformOf(agent).GetLocalToWorldMatrix().GetAxis(1).y, 1, 0.001f);
        DestroyObjectChecked(&half);
    }
}

TEST_F(Navigation, AnAgentGoesWhereItIsTeleportedWhateverItIsDoing) {
    NavMeshPlan plan = PlanFromMap(std::vector<std::string>(4, std::string(40, '.')));
    plan.AddRectangle({2, 4, 2}, 4, 4); // an upper floor
    Load(WriteTileSet(plan).bytes);
    Add<OffMeshLink>({}, {{"m_Start", PhysicsWorld::Place({7, 0, 3}).GetTransform()},
                          {"m_End", PhysicsWorld::Place({5, 4, 3}).GetTransform()}});
    auto& agent = Add<NavMeshAgent>({75, 0, 5});
    const Vector3f upstairs{4, 4, 4}, farAway{75, 0, 5};
    for (const Vector3f& place : {upstairs, farAway}) {
        TransformOf(agent).SetPosition(place);
        Run(1);
        EXPECT_TRUE(IsAt(agent, place));
    }
    agent.SetDestination(upstairs);
    Run(50);
    TransformOf(agent).SetPosition({9, 0, 3}); // on its way
    for (int frame = 0; frame < 200 && !agent.IsCrossingConnector(); ++frame) Run(1);
    Run(3);
    EXPECT_TRUE(agent.IsCrossingConnector());
    TransformOf(agent).SetPosition(farAway);
    Run(1);
    EXPECT_TRUE(IsAt(agent, farAway));
    Run(1200);
    EXPECT_TRUE(IsAt(agent, upstairs));

    PhysicsWorld::Set(agent, {{"m_AutoRepath", false}});
    TransformOf(agent).SetPosition(farAway);
    agent.SetDestination(upstairs);
    Run(1200);
    EXPECT_TRUE(IsAt(agent, upstairs));
}

TEST_F(Navigation, AnAgentFindsTheWayBackToWhereItStoodBeforeATeleport) {
    LoadMap({"...", ".##", "..."});
    const Vector3f home{5, 0, 1}, away{5, 0, 5};
    for (const int framesBetween : {0, 1}) {
        auto& agent = Add<NavMeshAgent>(home);
        TransformOf(agent).SetPosition(away);
        Run(framesBetween);
        agent.SetDestination(home);
        Run(300);
        EXPECT_TRUE(IsAt(agent, home)) << framesBetween;
        agent.SetEnabled(false);
    }
}

TEST_F(Navigation, AnAgentThatIsEnabledAgainStaysWhereItIsPutUntilItIsSent) {
    LoadMap({"........"});
    auto& agent = Add<NavMeshAgent>({1, 0, 1});
    agent.SetDestination({3, 0, 1});
    Run(100);
    agent.SetEnabled(false);
    agent.SetEnabled(true);
    TransformOf(agent).SetPosition({7, 0, 1});
    Run(1);
    AddCarver({14, 0, 1});
    Run(200);
    EXPECT_TRUE(IsAt(agent, {7, 0, 1}));
}

TEST_F(Navigation, AnAgentWalksOnWhereASearchHadToStop) {
    LoadMap({std::string(300, '.')}); // more polygons than a path holds
    auto& agent = Add<NavMeshAgent>({1, 0, 1}, {{"m_Speed", 50}, {"m_Acceleration", 100}});
    agent.SetDestination({599, 0, 1});
    Run(900);
    EXPECT_TRUE(IsAt(agent, {599, 0, 1}));
}

TEST_F(Navigation, SettingsAreClampedAndScaled) {
    LoadMap({"."});
    auto& agent = Add<NavMeshAgent>({1, 0, 1}, {{"avoidancePriority", 150}, {"m_ObstacleAvoidanceType", 9}});
    PhysicsWorld::Set(agent, {{"m_BaseOffset", NAN}});
    Run(1);
    EXPECT_TRUE(IsAt(agent, {1, 0, 1}));
    TransformOf(agent).SetLocalScale({2, 3, -4});
    const Nav::CrowdMember& member = LookupNavMeshManager()->GetCrowd()->agent(0);
    EXPECT_EQ(member.radius, 2);
    EXPECT_EQ(member.height, 6);
    EXPECT_EQ(member.importance, 0);
    EXPECT_EQ(member.avoidanceType, 4);
    EXPECT_EQ(LookupNavMeshManager()->GetCrowd()->filter(0).costPerArea[NavMeshLayers::kJumpLayer], 2);

    SetFields(LookupNavMeshLayers(), {{"User Layer 0.cost", 7}});
    EXPECT_EQ(LookupNavMeshLayers()->CostOfLayer(3), 7);
    EXPECT_EQ(LookupNavMeshLayers()->CostOfLayer(32), 0);
    EXPECT_THAT(TakeReports(), ElementsAre("Index out of bounds"));
}

TEST_F(Navigation, ComponentsWaitForAMeshAndOutliveIt) {
    auto& agent = Add<NavMeshAgent>({1, 0, 1});
    auto &carver = AddCarver({5, 0, 1}), &cylinder = Add<NavMeshObstacle>({7, 0, 1});
    EXPECT_THAT(TakeReports(), testing::Contains("Failed to create agent because there is no valid NavMesh"));
    EXPECT_FALSE(agent.SetDestination({}));
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("\"SetDestination\" can only be called on an active agent")));
    Load({});
    Load({1, 2, 3});
    EXPECT_THAT(TakeReports(), ElementsAre("Creating NavMesh failed"));

    NavMesh* asset = nullptr;
    for (int level = 0; level < 2; ++level) {
        asset = &LoadMap({"...."});
        Run(1);
        EXPECT_TRUE(agent.IsPlaced());
        EXPECT_EQ(carver.GetCrowdHandle(), -1);
        EXPECT_EQ(cylinder.GetCrowdHandle(), 0);
        EXPECT_FALSE(GroundAt({5, 0, 1}));
    }
    auto& stray = Add<NavMeshAgent>({100, 0, 0});
    EXPECT_THAT(TakeReports(), testing::Contains(HasSubstr("not close enough to the NavMesh")));
    TransformOf(stray).SetPosition({1, 0, 1});
    EXPECT_TRUE(stray.SetDestination({3, 0, 1}));

    DestroyObjectChecked(asset);
    Run(1);
    EXPECT_FALSE(agent.IsPlaced());
    EXPECT_EQ(cylinder.GetCrowdHandle(), -1);
}

TEST_F(Navigation, AnAgentThatMayNoLongerWalkALayerTakesTheLongWayWhenItIsSentAgain) {
    LoadMap({"..33..", ".####.", "......"});
    auto& agent = Add<NavMeshAgent>({1, 0, 1});
    const Vector3f goal = {11, 0, 1};
    for (int frames : {0, 10}) { // before its path is found, and on the way
        TransformOf(agent).SetPosition({1, 0, 1});
        PhysicsWorld::Set(agent, {{"m_WalkableMask", ~0u}});
        agent.SetDestination(goal);
        Run(frames);
        PhysicsWorld::Set(agent, {{"m_WalkableMask", ~8u}});
        Run(1);
        agent.SetDestination(goal);
        float southmost = 0;
        for (int frame = 0; frame < 600; ++frame) {
            Run(1);
            southmost = std::max(southmost, TransformOf(agent).GetPosition().z);
        }
        EXPECT_TRUE(IsAt(agent, goal)) << frames;
        EXPECT_GT(southmost, 3.9f) << frames;
    }
}

TEST_F(Navigation, AnAgentWithoutAPathSearchesBeforeThoseThatLookForAShorterOne) {
    LoadMap(std::vector<std::string>(20, std::string(20, '.')));
    std::vector<NavMeshAgent*> agents;
    for (int i = 0; i < 20; ++i) {
        const float x = 1 + 2 * float(i);
        agents.push_back(&Add<NavMeshAgent>({x, 0, 1}));
        agents.back()->SetDestination({40 - x, 0, 39});
        Run(5);
    }
    AddCarver(TransformOf(*agents.back()).GetPosition() + Vector3f{0, 0, 3});
    Run(1);
    EXPECT_EQ(agents.back()->GetRemainingDistance(), Nav::kUnknownDistance);
    Run(15); // the searches of the others take some 80 frames
    EXPECT_LT(agents.back()->GetRemainingDistance(), 100);
}
