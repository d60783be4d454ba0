// Heroes whose limbs are kinematic bodies, which scripts or clips move.
#include "Tests/Physics/MechanicsTest.h"

TEST_F(Mechanics, AHeroWhoseSwordComesDownOnACrateOrBesideItStaysOnTheGround) {
    for (float x : {1.5f, 2.35f}) {
        AddGround();
        Rigidbody& hero = AddBody<BoxCollider>({0, 0.5f, 0}, {{"m_Mass", 80}, {"m_Constraints", 112}}); // keeps upright
        AddBody<BoxCollider>({x, 0.5f, 0}, {{"m_Mass", 20}});
        GameObject& sword = Place({1.1f, 1.5f, 0}, hero.GetGameObject());
        Add<BoxCollider>(sword, {{"m_Size", {1, 0.1f, 0.1f}}});
        Add<Rigidbody>(sword, {{"m_IsKinematic", true}});
        float highest = 0;
        for (int step = 0; step < 40; ++step) {
            if (step < 5) // it comes down at 8 m/s, by an animation that goes with the physics
                sword.GetTransform()->SetPositionQuietly(sword.GetTransform()->GetPosition() +
                                                         Vector3f{0.1f, -0.16f, 0});
            sword.GetTransform()->NotifyTransformChange(kPositionChanged | kChangedByPhysicsAnimation);
            Step();
            highest = std::max(highest, hero.GetPosition().y);
        }
        EXPECT_LT(highest, 0.51f) << x;
        DestroySceneObjects();
    }
}

TEST_F(Mechanics, AHeroWhoseSwordHitsAHeadAsItRisesStaysOnTheGround) {
    AddGround();
    Rigidbody& hero = AddBody<BoxCollider>({0, 0.5f, 0}, {{"m_Mass", 80}, {"m_Constraints", 112}}); // keeps upright
    AddBody<SphereCollider>({1.5f, 1, 0}, {{"m_Constraints", 126}});                                // the head
    GameObject& sword = Place({1.5f, 1.1f, -1.25f}, hero.GetGameObject());
    Add<BoxCollider>(sword, {{"m_Size", {1, 0.1f, 0.1f}}});
    Add<Rigidbody>(sword, {{"m_IsKinematic", true}});
    float highest = 0;
    for (int step = 0; step < 40; ++step) {
        if (step < 5) // at 15 m/s, by an animation that goes with the physics
            sword.GetTransform()->SetPositionQuietly(sword.GetTransform()->GetPosition() + Vector3f{0, 0.1f, 0.3f});
        sword.GetTransform()->NotifyTransformChange(kPositionChanged | kChangedByPhysicsAnimation);
        Step();
        highest = std::max(highest, hero.GetPosition().y);
    }
    EXPECT_LT(highest, 0.51f);
}

TEST_F(Mechanics, TwoHandsLowerACrateThatTheyHoldBetweenThem) {
    GameObject& hero = Place();
    Add<Rigidbody>(hero, {{"m_Mass", 80}, {"m_Constraints", 126}}); // stands still
    Rigidbody& crate = AddBody<BoxCollider>({0, 2, 1});
    GameObject* const hands[] = {&Place({-0.98f, 2, 1}, &hero), &Place({0.98f, 2, 1}, &hero)}; // they press by 2 cm
    for (GameObject* hand : hands) {
        Add<BoxCollider>(*hand);
        Add<Rigidbody>(*hand, {{"m_IsKinematic", true}});
    }
    for (int step = 0; step < 50; ++step) {
        for (GameObject* hand : hands) { // at 1 m/s, by an animation that goes with the physics
            hand->GetTransform()->SetPositionQuietly(hand->GetTransform()->GetPosition() - Vector3f{0, 0.02f, 0});
            hand->GetTransform()->NotifyTransformChange(kPositionChanged | kChangedByPhysicsAnimation);
        }
        Step();
    }
    EXPECT_NEAR(crate.GetPosition().y, 1, 0.1f);
}
