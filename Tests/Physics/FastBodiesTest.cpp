// What moves so fast that it could pass through walls.
#include "Runtime/Physics/Colliders/CapsuleCollider.h"
#include "Tests/Physics/MechanicsTest.h"

TEST_F(Mechanics, AThinWallStopsABodyWhoseTransformIsMoved) {
    AddGround();
    Add<BoxCollider>(Place({0, 1, 3}), {{"m_Size", {9, 2, 0.1f}}});
    Rigidbody& hero = AddBody<SphereCollider>({0, 0.5f, 0});
    for (int step = 0; step < 100; ++step) {
        TransformOf(hero).SetPosition(hero.GetPosition() + Vector3f{0, 0, 0.16f});
        Step();
    }
    EXPECT_NEAR(hero.GetPosition().z, 3 - 0.05f - 0.5f, 0.01f);
}

TEST_F(Mechanics, AFastBallMissesACrateThatItFliesPast) {
    Add<BoxCollider>(Place({0, -1, 0}), {{"m_Size", {2, 2, 2}}});
    for (int i = 0; i < 6; ++i) { // the ball passes the edge at 0.16 m or more, at various times in a step
        Rigidbody& ball = AddBody<SphereCollider>({0.2f - 0.1f * float(i), 0.6f + 0.04f * float(i), 0});
        TransformOf(ball).SetLocalScale({0.2f, 0.2f, 0.2f});
        ball.SetUseGravity(false);
        ball.SetVelocity({30, -12, 0});
        Run(0.1f);
        EXPECT_THAT(ball.GetVelocity(), IsNear({30, -12, 0}));
        DestroyObjectChecked(ball.GetGameObject());
    }
}

TEST_F(Mechanics, AContinuousBulletIsStoppedByAThinWall) {
    Add<BoxCollider>(Place({10, 0, 0}), {{"m_Size", {0.01, 50, 50}}});
    auto fire = [&]<class Shape>(std::type_identity<Shape>, float speed) {
        Rigidbody& bullet = AddBody<Shape>({}, {{"m_CollisionDetection", 1}, {"m_UseGravity", false}});
        TransformOf(bullet).SetLocalScale({0.1f, 0.1f, 0.1f});
        bullet.SetVelocity({speed, 0, speed / 10});
        Run(0.5f);
        const float x = bullet.GetPosition().x;
        DestroyObjectChecked(bullet.GetGameObject());
        return x;
    };
    constexpr std::type_identity<SphereCollider> kSphere;
    constexpr std::type_identity<BoxCollider> kBox;
    constexpr std::type_identity<CapsuleCollider> kCapsule;
    for (float speed = 30; speed < 3000; speed *= 1.37f) {
        EXPECT_LT(fire(kSphere, speed), 10) << speed;
        EXPECT_LT(fire(kBox, speed), 10) << speed;
        EXPECT_LT(fire(kCapsule, speed), 10) << speed;
    }
}

TEST_F(Mechanics, ABallThatIsKickedBesideAFenceStaysBeforeIt) {
    AddGround();
    Add<BoxCollider>(Place({1, 1, 0}), {{"m_Size", {0.05, 2, 10}}});
    for (float x : {0.3f, 0.5f, 0.7f}) {
        Rigidbody& ball = AddBody<SphereCollider>({x, 0.11f, 0});
        TransformOf(ball).SetLocalScale({0.22f, 0.22f, 0.22f});
        Run(0.1f);
        ball.SetVelocity({30, 0, 0});
        Step(5);
        EXPECT_LT(ball.GetPosition().x, 1);
    }
}

TEST_F(Mechanics, AContinuousArrowStopsWithItsPointAtTheWall) {
    Add<BoxCollider>(Place({3, 0, 0}), {{"m_Size", {0.2, 50, 50}}});
    for (float degrees : {0.0f, 30.0f, 90.0f}) {
        Rigidbody& arrow = AddBody<BoxCollider>({}, {{"m_CollisionDetection", 1}, {"m_UseGravity", false}});
        TransformOf(arrow).SetLocalScale({0.2f, 2, 0.2f});
        TransformOf(arrow).SetRotation(TurnAbout({0, 0, 1}, degrees));
        arrow.SetVelocity({200, 0, 0});
        Step();
        // A tilted one turns about its point, until half of it would be in the wall.
        const float reach = (0.1f * Cosine(degrees) + Sine(degrees)) * (degrees == 30 ? 0.5f : 1);
        EXPECT_NEAR(arrow.GetPosition().x, 2.9f - reach, 0.02f) << degrees;
        DestroyObjectChecked(arrow.GetGameObject());
    }
}

TEST_F(Mechanics, TwoContinuousDynamicBulletsMeet) {
    const StoredFields fields = {{"m_CollisionDetection", 2}, {"m_UseGravity", false}};
    Rigidbody& left = AddBody<SphereCollider>({-10, 0, 0}, fields);
    Rigidbody& right = AddBody<SphereCollider>({10, 0, 0}, fields);
    left.SetVelocity({333, 0, 0});
    right.SetVelocity({-333, 0, 0});
    Run(0.2f);
    EXPECT_LT(left.GetPosition().x, right.GetPosition().x);
}

TEST_F(Mechanics, ASpearOfSeveralCollidersComesToRestWhereItStrikes) {
    AddGround();
    Add<BoxCollider>(Place({4, 2, 0}), {{"m_Size", {0.3, 4, 20}}});
    for (int i = 0; i < 20; ++i) {
        GameObject& spear = Place({0, 2, 0});
        spear.GetTransform()->SetRotation(TurnAbout(Normalize(Vector3f{1, 2, 3}), 17 * float(i)));
        for (float x : {-0.9f, -0.3f, 0.3f, 0.9f})
            Add<BoxCollider>(spear, {{"m_Size", {0.6, 0.03, 0.03}}, {"m_Center", {x, 0, 0}}});
        Rigidbody& body = Add<Rigidbody>(spear, {{"m_CollisionDetection", 2}});
        body.SetVelocity({10, 0, 0});
        Run(6);
        EXPECT_TRUE(body.IsSleeping()) << i;
        DestroyObjectChecked(&spear);
    }
}
