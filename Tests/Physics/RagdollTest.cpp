// Character joints: single limbs, and whole ragdolls.
#include "Runtime/Physics/Colliders/CapsuleCollider.h"
#include "Runtime/Physics/Joints/CharacterJoint.h"
#include "Tests/Physics/JointTest.h"

// ---- Limbs

TEST_F(Joints, ACharacterJointStopsAtItsLimits) {
    // The limits are those of the world relative to the limb, hence the opposite signs.
    struct Case {
        int axis;
        float torque, degrees;
    };
    for (Case each : {Case{0, 1, 20}, {0, -1, -70}, {1, 1, 40}, {1, -1, -40}, {2, 1, 0}}) {
        Rigidbody& limb = AddFloating();
        Join<CharacterJoint>(limb);
        EXPECT_NEAR(PushAbout(each.axis, each.torque, limb), each.degrees, 0.5f) << each.axis;
        DestroySceneObjects();
    }
    Rigidbody& limb = AddFloating();
    Join<CharacterJoint>(limb, {{"m_Swing2Limit", {25, 0, 10, 1}}}); // a cone, and soft: 1 Nm bends it by 0.1 rad
    EXPECT_NEAR(PushAbout(2, 1, limb), 25 + 5.73f, 0.3f);
}

TEST_F(Joints, ACharacterJointBouncesAtItsLimitAsItSays) {
    Rigidbody& limb = AddFloating();
    Join<CharacterJoint>(limb, {{"m_LowTwistLimit.bounciness", 0.5}, {"m_HighTwistLimit.bounciness", 0.5}});
    limb.SetAngularVelocity({2, 0, 0});
    Run(0.5f);
    EXPECT_THAT(limb.GetAngularVelocity(), IsNear({-1, 0, 0}, 0.01f));
}

TEST_F(Joints, AConeGivesALimbNoEnergy) {
    for (float swingAxisZ : {0.0f, 0.5f, 1.0f, 3.0f}) {
        Rigidbody& limb = AddBody<BoxCollider>({}, {{"m_AngularDrag", 0}});
        Join<CharacterJoint>(limb, {{"m_Anchor", {-1, 0, 0}},
                                    {"m_SwingAxis", {0, 1, swingAxisZ}},
                                    {"m_Swing1Limit.limit", 70},
                                    {"m_Swing2Limit.limit", 20}});
        auto getEnergy = [&] {
            const Vector3f v = limb.GetVelocity(), w = limb.GetAngularVelocity();
            return kGravity * limb.GetPosition().y + (Dot(v, v) + Dot(w, w) / 6) / 2;
        };
        Run(3);
        const float energy = getEnergy();
        Run(20);
        EXPECT_LT(getEnergy(), energy + 0.01f) << swingAxisZ;
        DestroySceneObjects();
    }
}

TEST_F(Joints, ALimbWithSoftLimitsDoesNotRiseAboveItsStart) {
    Rigidbody& limb = AddBody<BoxCollider>({}, {{"m_AngularDrag", 0}});
    Join<CharacterJoint>(limb, {{"m_Anchor", {-1, 0, 0}},
                                {"m_SwingAxis", {0, 1, 1}},
                                {"m_Swing1Limit", {40, 0, 300, 0}},
                                {"m_Swing2Limit", {0, 0, 300, 0}}});
    float highest = 0;
    for (int step = 0; step < 1000; ++step) {
        Step();
        highest = std::max(highest, limb.GetPosition().y);
    }
    EXPECT_LT(highest, 0.001f);
}

TEST_F(Joints, ALimbThatItsLimitsHoldUpComesToRest) {
    Set(GetPhysicsManager(), {{"m_SleepVelocity", 0.15}});
    Rigidbody& limb = AddBody<BoxCollider>({});
    Join<CharacterJoint>(limb, {{"m_Anchor", {-1, 0, 0}}, {"m_Axis", {0, 0, 1}}, {"m_SwingAxis", {0, 1, 0}}});
    limb.SetVelocity({0, 0, 1});
    limb.SetAngularVelocity({0, -1, 0});
    Run(8);
    EXPECT_TRUE(limb.IsSleeping());
}

TEST_F(Joints, ADoorThatCannotSwingAsideTurnsFreelyInSpiteOfItsWeight) {
    for (bool hangsOnItsTwist : {true, false}) {
        Rigidbody& door = AddBody<BoxCollider>({}, {{"m_AngularDrag", 0}});
        const float twist = hangsOnItsTwist ? 90 : 0;
        Join<CharacterJoint>(door, {{"m_Anchor", {-0.5, 0, 0}},
                                    {"m_Axis", {0, twist, 90 - twist}},
                                    {"m_SwingAxis", {0, 90 - twist, twist}},
                                    {"m_LowTwistLimit.limit", -twist},
                                    {"m_HighTwistLimit.limit", twist},
                                    {"m_Swing1Limit.limit", 90 - twist}});
        door.SetVelocity({0, 0, -0.5f});
        door.SetAngularVelocity({0, 1, 0});
        Run(1);
        EXPECT_THAT(door.GetAngularVelocity(), IsNear({0, 1, 0}, 0.01f));
        DestroySceneObjects();
    }
}

TEST_F(Joints, BouncySwingLimitsAddNoEnergy) {
    const auto getEnergy = [](const Rigidbody& cube) { // 1 kg, 1 m wide
        const Vector3f velocity = cube.GetVelocity(), spin = cube.GetAngularVelocity();
        return (Dot(velocity, velocity) + Dot(spin, spin) / 6) / 2;
    };
    float most = 0;
    for (int i = 0; i < 100; ++i) {
        Rigidbody& first = AddBody<BoxCollider>({}, {{"m_UseGravity", false}});
        Rigidbody& second = AddBody<BoxCollider>({1, 0, 0}, {{"m_UseGravity", false}});
        Join<CharacterJoint>(second, {{"m_ConnectedBody", &first},
                                      {"m_Anchor", {-0.5, 0, 0}},
                                      {"m_LowTwistLimit.limit", -170},
                                      {"m_HighTwistLimit.limit", 170},
                                      {"m_Swing1Limit.limit", i % 2 ? 40 : 2},
                                      {"m_Swing1Limit.bounciness", 1},
                                      {"m_Swing2Limit.limit", i % 2 ? 5 : 2},
                                      {"m_Swing2Limit.bounciness", 1}});
        first.SetAngularVelocity(RotateVector(TurnAbout({0, 0, 1}, 37 * float(i)), {0, 5, 0}));
        second.SetAngularVelocity(RotateVector(TurnAbout({1, 0, 0}, 23 * float(i)), {3, 0, 4}));
        Step();
        const float start = getEnergy(first) + getEnergy(second);
        for (int step = 0; step < 200; ++step) {
            Step();
            most = std::max(most, (getEnergy(first) + getEnergy(second)) / start);
        }
        DestroySceneObjects();
    }
    EXPECT_LT(most, 1.01f);
}

// ---- Ragdolls

/// Returns the ragdoll's bodies: the pelvis first, then the chest.
static std::vector<Rigidbody*> AddRagdoll(const Vector3f& feet) {
    // Left limbs mirror the right ones. Parents come before their children.
    struct Part {
        Vector3f position;
        float radius, height;
        int direction; // CapsuleCollider::Direction
        float mass;
        int parent = -1; // index in the ragdoll
        Vector3f anchor = {}, axis = {};
        float lowTwist = 0, highTwist = 0, swing = 0; // degrees
    };
    const Part pelvis{.position = {0, 1, 0}, .radius = 0.13f, .height = 0.3f, .direction = 0, .mass = 15};
    const Part chest{{0, 1.35f, 0}, 0.15f, 0.4f, 1, 20, 0, {0, -0.2f, 0}, {1, 0, 0}, -20, 20, 10};
    const Part head{{0, 1.7f, 0}, 0.1f, 0.25f, 1, 5, 1, {0, -0.13f, 0}, {1, 0, 0}, -40, 25, 25};
    std::vector<Part> ragdoll{pelvis, chest, head};
    for (float side : {-1.0f, 1.0f}) {
        const int first = int(ragdoll.size());
        ragdoll.push_back({{side * 0.1f, 0.7f, 0}, 0.07f, 0.42f, 1, 8, 0, {0, 0.21f, 0}, {1, 0, 0}, -20, 70, 30});
        ragdoll.push_back({{side * 0.1f, 0.27f, 0}, 0.06f, 0.42f, 1, 5, first, {0, 0.21f, 0}, {1, 0, 0}, -80, 0, 0});
        const Vector3f bend{0, -side, 0}; // takes an arm that is stretched out sideways forwards
        ragdoll.push_back({{side * 0.35f, 1.45f, 0}, 0.05f, 0.3f, 0, 3, 1, {side * -0.15f, 0, 0}, bend, -90, 30, 90});
        ragdoll.push_back(
            {{side * 0.63f, 1.45f, 0}, 0.04f, 0.28f, 0, 2, first + 2, {side * -0.14f, 0, 0}, bend, -130, 0, 0});
    }
    std::vector<Rigidbody*> bodies;
    for (const Part& part : ragdoll) {
        GameObject& object = PhysicsWorld::Place(feet + part.position);
        PhysicsWorld::Add<CapsuleCollider>(
            object, {{"m_Radius", part.radius}, {"m_Height", part.height}, {"m_Direction", part.direction}});
        bodies.push_back(&PhysicsWorld::Add<Rigidbody>(object, {{"m_Mass", part.mass}}));
        if (part.parent < 0) continue;
        PhysicsWorld::Add<CharacterJoint>(object, {{"m_ConnectedBody", bodies[size_t(part.parent)]},
                                                   {"m_Anchor", {part.anchor.x, part.anchor.y, part.anchor.z}},
                                                   {"m_Axis", {part.axis.x, part.axis.y, part.axis.z}},
                                                   {"m_SwingAxis", {0, 0, 1}},
                                                   {"m_LowTwistLimit.limit", part.lowTwist},
                                                   {"m_HighTwistLimit.limit", part.highTwist},
                                                   {"m_Swing1Limit.limit", part.swing}});
    }
    return bodies;
}

TEST_F(Joints, TheDeadComeToRest) {
    Set(GetPhysicsManager(), {{"m_SleepVelocity", 0.15}});
    AddGround();
    std::vector<Rigidbody*> bodies;
    for (int i = 0; i < 36; ++i) {
        const std::vector<Rigidbody*> ragdoll = AddRagdoll({5 * float(i % 6), 0, 5 * float(i / 6)});
        ragdoll[1]->SetVelocity(RotateVector(TurnAbout({0, 1, 0}, 10 * float(i)), {0, 0, 1 + float(i % 5)}));
        for (size_t part = 1; part < ragdoll.size(); ++part)
            Set(*ragdoll[part]->GetGameObject()->FindComponent<CharacterJoint>(), {{"m_Swing2Limit.limit", 20}});
        bodies.insert(bodies.end(), ragdoll.begin(), ragdoll.end());
    }
    Run(8);
    EXPECT_LE(std::ranges::count_if(bodies, [](Rigidbody* body) { return !body->IsSleeping(); }), 55); // of 396
}

TEST_F(Joints, ElbowsAndKneesWithLittlePlayDoNotBendSideways) {
    constexpr float kPlay = 5; // degrees
    AddGround();
    std::vector<std::pair<Rigidbody*, Rigidbody*>> limbs;
    std::vector<Vector3f> axes;
    for (int i = 0; i < 12; ++i) {
        const std::vector<Rigidbody*> ragdoll = AddRagdoll({5 * float(i), 0, 0});
        ragdoll[1]->SetVelocity(RotateVector(TurnAbout({0, 1, 0}, 30 * float(i)), {0, 0, 3}));
        for (size_t part : {4, 6, 8, 10}) {
            Set(*ragdoll[part]->GetGameObject()->FindComponent<CharacterJoint>(),
                {{"m_Swing1Limit.limit", kPlay}, {"m_Swing2Limit.limit", kPlay}});
            limbs.push_back({ragdoll[part - 1], ragdoll[part]});
            axes.push_back(part % 4 ? Vector3f{0, 1, 0} : Vector3f{1, 0, 0});
        }
    }
    float widest = 0;
    for (int step = 0; step < 150; ++step) {
        Step();
        for (size_t i = 0; i < limbs.size(); ++i) {
            const Vector3f upper = RotateVector(limbs[i].first->GetRotation(), axes[i]);
            const Vector3f lower = RotateVector(limbs[i].second->GetRotation(), axes[i]);
            widest = std::max(widest, std::acos(std::min(Dot(upper, lower), 1.0f)) * 180 / kPi);
        }
    }
    EXPECT_LT(widest, 40);
}

TEST_F(Joints, APileOfRagdollsKeepsTogether) {
    Set(GetPhysicsManager(), {{"m_SleepVelocity", 0.15}});
    AddGround();
    std::vector<Rigidbody*> bodies;
    for (int i = 0; i < 12; ++i) {
        const Vector3f feet{0.3f * float(i % 3) + 0.07f * float(i % 5), 0.5f + 2 * float(i), 0.2f * float(i % 2)};
        for (Rigidbody* body : AddRagdoll(feet)) bodies.push_back(body);
    }
    float fastest = 0;
    for (int i = 0; i < 200; ++i) {
        Step();
        for (const Rigidbody* body : bodies) fastest = std::max(fastest, Magnitude(body->GetVelocity()));
    }
    EXPECT_LT(fastest, 35); // the last ragdoll hits the pile at 21 m/s
}

/// Returns how deep parts of different ragdolls are in each other, in metres.
static float GetDeepestOverlap(const std::vector<std::vector<Rigidbody*>>& ragdolls) {
    float deepest = 0;
    PhysicsKit::Penetration found;
    for (size_t i = 0; i < ragdolls.size(); ++i)
        for (const Rigidbody* part : ragdolls[i]) {
            const auto& collider = *part->GetGameObject()->FindComponent<CapsuleCollider>();
            const auto& capsule = std::get<PhysicsKit::CapsuleGeometry>(collider.GetShape()->GetDesc().geometry);
            const Vector3f middle = FromKit(collider.GetShape()->GetGlobalPose().position);
            const Quaternionf rotation = FromKit(collider.GetShape()->GetGlobalPose().rotation);
            const Vector3f half = RotateVector(rotation, {0, capsule.height / 2, 0});
            const PhysicsKit::Capsule placed{ToKit(middle - half), ToKit(middle + half), capsule.radius};
            for (size_t k = 0; k < i; ++k)
                for (const Rigidbody* other : ragdolls[k])
                    if (other->GetActor()->GetShapes()[0]->FindPenetration(placed, found))
                        deepest = std::max(deepest, found.depth);
        }
    return deepest;
}

TEST_F(Joints, RagdollsInANarrowPitDoNotSinkIntoEachOther) {
    constexpr float kWidth = 1.4f;
    AddGround();
    for (float side : {-0.5f, 0.5f}) {
        Add<BoxCollider>(Place({side * (kWidth + 1), 20, 0}), {{"m_Size", {1, 40, 6}}});
        Add<BoxCollider>(Place({0, 20, side * (kWidth + 1)}), {{"m_Size", {6, 40, 1}}});
    }
    std::vector<std::vector<Rigidbody*>> ragdolls;
    for (int i = 0; i < 15; ++i)
        ragdolls.push_back(AddRagdoll({0.1f * float(i % 3), 0.5f + 2 * float(i), 0.07f * float(i % 5)}));
    Run(3);
    for (int second = 0; second < 3; ++second) {
        Run(1);
        EXPECT_LT(GetDeepestOverlap(ragdolls), 0.07f) << second;
    }
}

TEST_F(Joints, ARagdollDoesNotBounceOffTheGround) {
    for (float height : {1.0f, 2.0f, 4.0f, 6.0f, 40.0f}) {
        AddGround();
        const std::vector<Rigidbody*> ragdoll = AddRagdoll({0, height, 0});
        for (Rigidbody* body : ragdoll) body->SetVelocity({0, 0, height / 20});
        const Rigidbody* chest = ragdoll[1];
        float fastestRise = 0;
        for (int i = 0; i < 250; ++i) {
            Step();
            fastestRise = std::max(fastestRise, chest->GetVelocity().y);
        }
        EXPECT_LT(fastestRise, 1) << height;
        DestroySceneObjects();
    }
}

TEST_F(Joints, ARagdollDoesNotBurstWhenAHandPressesItsHeadIntoAWall) {
    AddGround();
    Add<BoxCollider>(Place({0, 2, 2}), {{"m_Size", {6, 4, 2}}});
    const std::vector<Rigidbody*> ragdoll = AddRagdoll({});
    Rigidbody& hand = Add<Rigidbody>(Place(ragdoll[2]->GetPosition()), {{"m_IsKinematic", true}});
    Join<ConfigurableJoint>(*ragdoll[2],
                            {{"m_ConnectedBody", &hand}, {"m_XMotion", 0}, {"m_YMotion", 0}, {"m_ZMotion", 0}});
    float fastest = 0;
    for (int step = 0; step < 200; ++step) {
        hand.GetActor()->MoveGlobalPosition({0, 1.7f, std::min(0.01f * float(step), 1.2f)});
        Step();
        for (const Rigidbody* body : ragdoll) fastest = std::max(fastest, Magnitude(body->GetVelocity()));
    }
    EXPECT_LT(fastest, 50);
}

TEST_F(Joints, ARagdollThatAHandDragsOutOfAHeapDoesNotBendTheOthers) {
    AddGround();
    std::vector<std::vector<Rigidbody*>> ragdolls;
    for (int i = 0; i < 5; ++i) {
        ragdolls.push_back(AddRagdoll({0.1f * float(i), 2 * float(i), 0}));
        ragdolls.back()[1]->SetVelocity({0, 0, i % 2 ? 1.5f : -1.5f});
    }
    Run(4);
    Rigidbody& foot = *ragdolls[0][4];
    foot.SetIsKinematic(true);
    float widest = 0;
    for (int step = 0; step < 150; ++step) {
        foot.SetPosition(foot.GetPosition() + Vector3f{0.04f, step < 20 ? 0.02f : 0, 0});
        Step();
        for (size_t i = 1; i < ragdolls.size(); ++i) {
            const float cosine = std::abs(Dot(ragdolls[i][0]->GetRotation(), ragdolls[i][1]->GetRotation()));
            widest = std::max(widest, 2 * std::acos(std::min(cosine, 1.0f)) * 180 / kPi);
        }
    }
    EXPECT_LT(widest, 40); // between hip and chest
}

TEST_F(Joints, ALiftThatCrushesRagdollsDoesNotFlingTheirLimbs) {
    AddGround();
    std::vector<std::vector<Rigidbody*>> ragdolls;
    for (int i = 0; i < 6; ++i) {
        ragdolls.push_back(AddRagdoll({5 * float(i), 0, 0}));
        ragdolls.back()[1]->SetVelocity({0, 0, 1 + 0.2f * float(i)});
    }
    Run(4);
    Rigidbody& lift = Add<Rigidbody>(Place({10, 3, 2.5f}), {{"m_IsKinematic", true}});
    Add<BoxCollider>(*lift.GetGameObject(), {{"m_Size", {40, 0.2f, 4}}}); // above all but the feet
    float widest = 0;
    for (int step = 0; step < 400; ++step) {
        lift.GetActor()->MoveGlobalPosition({10, std::max(3 - 0.06f * float(step), 0.1f), 2.5f});
        Step();
        for (const std::vector<Rigidbody*>& ragdoll : ragdolls)
            for (const Rigidbody* part : ragdoll)
                widest = std::max(widest, Magnitude(part->GetPosition() - ragdoll[1]->GetPosition()));
    }
    EXPECT_LT(widest, 2.5f);
}

TEST_F(Joints, ACarThatRunsRagdollsOverDoesNotFlingTheirLimbs) {
    constexpr float kSpeed = 20;
    float fastest = 0;
    for (int i = 0; i < 40; ++i) {
        AddGround();
        Rigidbody& car = AddBody<BoxCollider>({-4 - 0.13f * float(i), 0.8f, 0.04f * float(i % 7) - 0.1f},
                                              {{"m_Mass", 1200}, {"m_UseGravity", false}});
        TransformOf(car).SetLocalScale({4, 1.2f, 1.8f});
        const std::vector<Rigidbody*> ragdoll = AddRagdoll({});
        ragdoll[1]->SetVelocity({0, 0, 0.5f + 0.1f * float(i % 8)});
        if (i % 2) Run(1.5f); // this one lies there
        for (int step = 0; step < 50; ++step) {
            car.SetVelocity({kSpeed, 0, 0});
            Step();
            for (const Rigidbody* part : ragdoll) fastest = std::max(fastest, Magnitude(part->GetVelocity()));
        }
        DestroySceneObjects();
    }
    EXPECT_LT(fastest, 3 * kSpeed);
}
