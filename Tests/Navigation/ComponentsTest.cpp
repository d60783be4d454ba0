// Agents, obstacles and links on game objects.
#include "Runtime/Nav/Crowd/AgentCrowd.h"
#include "Runtime/Navigation/NavMesh.h"
#include "Runtime/Navigation/NavMeshAgent.h"
#include "Runtime/Navigation/NavMeshLayers.h"
#include "Runtime/Navigation/NavMeshManager.h"
#include "Runtime/Navigation/NavMeshObstacle.h"
#include "Runtime/Navigation/NavMeshSettings.h"
#include "Runtime/Navigation/OffMeshLink.h"
#include "Runtime/Navigation/RegisterNavigation.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Tests/Support/CountAllocations.h"
#include "Tests/Support/PhysicsWorld.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/TestNavMeshes.h"
#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;

namespace {
struct Navigation : testing::Test {
    /// Loads a mesh as a level does: the new settings wake before the old ones are released.
    static NavMesh& Load(const std::vector<uint8_t>& bytes) {
        auto* asset = CreateObjectAsleep<NavMesh>();
        SetFields(asset, {{"m_MeshData", std::string(bytes.begin(), bytes.end())}});
        auto* settings = CreateObjectAsleep<NavMeshSettings>();
        PhysicsWorld::Set(*settings, {{"m_NavMesh", asset}});
        SetManagerInSlot(ManagerSlot::NavMeshSettings, settings);
        return *asset;
    }
    static NavMesh& LoadMap(const std::vector<std::string>& map) { return Load(WriteTileSet(PlanFromMap(map)).bytes); }
    template <class T> static T& Add(const Vector3f& position, const StoredFields& fields = {}) {
        return PhysicsWorld::Add<T>(PhysicsWorld::Place(position), fields);
    }
    static NavMeshObstacle& AddCarver(const Vector3f& position, float threshold = 0) {
        return Add<NavMeshObstacle>(position, {{"m_Carve", true}, {"m_MoveThreshold", threshold}});
    }
    static void Run(int frames) {
        for (int i = 0; i < frames; ++i) LookupNavMeshManager()->Update(0.02f);
    }
    static Nav::PolyHandle GroundAt(const Vector3f& point) {
        const auto ground =
            LookupNavMeshManager()->CrowdQuery()->findNearestPoly(point, {0.1f, 1, 0.1f}, Nav::QueryFilter());
        return Magnitude(ground.point - point) < 0.01f ? ground.handle : 0;
    }
    static bool IsAt(const Component& component, const Vector3f& point) {
        return Magnitude(TransformOf(component).GetPosition() - point) < 0.01f;
    }

    PhysicsWorld world{{RegisterNavigation}};
};
} // namespace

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

TEST_F(Navigation, AnAgentThatIsSentOffWhileThePausedGameCarvesIsNotThereYet) {
    LoadMap({"........"});
    auto& agent = Add<NavMeshAgent>({0.2f, 0, 1});
    Run(1);
    AddCarver({7.5f, 0, 1});
    LookupNavMeshManager()->Update(0);
    agent.SetDestination({1.4f, 0, 1});
    EXPECT_GT(agent.GetRemainingDistance(), 1);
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
    Run(1); // the searches of the others take three more
    EXPECT_LT(agents.back()->GetRemainingDistance(), 100);
}

TEST_F(Navigation, ATroopSetsOffTogether) {
    LoadMap(std::vector<std::string>(40, std::string(40, '.')));
    std::vector<NavMeshAgent*> troop;
    for (int i = 0; i < 12; ++i) troop.push_back(&Add<NavMeshAgent>({1 + 2 * float(i), 0, 1}));
    for (NavMeshAgent* soldier : troop) soldier->SetDestination({79 - TransformOf(*soldier).GetPosition().x, 0, 79});
    Run(25);
    for (const NavMeshAgent* soldier : troop) EXPECT_TRUE(soldier->IsFollowingPath());
}

TEST_F(Navigation, AgentsStandApartInACornerWhenTheGameRunsThreeTimesAsFast) {
    LoadMap({"....", "....", "....", "...."});
    std::vector<NavMeshAgent*> agents;
    for (int i = 0; i < 4; ++i) agents.push_back(&Add<NavMeshAgent>({0.5f + float(i), 0, 0.5f}));
    for (NavMeshAgent* agent : agents) agent->SetDestination({8, 0, 8});
    for (int frame = 0; frame < 120; ++frame) {
        LookupNavMeshManager()->Update(0.1f);
        for (size_t i = 1; i < agents.size(); ++i)
            for (size_t k = 0; k < i; ++k)
                EXPECT_GT(Magnitude(TransformOf(*agents[i]).GetPosition() - TransformOf(*agents[k]).GetPosition()),
                          0.7f);
    }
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
