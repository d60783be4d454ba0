// Walls, steps, stairs and ditches of one mesh.
#include "Runtime/Math/Rand.h"
#include "Runtime/Physics/Colliders/CapsuleCollider.h"
#include "Tests/Physics/MeshColliderTest.h"

TEST_F(MeshColliders, ACrateDoesNotHopAtAHouseWithAnEdgeAlongTheGround) {
    Set(GetPhysicsManager(), {{"m_DefaultMaterial", MakeIce()}});
    AddGround();
    AddMesh(Place({-3, -1, 0}), MakeGridMesh(7, 5)); // one of its rows is below the ground
    Rigidbody& crate = AddBody<BoxCollider>({0.1f, 0.5f, -1});
    crate.SetVelocity({0, 0, 5});
    for (int step = 0; step < 20; ++step) {
        Step();
        EXPECT_LT(crate.GetVelocity().y, 0.1f) << step;
    }
}

TEST_F(MeshColliders, WhatSlidesAlongAWallOfTheSameMeshStaysOnTheGround) {
    AddMesh(Place(), MakeFloorAndWall());
    std::vector<Rigidbody*> crates;
    for (int i = 0; i < 20; ++i) {
        crates.push_back(&AddBody<BoxCollider>({-1.5f - 0.053f * float(i), 0.498f, 4 * float(i - 10)}));
        TransformOf(*crates.back()).SetRotation(TurnAbout({0, 1, 0}, 11.5f));
        crates.back()->SetVelocity({5, 0, 5});
    }
    for (int step = 0; step < 50; ++step) {
        Step();
        for (const Rigidbody* crate : crates) ASSERT_GT(crate->GetPosition().y, 0.46f);
    }
}

TEST_F(MeshColliders, AMarbleStaysInTheCornerOfALabyrinthThatAScriptTilts) {
    std::vector<Vector3f> corners = {{0, 0, 0}, {1, 0, 0}, {0, 0, 1}, {1, 0, 1}, {0, 1, 0}, {1, 1, 0}, {0, 1, 1}};
    for (Vector3f& corner : corners) corner -= {0.5f, 0, 0.5f};
    Mesh& labyrinth = *CreateObject<Mesh>(); // a floor and two walls
    labyrinth.SetVertices(corners);
    labyrinth.SetTriangles(std::vector<uint32_t>{0, 2, 3, 0, 3, 1, 0, 4, 6, 0, 6, 2, 0, 1, 5, 0, 5, 4});
    GameObject& board = Place();
    AddMesh(board, labyrinth);
    Rigidbody& marble = AddBody<SphereCollider>({-0.45f, 0.05f, -0.45f});
    TransformOf(marble).SetLocalScale({0.1f, 0.1f, 0.1f});
    for (int step = 0; step < 200; ++step) {
        const float degrees = 10 * std::sin(0.24f * float(step));
        board.GetTransform()->SetRotation(TurnAbout({1, 0, 0}, -degrees) * TurnAbout({0, 0, 1}, degrees));
        Step();
        ASSERT_GT(board.GetTransform()->InverseTransformPoint(marble.GetPosition()).y, 0.04f) << step;
    }
}

TEST_F(MeshColliders, CratesThatFallFlatStayFlat) {
    AddFloor();
    for (int i = 0; i < 24; ++i) {
        Rigidbody& crate = AddBody<BoxCollider>({8 + 0.13f * float(i), 8, 8 + 0.31f * float(i % 5)});
        TransformOf(crate).SetLocalScale({0.4f, 0.4f, 0.4f});
        Run(2);
        EXPECT_GT(RotateVector(crate.GetRotation(), {0, 1, 0}).y, 0.99f) << i;
        DestroyObjectChecked(crate.GetGameObject());
    }
}

TEST_F(MeshColliders, WhatLandsHalfOverTheRimOfAPlatformStaysThere) {
    TransformOf(AddMesh(Place({0, -0.5f, 0}), MakeCube())).SetLocalScale({4, 1, 4});
    GameObject& hull = Place({-1.9f, 1.5f, 0});
    AddMesh(hull, MakeCube(), true);
    Rigidbody* crates[] = {&AddBody<BoxCollider>({1.9f, 1.5f, 0}), &Add<Rigidbody>(hull)};
    Run(2);
    for (Rigidbody* crate : crates) EXPECT_NEAR(crate->GetPosition().y, 0.5f, 0.02f);
}

TEST_F(MeshColliders, AHeroWhoRunsAgainstADoorpostSlipsPast) {
    AddMesh(Place(), MakeCube());
    for (float overlap : {0.3f, 0.4f}) { // his middle is beside the post
        Rigidbody& hero =
            AddBody<CapsuleCollider>({-2, 0, 1 - overlap}, {{"m_Constraints", 112}, {"m_UseGravity", false}});
        hero.GetGameObject()->FindComponent<CapsuleCollider>()->SetMaterial(MakeIce());
        for (int i = 0; i < 150; ++i) {
            hero.SetVelocity({2, 0, 0});
            Step();
        }
        EXPECT_GT(hero.GetPosition().x, 1) << overlap;
        DestroyObjectChecked(hero.GetGameObject());
    }
}

TEST_F(MeshColliders, PlanksComeToRestOnStairs) {
    Set(GetPhysicsManager(), {{"m_SleepVelocity", 0.15}});
    std::vector<Vector3f> corners; // of each step's front and top
    std::vector<uint32_t> triangles;
    for (uint32_t i = 0; i < 30; ++i) {
        const float x = 0.3f * float(i / 2), y = 0.2f * float((i + 1) / 2);
        corners.insert(corners.end(), {{x, y, 0}, {x, y, 50}});
        if (i > 0) triangles.insert(triangles.end(), {2 * i - 2, 2 * i - 1, 2 * i, 2 * i, 2 * i - 1, 2 * i + 1});
    }
    Mesh& stairs = *CreateObject<Mesh>();
    stairs.SetVertices(corners);
    stairs.SetTriangles(triangles);
    AddMesh(Place(), stairs);
    std::vector<Rigidbody*> planks;
    for (int i = 0; i < 30; ++i) {
        planks.push_back(&AddBody<BoxCollider>({2, 2, 3 + 1.5f * float(i)}));
        TransformOf(*planks.back()).SetLocalScale({0.8f + 0.02f * float(i), 0.08f, 0.2f});
        TransformOf(*planks.back()).SetRotation(TurnAbout({0, 1, 0}, 5 * float(i)));
    }
    Run(6);
    EXPECT_LE(std::ranges::count_if(planks, [](Rigidbody* plank) { return !plank->IsSleeping(); }), 1);
}

TEST_F(MeshColliders, CratesDoNotSinkIntoTheSidesOfADitch) {
    const float sine = std::sin(ToKitAngle(35)), cosine = std::cos(ToKitAngle(35)); // of its slopes
    const float x = 10 * cosine, y = 10 * sine;
    Mesh& ditch = *CreateObject<Mesh>();
    ditch.SetVertices(std::vector<Vector3f>{{-x, y, 0}, {0, 0, 0}, {x, y, 0}, {-x, y, 100}, {0, 0, 100}, {x, y, 100}});
    ditch.SetTriangles(std::vector<uint32_t>{0, 3, 1, 1, 3, 4, 1, 4, 2, 2, 4, 5});
    AddMesh(Place(), ditch);
    Rand random(0);
    std::vector<Rigidbody*> crates;
    for (int i = 0; i < 60; ++i) {
        crates.push_back(&AddBody<BoxCollider>({random.NextFraction() - 0.5f, 2, 3 + 1.5f * float(i)}));
        TransformOf(*crates.back()).SetLocalScale({0.5f, 0.5f, 0.5f});
        const Vector3f axis{random.NextFraction() - 0.5f, random.NextFraction() - 0.5f, random.NextFraction() - 0.5f};
        TransformOf(*crates.back()).SetRotation(TurnAbout(Normalize(axis), 360 * random.NextFraction()));
        crates.back()->SetVelocity({4 * random.NextFraction() - 2, -5, 4 * random.NextFraction() - 2});
    }
    float least = 1; // height above the slopes
    for (int i = 0; i < 200; ++i) {
        Step();
        for (const Rigidbody* crate : crates)
            least = std::min(least, cosine * crate->GetPosition().y - sine * std::abs(crate->GetPosition().x));
    }
    EXPECT_GT(least, 0.15f);
}

TEST_F(MeshColliders, ASledgeGlidesUpAHillWithARoundFoot) {
    constexpr int kColumns = 8, kRows = 12;
    constexpr float kRadius = 5;
    PhysicMaterial* ice = MakeIce();
    Mesh& hill = MakeGridMesh(kColumns + 1, kRows + 1);
    std::vector<Vector3f> corners;
    for (int i = 0; i < (kColumns + 1) * (kRows + 1); ++i) {
        const float angle = ToKitAngle(6 * float(i / (kColumns + 1)));
        corners.push_back(
            {4 * float(i % (kColumns + 1) - kColumns / 2), kRadius * (1 - std::cos(angle)), kRadius * std::sin(angle)});
    }
    hill.SetVertices(corners);
    for (float speed = 10; speed < 30; ++speed) {
        AddMesh(Place(), hill);
        Add<BoxCollider>(Place({0, -1, -10}), {{"m_Size", {40, 2, 20}}});
        GameObject& object = Place({0.3f, 0.4f, -4});
        Add<BoxCollider>(object, {{"m_Size", {1.8f, 0.8f, 4.2f}}, {"m_Material", ice}});
        Rigidbody& sledge = Add<Rigidbody>(object);
        sledge.SetVelocity({0, 0, speed});
        Run(6 / speed);
        EXPECT_GT(Magnitude(sledge.GetVelocity()), 0.6f * speed) << speed;
        DestroySceneObjects();
    }
}

TEST_F(MeshColliders, KeepAFastBallAndASledgeInALooping) {
    constexpr int kSegments = 48;
    constexpr float kTrackRadius = 2, kHeight = 0.15f, kSpeed = 11;
    std::vector<Vector3f> corners;
    std::vector<uint32_t> triangles;
    for (uint32_t i = 0; i <= kSegments; ++i) {
        const float degrees = 360.0f * float(i) / kSegments;
        const Vector3f spoke = RotateVector(TurnAbout({1, 0, 0}, -degrees), {0, -kTrackRadius, 0});
        for (float x : {-1.5f, 1.5f}) corners.push_back({x, kTrackRadius + spoke.y, spoke.z});
        if (i < kSegments)
            for (uint32_t corner : {0, 2, 1, 1, 2, 3}) triangles.push_back(2 * i + corner);
    }
    Mesh& track = *CreateObject<Mesh>();
    track.SetVertices(corners);
    track.SetTriangles(triangles);
    AddMesh(Place(), track);

    Set(GetPhysicsManager(), {{"m_MaxAngularVelocity", 100}});
    Rigidbody& ball = AddBody<SphereCollider>({-0.8f, kHeight, 0}, {{"m_AngularDrag", 0}});
    Rigidbody& sledge = AddBody<BoxCollider>({0.8f, kHeight, 0});
    TransformOf(ball).SetLocalScale({2 * kHeight, 2 * kHeight, 2 * kHeight});
    TransformOf(sledge).SetLocalScale({0.4f, 2 * kHeight, 0.5f});
    sledge.GetGameObject()->FindComponent<Collider>()->SetMaterial(MakeIce());
    ball.SetAngularVelocity({kSpeed / kHeight, 0, 0});
    ball.SetVelocity({0, 0, kSpeed});
    sledge.SetVelocity({0, 0, kSpeed});
    Run(0.4f);
    for (auto [body, gravityShare] : {std::pair{&ball, 5.0f / 7}, {&sledge, 1.0f}}) {
        const float climb = body->GetPosition().y - kHeight;
        EXPECT_GT(climb, 2.4f);
        EXPECT_NEAR(Magnitude(body->GetVelocity()), std::sqrt(kSpeed * kSpeed - 2 * kGravity * gravityShare * climb),
                    1.5f);
    }
}

TEST_F(MeshColliders, HoldALightBoxUnderAHeavyOneAndStopItAtAKerb) {
    AddFloor();
    Rigidbody& light = AddBody<BoxCollider>({5, 1, 5});
    AddBody<BoxCollider>({5.3f, 2.2f, 5.3f}, {{"m_Mass", 50}});

    // A kerb 0.3 m high, from z = 12 on: its top face, and its side.
    for (float degrees : {90.0f, 0.0f}) {
        GameObject& face = Place({0, degrees == 0 ? -3.7f : 0.3f, 12});
        face.GetTransform()->SetRotation(TurnAbout({1, 0, 0}, degrees));
        AddMesh(face, MakeGridMesh(21, 5));
    }
    Rigidbody& pushed = AddBody<BoxCollider>({15.2f, 0.5f, 11}, {{"m_Constraints", 0x70}});
    for (int step = 0; step < 200; ++step) {
        pushed.AddForce({0, 0, 10}, Rigidbody::ForceMode::Force);
        Step();
    }
    EXPECT_NEAR(light.GetPosition().y, 0.5f, 0.02f);
    EXPECT_THAT(pushed.GetPosition(), IsNear({15.2f, 0.5f, 11.5f}, 0.03f));
}

TEST_F(MeshColliders, ACrateFallsBetweenWallsThatAreAsFarApartAsItIsWide) {
    AddGround();
    for (float z : {-1.0f, 1.0f}) {
        GameObject& wall = Place({0, 1, z});
        wall.GetTransform()->SetLocalScale({10, 2, 1});
        AddMesh(wall, MakeCube());
    }
    Rigidbody& crate = AddBody<BoxCollider>({1, 4, 0});
    Run(2);
    EXPECT_LT(crate.GetPosition().y, 1);
}
