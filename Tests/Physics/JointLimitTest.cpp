#include "Tests/Physics/JointTest.h"

TEST_F(Joints, AFastSlideStopsAtItsLimitEvenIfItStartsFromTheMiddle) {
    for (float start : {0.0f, -0.04f}) {
        Rigidbody& slide = AddFloating();
        Join<ConfigurableJoint>(slide,
                                {{"m_XMotion", 1}, {"m_YMotion", 0}, {"m_ZMotion", 0}, {"m_LinearLimit.limit", 0.05}});
        slide.SetPosition({start, 0, 0});
        slide.SetVelocity({8, 0, 0});
        for (int step = 0; step < 5; ++step) {
            Step();
            EXPECT_NEAR(slide.GetPosition().x, 0.05f, 0.001f) << start;
        }
        DestroySceneObjects();
    }
}

TEST_F(Joints, AnArmThatHitsItsLimitsGainsNoEnergy) {
    for (auto [limit, bounce] : {std::pair(60.0f, 0.5f), {65, 0.5f}, {70, 0.5f}, {75, 0.5f}, {15, 1}}) {
        std::vector<Rigidbody*> arm;
        for (int i = 0; i < 4; ++i) {
            Rigidbody& part = AddBody<BoxCollider>({0.5f + float(i), 0, 0}, {{"m_AngularDrag", 0}});
            Join<HingeJoint>(part, {{"m_ConnectedBody", i > 0 ? arm.back() : nullptr},
                                    {"m_Anchor", {-0.5f, 0, 0}},
                                    {"m_Axis", {i % 2, 0, 1}},
                                    {"m_UseLimits", true},
                                    {"m_Limits", {-limit, bounce < 1 ? limit : 10 * float(i + 1), bounce, bounce}}});
            arm.push_back(&part);
        }
        float most = 0;
        for (int step = 0; step < 500; ++step) {
            Step();
            float energy = 0;
            for (const Rigidbody* part : arm) {
                const Vector3f v = part->GetVelocity(), w = part->GetAngularVelocity();
                energy += kGravity * part->GetPosition().y + (Dot(v, v) + Dot(w, w) / 6) / 2;
            }
            most = std::max(most, energy);
        }
        EXPECT_LT(most, 0.1f) << limit; // it starts from rest, at 0
        DestroySceneObjects();
    }
}

TEST_F(Joints, AWreckingBallBouncesOffItsStopAsFastAsTheJointSays) {
    Rigidbody& ball = AddFloating({0, -5, 0});
    Join<HingeJoint>(ball, {{"m_Anchor", {0, 5, 0}}, {"m_UseLimits", true}, {"m_Limits", {-30, 30, 0.5f, 0.5f}}});
    ball.SetAngularVelocity({2, 0, 0});
    ball.SetVelocity({0, 0, -10});
    Run(0.5f);
    EXPECT_NEAR(ball.GetAngularVelocity().x, -1, 0.02f);
}

TEST_F(Joints, AFlapBouncesFromWhereverItFalls) {
    for (float limit = 20; limit < 40; ++limit) {
        Rigidbody& flap = AddBody<BoxCollider>({});
        Join<HingeJoint>(flap, {{"m_Anchor", {-0.5f, 0, 0}},
                                {"m_Axis", {0, 0, 1}},
                                {"m_UseLimits", true},
                                {"m_Limits", {-limit, 90, 0.5f, 0.5f}}});
        float fastest = 0;
        for (int step = 0; step < 50; ++step) {
            Step();
            fastest = std::max(fastest, flap.GetAngularVelocity().z);
        }
        EXPECT_GT(fastest, 0.8f) << limit;
        DestroySceneObjects();
    }
}

TEST_F(Joints, AFlapBeyondItsLimitBouncesNoFasterThanItCame) {
    Rigidbody& flap = AddFloating();
    Join<HingeJoint>(flap, {{"m_UseLimits", true}, {"m_Limits", {-30, 30, 0.5f, 0.5f}}});
    flap.SetRotation(TurnAbout({1, 0, 0}, 60));
    flap.SetAngularVelocity({1, 0, 0});
    Step();
    EXPECT_NEAR(flap.GetAngularVelocity().x, -0.5f, 0.01f);
    EXPECT_NEAR(DegreesAbout(0, flap), 60 - 0.3f * 30, 0.5f); // a part of the error goes with each step
}

TEST_F(Joints, ABodyThatCannotTwistSwingsThroughHalfATurn) {
    Set(GetPhysicsManager(), {{"m_MaxAngularVelocity", 100}});
    for (float aside : {0.1f, 0.3f, 1.0f}) {
        Rigidbody& body = AddFloating();
        Join<ConfigurableJoint>(body, {{"m_XMotion", 0}, {"m_YMotion", 0}, {"m_ZMotion", 0}, {"m_AngularXMotion", 0}});
        body.SetAngularVelocity({0, 3, 0});
        Run(0.5f);
        body.SetAngularVelocity({aside, 3, 0});
        float fastest = 0;
        for (int i = 0; i < 500; ++i) {
            Step();
            fastest = std::max(fastest, Magnitude(body.GetAngularVelocity()));
        }
        EXPECT_LT(fastest, 4) << aside;
        DestroySceneObjects();
    }
}
