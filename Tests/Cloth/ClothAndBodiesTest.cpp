/*
 * Checks the contact between cloth and bodies in both directions: cloth that gives way, carries,
 * catches or covers, and bodies that it must not fling about. Tests place the bodies near a sheet
 * or hammock, advance the simulation, and compare positions with limits. Loops over masses,
 * distances or speeds remove their objects at the end of a round, so that the next one starts
 * clear. Where a body could be thrown for a moment and come back, the check is made after each
 * step and not just at the end.
 */
#include "Runtime/Physics/CharacterController.h"
#include "Tests/Cloth/SheetTest.h"

TEST_F(Sheet, GivesWayToARunner) {
    BoxCollider& bar = AddBar(2);
    auto& curtain = AddSheet({}, 0, {{"m_AttachedColliders", {{&bar, false, false}}}});
    auto& runner = Add<CharacterController>(Place({1, 0.9f, -1}));
    // 15 moves of 0.16 take the runner 2.4 forward, from z = -1 right through the curtain at 0.
    for (int i = 0; i < 15; ++i) {
        runner.Move({0, 0, 0.16f});
        Step();
        const Vector3f chest = TransformOf(runner).GetPosition();
        for (const PhysicsKit::Vec3& particle : curtain.GetBuffers().positions)
            EXPECT_GT(Magnitude(FromKit(particle) - chest), 0.3f) << "inside the capsule";
    }
}

TEST_F(Sheet, CarriesABodyOnlyByATwoWayAttachment) {
    BoxCollider& bar = AddBar(2);
    for (float mass : {0.1f, 1.f, 20.f})
        for (bool twoWay : {true, false}) {
            SCOPED_TRACE(mass);
            BoxCollider& weight = AddBar(0);
            Add<Rigidbody>(*weight.GetGameObject(), {{"m_Mass", mass}});
            // The upper bar is held one way in all cases. What varies is whether the cloth may
            // pull on the weight that is attached to its lower edge.
            auto& cloth = AddSheet({}, 0,
                                   {{"m_AttachmentResponse", 1},
                                    {"m_AttachedColliders", {{&bar, false, false}, {&weight, twoWay, false}}}});
            // In 5 seconds a weight that nothing holds falls about 120 units, so -100 tells free
            // fall from even the worst stretching.
            Run(5);
            if (twoWay)
                EXPECT_THAT(TransformOf(weight).GetPosition(), IsNear({1, 0, 0}, 0.15f));
            else
                EXPECT_LT(TransformOf(weight).GetPosition().y, -100);
            DestroyObjectChecked(cloth.GetGameObject());
            DestroyObjectChecked(weight.GetGameObject());
        }
}

TEST_F(Sheet, PassesItsMomentumToABodyThatItHits) {
    Rigidbody& block = AddBody<BoxCollider>({1, -3, 1}, {{"m_Mass", 400}, {"m_UseGravity", false}});
    TransformOf(block).SetLocalScale({4, 4, 4});
    AddSheet({}, 90, {{"m_CollisionResponse", 1}});
    Run(1);
    // The factor 4 is the mass of the sheet. In one second gravity gives it a momentum of 4 * g,
    // which it then shares with the block of 400, so both move with 4 * g / 404.
    EXPECT_NEAR(block.GetVelocity().y, -4 * kGravity / 404, 0.01f);
}

TEST_F(Sheet, CarriesALightCrateWhenItLiesOnTheGround) {
    AddGround();
    AddSheet({0, 0.02f, 0}, 90, {{"m_Thickness", 0.02f}, {"m_CollisionResponse", 1}});
    // The crate starts with its underside at 0.05, just above the sheet, so it should do no more
    // than settle. The limit of 0.56 lies just 0.01 above its start.
    Rigidbody& crate = AddBody<BoxCollider>({1, 0.55f, 1});
    for (int i = 0; i < 150; ++i) {
        Step();
        EXPECT_LT(TransformOf(crate).GetPosition().y, 0.56f) << "flung up in step " << i;
    }
}

TEST_F(Sheet, IsARugOnWhichABallLiesStill) {
    AddGround();
    for (float mass : {0.2f, 1.f}) {
        auto& rug = AddSheet({-1, 0.05f, -1}, 90,
                             {{"m_Mesh", &MakeGridMesh(17, 17)}, {"m_Thickness", 0.05f}, {"m_CollisionResponse", 1}});
        TransformOf(rug).SetLocalScale({0.125f, 0.125f, 0.125f});
        Rigidbody& ball = AddBody<SphereCollider>({0, 0.35f, 0}, {{"m_Mass", mass}});
        TransformOf(ball).SetLocalScale({0.5f, 0.5f, 0.5f});
        Run(8);
        // The ball has a radius of 0.25 and lies on a rug 0.05 thick, which gives 0.3.
        EXPECT_THAT(TransformOf(ball).GetPosition(), IsNear({0, 0.3f, 0}, 0.15f)) << mass;
        DestroyObjectChecked(rug.GetGameObject());
        DestroyObjectChecked(ball.GetGameObject());
    }
}

TEST_F(Sheet, IsAHammockForThreeCratesThatTouch) {
    AddHammock(AddRail(0), AddRail(2));
    std::vector<Rigidbody*> crates;
    // The crates are 0.39 wide and 0.4 apart. The gaps of 0.01 close as the hammock sags, so they
    // push on one another as well as on the cloth.
    for (float x : {0.6f, 1.f, 1.4f}) {
        crates.push_back(&AddBody<BoxCollider>({x, 0.4f, 1}, {{"m_Mass", 5}}));
        TransformOf(*crates.back()).SetLocalScale({0.39f, 0.4f, 0.4f});
    }
    Run(8);
    for (Rigidbody* crate : crates) EXPECT_GT(TransformOf(*crate).GetPosition().y, -1);
}

TEST_F(Sheet, StopsAFastBallLikeAGoalNet) {
    // The small differences shift the point within a step at which the ball meets the net, so that
    // it cannot pass by luck.
    for (float distance : {3.f, 3.1f, 3.2f, 3.3f}) {
        BoxCollider& bar = AddBar(2);
        BoxCollider& foot = AddBar(0);
        auto& net = AddSheet(
            {}, 0,
            {{"m_CollisionResponse", 1}, {"m_AttachedColliders", {{&bar, false, false}, {&foot, false, false}}}});
        Rigidbody& ball = AddBody<SphereCollider>({1, 1.1f, -distance}, {{"m_Mass", 0.4f}});
        TransformOf(ball).SetLocalScale({0.22f, 0.22f, 0.22f});
        // The ball needs about 0.1 seconds to the net. The upward speed makes up for its fall on
        // the way, so it hits at about half height.
        ball.SetVelocity({0, 1, 30});
        Run(0.5f);
        // Without the net the ball would be some 12 units beyond it by now.
        EXPECT_LT(TransformOf(ball).GetPosition().z, 1);
        for (GameObject* used : {net.GetGameObject(), ball.GetGameObject(), bar.GetGameObject(), foot.GetGameObject()})
            DestroyObjectChecked(used);
    }
}

TEST_F(Sheet, CatchesABallWhichThenLiesStill) {
    BoxCollider& near = AddRail(0);
    BoxCollider& far = AddRail(2);
    for (float mass : {0.1f, 1.f, 5.f}) {
        SCOPED_TRACE(mass);
        auto& net = AddHammock(near, far);
        Rigidbody& ball = AddBody<SphereCollider>({1, 2, 1}, {{"m_Mass", mass}});
        TransformOf(ball).SetLocalScale({0.3f, 0.3f, 0.3f});
        for (int i = 0; i < 300; ++i) {
            Step();
            ASSERT_LT(TransformOf(ball).GetPosition().y, 2) << "flung up in step " << i;
        }
        // The first 300 steps are for the catch and for coming to rest. From then on the ball may
        // stray no more than 0.05 from this place.
        const Vector3f place = TransformOf(ball).GetPosition();
        EXPECT_NEAR(place.y, 0, 0.4f);
        for (int i = 0; i < 50; ++i) {
            Step();
            EXPECT_THAT(TransformOf(ball).GetPosition(), IsNear(place, 0.05f));
        }
        DestroyObjectChecked(net.GetGameObject());
        DestroyObjectChecked(ball.GetGameObject());
    }
}

TEST_F(Sheet, CatchesABenchOfTwoCollidersAsOneBody) {
    AddHammock(AddRail(0), AddRail(2));
    GameObject& bench = Place({1, 1, 1});
    // The two boxes meet at the middle and make one seat 0.8 wide. The Rigidbody added next takes
    // both, so their contacts with the cloth add up on a single body.
    for (float x : {-0.2f, 0.2f}) Add<BoxCollider>(bench, {{"m_Center", {x, 0, 0}}, {"m_Size", {0.4f, 0.2f, 0.8f}}});
    Add<Rigidbody>(bench, {{"m_Mass", 0.5f}});
    Run(0.5f);
    for (int i = 0; i < 100; ++i) {
        Step();
        ASSERT_LT(bench.GetTransform()->GetPosition().y, 0.5f) << "flung up in step " << i;
    }
}

TEST_F(Sheet, CarriesItsCargoOnATruckAndInALift) {
    for (const Vector3f& velocity : {Vector3f(0, 0, 10), Vector3f(0, 3, 0)}) {
        Rigidbody& carrier = Add<Rigidbody>(Place(), {{"m_UseGravity", false}, {"m_Constraints", 112}});
        auto& net = AddHammock(AddRail(0, carrier.GetGameObject()), AddRail(2, carrier.GetGameObject()));
        Rigidbody& crate = AddBody<BoxCollider>({1, 0.5f, 1});
        for (float time = 0; time < 6; time += kStep) {
            // The speed grows evenly for 4 seconds and then stays constant for the last 2, so the
            // net is tested both under acceleration and in steady motion.
            carrier.SetVelocity(velocity * std::min(time / 4, 1.0f));
            Step();
        }
        // The lift has risen by about 12 units, so the height of the crate is compared with that
        // of its carrier.
        EXPECT_NEAR(TransformOf(crate).GetPosition().y, TransformOf(carrier).GetPosition().y + 0.5f, 0.2f);
        for (Component* used : std::initializer_list<Component*>{&net, &crate, &carrier})
            DestroyObjectChecked(used->GetGameObject());
    }
}

TEST_F(Sheet, LiesCloseOverTheCargoOfAFastTruck) {
    Rigidbody& truck = Add<Rigidbody>(Place(), {{"m_UseGravity", false}, {"m_Constraints", 112}});
    Add<BoxCollider>(Place({1, -0.5f, 1}, truck.GetGameObject()), {{"m_Size", {4, 1, 4}}});
    // The cargo stands on the bed, whose top is at 0, and reaches up to 0.5.
    Add<BoxCollider>(Place({1, 0.25f, 1}, truck.GetGameObject()), {{"m_Size", {1, 0.5f, 1}}});
    auto& tarpaulin = AddSheet({0, 0.6f, 0}, 90, {{"m_Thickness", 0.05f}, {"m_Friction", 0.8f}});
    // Gains 0.05 in each step, so 400 steps lead up to a speed of 20.
    for (float speed = 0; speed < 20; speed += 0.05f) {
        truck.SetVelocity({0, 0, speed});
        Step();
    }
    // A little more than the 0.5 of the cargo, for the thickness of the cloth. A tarpaulin that
    // billows or lifts off would be higher.
    EXPECT_NEAR(BoundsOf(tarpaulin).max.y, 0.53f, 0.05f);
}

TEST_F(Sheet, StaysOnTheCargoThatAScriptMovesInEachFrame) {
    constexpr float kFrame = 1 / 60.f;
    // This truck has no Rigidbody, so its colliders have no velocity of their own and just change
    // place from frame to frame.
    GameObject& truck = Place();
    Add<BoxCollider>(Place({0, -0.5f, 0}, &truck), {{"m_Size", {4, 1, 5}}});
    Add<BoxCollider>(Place({0, 0.3f, 0}, &truck), {{"m_Size", {1, 0.6f, 1.2f}}});
    auto& cover = AddSheet({-1, 0.7f, -1}, 90, {{"m_Thickness", 0.05f}, {"m_Friction", 0.8f}});
    Run(1);
    float way = 0;
    for (float time = 0, nextStep = 0; time < 8; time += kFrame) {
        // Frames and steps have different lengths, so each frame runs the steps that have come
        // due, which may be none or several.
        for (; nextStep <= time; nextStep += kStep) Step();
        // The speed rises to 4 within 2 seconds and then stays there.
        way += std::min(2 * time, 4.f) * kFrame;
        truck.GetTransform()->SetPosition({0, 0, way});
    }
    // The cover starts centered at z = 0, as the truck does, so its center should have come just
    // as far.
    EXPECT_NEAR(AABB(BoundsOf(cover)).center.z, way, 0.4f);
}
