#include "Runtime/Modules/RootMotionData.h"
#include "Runtime/Objects/Messages/BuiltinMessages.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Physics/Colliders/CapsuleCollider.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "ScriptApi/Physics/ControllerColliderHit.h"
#include "Tests/Physics/WalkingTest.h"

namespace {
struct Feeler : UlmarEngine::ScriptBehaviour {
    using Hit = Script::Ref<UlmarEngine::ControllerColliderHit>;
    static void Describe(Script::Description<Feeler>& type) {
        type.Class<ScriptBehaviour>("Feeler");
        type.Method("OnControllerColliderHit", &Feeler::OnControllerColliderHit);
        type.Method("OnTriggerEnter", &Feeler::OnTriggerEnter);
    }
    void OnControllerColliderHit(Hit hit) {
        hits.push_back(hit);
        if (react) react();
    }
    void OnTriggerEnter() { ++triggers; }
    std::vector<Hit> HitsOn(const Collider& collider) const {
        std::vector<Hit> found;
        for (const Hit& hit : hits)
            if (hit->collider()->GetInstanceID() == collider.GetInstanceID()) found.push_back(hit);
        return found;
    }
    std::vector<Hit> hits;
    std::function<void()> react;
    int triggers = 0;
};

struct Walking : WalkingTest {
    Script::Ref<Feeler> AddFeeler() {
        return Wrap<UlmarEngine::GameObject>(walker.GetGameObject())->AddComponent<Feeler>();
    }
    /// Moves by a frame's root motion.
    void Animate(const Vector3f& way, float gravityWeight, const Quaternionf& rotation = {}) {
        RootMotionData motion{way, rotation, gravityWeight};
        walker.GetGameObject()->SendMessage(kOnAnimatorMoveBuiltin(&motion));
        EXPECT_TRUE(motion.didApply);
    }
};
} // namespace

TEST_F(Walking, StopsASkinAwayFromFloorsAndCeilingsHoweverFastItGoes) {
    AddBlock({0, 5, 0}, {4, 0, 4});
    EXPECT_EQ(walker.Move({0, 1, 0}), 0u);
    EXPECT_EQ(walker.Move({0, 500, 0}), kCollidedAbove);
    EXPECT_NEAR(Position().y, 5 - kStanding, 2e-3f);
    EXPECT_EQ(walker.Move({0, -500, 0}), kCollidedBelow);
    EXPECT_EQ(Walk({30, 0, 40}), kCollidedBelow);
    EXPECT_THAT(Position(), IsNear({30, kStanding, 40}, 5e-3f));
    EXPECT_EQ(Cast({30, 1, 0}, {0, 0, 1}).collider, &walker);
}

TEST_F(Walking, SlidesAlongAWallAndRestsInACorner) {
    AddBlock({2.5f, 2, 0}, {1, 4, 40});
    AddBlock({0, 2, 10.5f}, {40, 4, 1});
    EXPECT_EQ(Walk({5, 0, 5}), kCollidedSides | kCollidedBelow);
    EXPECT_THAT(Position(), IsNear({1.42f, kStanding, 5}, 0.01f));
    Walk({10, 0, 10});
    EXPECT_THAT(Position(), IsNear({1.42f, kStanding, 9.42f}, 0.01f));
    Walk({-3, 0, 0});
    EXPECT_THAT(Position(), IsNear({-1.58f, kStanding, 9.42f}, 0.01f));
}

TEST_F(Walking, RidesALiftAndIsPushedByADoorButNotThroughAWall) {
    BoxCollider& lift = AddBlock({0, 0, 0}, {4, 0, 4});
    for (int i = 1; i <= 100; ++i) {
        TransformOf(lift).SetPosition({0, 0.05f * float(i), 0});
        walker.Move({0, -0.02f, 0});
    }
    EXPECT_THAT(Position(), IsNear({0, 5 + kStanding, 0}, 2e-3f));

    AddBlock({0, 6, 1.5f}, {4, 4, 0.2f}); // leaves it room for 0.82 m
    BoxCollider& door = AddBlock({0, 6, -1}, {4, 2, 0});
    for (int i = 1; i <= 30; ++i) {
        TransformOf(door).SetPosition({0, 6, -1 + 0.05f * float(i)});
        walker.Move({0, -0.02f, 0});
    }
    EXPECT_THAT(Position(), IsNear({0, 5 + kStanding, 0.82f}, 2e-3f));
}

TEST_F(Walking, RidesALiftThatComesOutOfTheGroundEvenIfItTakesNoSteps) {
    Set(walker, {{"m_StepOffset", 0}});
    BoxCollider& lift = AddBlock({0, -0.12f, 0}, {4, 0.2f, 4});
    for (int i = 0; i <= 40; ++i) {
        TransformOf(lift).SetPosition({0, -0.12f + 0.05f * float(i), 0});
        walker.Move({0, -0.02f, 0});
    }
    EXPECT_NEAR(Position().y, 1.98f + kStanding, 5e-3f);
}

TEST_F(Walking, RidesOnARaftThatItIsAChildOf) {
    GameObject& raft = Place({0, 0.5f, 0});
    Add<BoxCollider>(raft, {{"m_Size", {4, 0.8f, 4}}});
    auto& body = Add<Rigidbody>(raft, {{"m_UseGravity", false}});
    body.SetVelocity({2, 0, 0});
    TransformOf(walker).SetPosition({0, 0.9f + kStanding, 0});
    TransformOf(walker).SetParent(raft.GetTransform(), SetParentMode::KeepWorldPose);
    for (int i = 0; i < 100; ++i) {
        Step();
        walker.Move({0, -0.02f, 0});
    }
    EXPECT_GT(Position().x, 3);
    EXPECT_THAT(Position(), IsNear(raft.GetTransform()->GetPosition() + Vector3f{0, 0.4f + kStanding, 0}, 5e-3f));
}

TEST_F(Walking, IsNotPushedThroughTheRailingOfItsShip) {
    GameObject& ship = Place();
    Add<BoxCollider>(Place({0, 1, 1}, &ship), {{"m_Size", {4, 2, 0.2f}}}); // leaves room for 0.32 m
    Add<Rigidbody>(ship, {{"m_Constraints", 126}});                        // lies still
    TransformOf(walker).SetParent(ship.GetTransform(), SetParentMode::KeepWorldPose);
    GameObject& fist = Place({0, 1, -2});
    Add<BoxCollider>(fist);
    Add<Rigidbody>(fist, {{"m_IsKinematic", true}});
    for (const float z : {-0.9f, -0.7f, -0.55f, -2.0f}) { // pushes it to 0.53
        fist.GetTransform()->SetPosition({0, 1, z});
        Step();
        walker.Move({0, -0.02f, 0});
    }
    EXPECT_NEAR(Position().z, 0.32f, 2e-3f);
}

TEST_F(Walking, RidesOnACharacterThatItIsAChildOf) {
    auto& turtle = Add<CharacterController>(Place({0, 0.58f, 0}), {{"m_Radius", 0.5f}, {"m_Height", 1}});
    TransformOf(walker).SetPosition({0, 1.08f + kStanding, 0});
    TransformOf(walker).SetParent(&TransformOf(turtle), SetParentMode::KeepWorldPose);
    for (int i = 0; i < 40; ++i) {
        turtle.Move({0.05f, -0.02f, 0});
        walker.Move({0, -0.02f, 0});
    }
    EXPECT_THAT(Position(), IsNear({2, 1.08f + kStanding, 0}, 5e-3f));
}

TEST_F(Walking, IsPushedByADoorEvenAgainstALooseThing) {
    BoxCollider& door = AddBlock({-1.1f, 1, 0}, {1, 2, 2});
    Add<Rigidbody>(*door.GetGameObject(), {{"m_IsKinematic", true}});
    GameObject& ball = Place({1.2f, 0.3f, 0});
    Add<SphereCollider>(ball, {{"m_Radius", 0.3f}});
    Add<Rigidbody>(ball, {{"m_Mass", 2}});
    for (int i = 0; i < 100; ++i) {
        TransformOf(door).SetPosition({-1.1f + 0.02f * float(i), 1, 0});
        Step();
        walker.Move({0, -0.02f, 0});
    }
    const float face = TransformOf(door).GetPosition().x + 0.5f;
    EXPECT_GT(Position().x, face + 0.5f);
}

TEST_F(Walking, IsPushedAlongAWallByADoorThatOpensTowardsIt) {
    AddBlock({2, 2, 0}, {1, 4, 20}); // the corridor's wall; the door's hinge is in the other one
    GameObject& hinge = Place({0, 0, 0});
    Add<BoxCollider>(Place({0, 1, 0.5f}, &hinge), {{"m_Size", {0.05f, 2, 1}}});
    Add<Rigidbody>(hinge, {{"m_IsKinematic", true}});
    walker.SetRadius(0.35f);
    TransformOf(walker).SetPosition({0.7f, kStanding, 0.6f});
    for (int degrees = 0; degrees <= 90; ++degrees) {
        hinge.GetTransform()->SetRotation(TurnAbout({0, 1, 0}, float(degrees)));
        walker.Move({0, -0.02f, 0});
    }
    EXPECT_LT(Position().z, -0.35f); // the door has come to stand along x
}

TEST_F(Walking, IsNotStoppedByCollidersThatItCarries) {
    Add<CapsuleCollider>(*walker.GetGameObject(), {{"m_Height", 2}});
    Add<BoxCollider>(Place({0, kStanding, 0.6f}, walker.GetGameObject()));
    EXPECT_EQ(Walk({0, 0, 2}), kCollidedBelow);
    EXPECT_THAT(Position(), IsNear({0, kStanding, 2}, 5e-3f));
}

TEST_F(Walking, IsNotPushedByCollidersThatAScriptMovesAlong) {
    const BoxCollider &hitBox = AddBlock({}, {1, 1, 1}), &rucksack = AddBlock({}, {0.4f, 0.4f, 0.4f});
    for (int i = 0; i < 40; ++i) {
        TransformOf(hitBox).SetPosition(Position());
        TransformOf(rucksack).SetPosition(Position() - Vector3f{0, 0, 0.5f});
        walker.Move({0, -0.02f, 0.05f});
    }
    EXPECT_THAT(Position(), IsNear({0, kStanding, 2}, 5e-3f));
}

TEST_F(Walking, DoesNotClimbOntoWhoeverLeansIntoIt) {
    AddBlock({0, 0.9f, 0.4f}, {0.4f, 0.4f, 0.4f}); // a foe's elbow, which his animation has moved in
    AddBlock({0, 1.2f, 0.65f}, {0.2f, 0.2f, 0.3f});
    Walk({0, 0, 0.3f});
    EXPECT_NEAR(Position().y, kStanding, 5e-3f);
}

TEST_F(Walking, WalksOutOfWhoeverHasWalkedIntoIt) {
    AddBlock({0.1f, 1, 0.1f}, {0.8f, 1.8f, 0.8f});
    for (const Vector3f& way : {Vector3f{2, 0, 0}, {-2, 0, 0}, {0, 0, 2}, {0, 0, -2}}) {
        Restart();
        Walk(way);
        EXPECT_GE(Dot(Position(), way), 4) << way.x << ' ' << way.z;
    }
}

TEST_F(Walking, IsNotTakenOnTheBackOfADogThatRunsIntoIt) {
    AddBlock({0, 2, -1.1f}, {20, 4, 1}); // the wall behind it
    BoxCollider& dog = AddBlock({0, 0.35f, 2}, {0.4f, 0.7f, 1});
    for (int i = 0; i <= 50; ++i) {
        TransformOf(dog).SetPosition({0, 0.35f, 2 - 0.04f * float(i)});
        walker.Move({0, -0.02f, 0});
        ASSERT_NEAR(Position().y, kStanding, 5e-3f);
    }
    Walk({0, 0, 3});
    EXPECT_GE(Position().z, 3);
}

TEST_F(Walking, LeavesAlongTheWallThatATrolleyHoldsItTo) {
    AddBlock({1.05f, 2, 0}, {1, 4, 20});
    AddBlock({-1.05f, 0.5f, 0}, {1, 1, 2}); // leaves it too little room
    Walk({-2, 0, 2});
    EXPECT_GT(Position().z, 1.8f);
}

TEST_F(Walking, PassesTriggersAndIgnoredLayersButNotOtherControllers) {
    const auto feeler = AddFeeler();
    AddBlock({0, 1, 2}, {2, 2, 1}).SetIsTrigger(true);
    AddBlock({0, 1, 4}, {2, 2, 1}).GetGameObject()->SetLayer(3);
    Set(GetPhysicsManager(), {{"m_LayerCollisionMatrix", std::vector{~(1u << 3)}}});
    Add<CharacterController>(Place({0, kStanding, 8}), {{"m_Radius", 0.5f}});
    for (int i = 0; i < 100; ++i) {
        walker.Move({0, 0, 0.1f});
        Set(walker, {{"m_Height", 2 - 0.001f * float(i)}}); // as an animation does while it ducks
        Step();
    }
    EXPECT_NEAR(Position().z, 8 - 1.08f, 0.01f);
    EXPECT_EQ(feeler->triggers, 1);
    EXPECT_EQ(feeler->HitsOn(ground).size(), feeler->hits.size());
}

TEST_F(Walking, RunsIntoABallThatReachesUnderIt) {
    const auto feeler = AddFeeler();
    const auto& ball = Add<SphereCollider>(Place({0.05f, 0.25f, 1}), {{"m_Radius", 0.25f}});
    EXPECT_EQ(Walk({0, 0, 0.5f}), kCollidedSides | kCollidedBelow);
    const auto hitsOnBall = feeler->HitsOn(ball);
    ASSERT_FALSE(hitsOnBall.empty());
    EXPECT_NEAR(hitsOnBall[0]->moveDirection().z, 1, 1e-3f);
    EXPECT_LT(feeler->hits.back()->moveDirection().y, -0.3f);
    EXPECT_NEAR(feeler->hits.back()->normal().y, 1, 1e-3f) << "scripts look for the ground in these hits, too";
    for (float stride : {0.2f, 0.6f}) {
        Walk({0, 0, 0.6f}, stride);
        EXPECT_NEAR(Position().y, kStanding, 0.01f) << "it stepped onto the ball, which is higher than its step offset";
    }
    Restart();
    feeler->hits.clear();
    walker.Move({0, -0.02f, 0.6f});
    EXPECT_EQ(feeler->HitsOn(ball).size(), 1u) << "a script would push it several times in a frame";
}

TEST_F(Walking, DoesNotRunIntoTheTilesThatItWalksOn) {
    for (float z = 0; z < 22; ++z)
        for (float x = -1; x < 2; ++x) AddBlock({x, 0.5f, z}, {1, 1, 1});
    const auto feeler = AddFeeler();
    TransformOf(walker).SetPosition({0.1f, 1 + kStanding, 0});
    for (int i = 0; i < 240; ++i) walker.Move({0, -0.0027f, 0.0833f}); // 5 m/s at 60 frames a second
    for (const auto& hit : feeler->hits) EXPECT_LT(hit->moveDirection().y, -0.3f) << "at " << hit->point().z;
}

TEST_F(Walking, TellsScriptsOfHitsAndSurvivesAHandlerThatDisablesIt) {
    const BoxCollider& wall = AddBlock({2.5f, 2, 0}, {1, 4, 40});
    const auto feeler = AddFeeler();
    walker.Move({3, -1, 0});
    ASSERT_EQ(feeler->hits.size(), 2u);
    const auto& hit = feeler->hits[0];
    EXPECT_EQ(hit->controller()->GetInstanceID(), walker.GetInstanceID());
    EXPECT_EQ(hit->collider()->GetInstanceID(), wall.GetInstanceID());
    EXPECT_NEAR(hit->point().x, 2, 1e-3f);
    EXPECT_NEAR(hit->normal().x, -1, 1e-3f);
    EXPECT_NEAR(hit->moveDirection().x, 1, 1e-3f);
    EXPECT_NEAR(feeler->hits[1]->normal().y, 1, 1e-3f);

    Restart();
    feeler->react = [&] { walker.SetEnabled(false); };
    EXPECT_EQ(walker.Move({3, -1, 0}), kCollidedSides | kCollidedBelow);
    EXPECT_EQ(feeler->hits.size(), 3u);
    EXPECT_EQ(Position().x, 0);
    EXPECT_FALSE(ImmediateDestroyBan::IsOn());
    EXPECT_EQ(walker.Move({1, 0, 0}), 0u);
}

TEST_F(Walking, GetsOnIfHeDucksAndBoardsWhatHeStandsOnInEachMove) {
    AddFeeler()->react = [&] {
        TransformOf(walker).SetParent(&TransformOf(ground), SetParentMode::KeepWorldPose);
        walker.SetHeight(2);
    };
    for (int i = 0; i < 10; ++i) {
        TransformOf(walker).SetParent(nullptr, SetParentMode::KeepWorldPose);
        walker.Move({0, -0.02f, 0.1f});
    }
    EXPECT_THAT(Position(), IsNear({0, kStanding, 1}, 1e-3f));
}

TEST_F(Walking, StandsWhereHeStoodWhenAHitMakesHimGrow) {
    Set(walker, {{"m_Center", {0, 1, 0}}});
    TransformOf(walker).SetPosition({0, 0.08f, 0});
    AddFeeler()->react = [&] { TransformOf(walker).SetLocalScale({2, 2, 2}); };
    walker.Move({0, -0.02f, 0.1f});
    EXPECT_THAT(Position(), IsNear({0, 0.08f, 0.1f}, 1e-3f));
}

TEST_F(Walking, RootMotionFallsFreelyAndLands) {
    Step();
    TransformOf(walker).SetPosition({0, 10, 0});
    for (int i = 0; i < 50; ++i) Animate({0.02f, 5, 0}, 1, TurnAbout({1, 0, 0}, 90));
    EXPECT_THAT(Position(), IsNear({1, 10 - kGravity / 2, 0}, 0.11f));
    EXPECT_THAT(walker.GetVelocity(), IsNear({1, -kGravity, 0}, 0.01f));
    for (int i = 0; i < 50; ++i) Animate({0.02f, 5, 0}, 1, TurnAbout({1, 0, 0}, 90));
    EXPECT_THAT(Position(), IsNear({2, kStanding, 0}, 0.01f)) << "upright, although its transform lies";
}

TEST_F(Walking, DoesNotFallFasterAfterAClipThatCarriedHim) {
    Step();
    TransformOf(walker).SetPosition({0, 10, 0});
    for (int i = 0; i < 100; ++i) Animate({0, 0.01f, 0}, 0); // he climbs a ladder
    EXPECT_NEAR(Position().y, 11, 1e-3f);
    Animate({}, 1);
    EXPECT_NEAR(walker.GetVelocity().y, -kGravity * kStep, 0.01f);
}

TEST_F(Walking, FollowsScaleAndRefusesNonsense) {
    TransformOf(walker).SetLocalScale({1, 2, -3});
    EXPECT_THAT(walker.GetBounds().extent, IsNear({1.5f, 2, 1.5f}));
    EXPECT_NEAR(Cast({-10, kStanding, 0}, {1, 0, 0}).distance, 8.5f, 1e-3f);

    walker.SetIsTrigger(true);
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("A Character Controller cannot be a trigger.")));
    EXPECT_EQ(walker.Move({kNotANumber, 0, kInfinite}), 0u);
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("NaN")));
    EXPECT_THAT(Position(), IsNear({0, kStanding, 0}));
    for (const StoredField& broken :
         StoredFields{{"m_SkinWidth", -1}, {"m_StepOffset", kNotANumber}, {"m_Height", kInfinite}}) {
        EXPECT_EQ(Add<CharacterController>(Place(), {broken}).Move({0, -1, 0}), 0u);
        EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("was not created"))) << broken.path;
    }
}
