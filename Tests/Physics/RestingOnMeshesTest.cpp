// What falls onto meshes and hulls, or rolls on them, and comes to rest there.
#include "Runtime/Physics/Colliders/CapsuleCollider.h"
#include "Runtime/Physics/Joints/HingeJoint.h"
#include "Tests/Physics/MeshColliderTest.h"

TEST_F(MeshColliders, HeapsOfDiceComeToRest) {
    AddFloor();
    std::vector<Rigidbody*> dice;
    for (int i = 0; i < 40; ++i) {
        GameObject& die = Place({10 + 0.011f * float(i % 3), 0.02f + 0.018f * float(i), 10 + 0.007f * float(i % 5)});
        die.GetTransform()->SetRotation(TurnAbout({0, 0, 1}, 17 * float(i)));
        Add<BoxCollider>(die, {{"m_Size", {0.016f, 0.016f, 0.016f}}});
        dice.push_back(&Add<Rigidbody>(die));
    }
    Run(12);
    EXPECT_TRUE(std::ranges::all_of(dice, [](Rigidbody* die) { return die->IsSleeping(); }));
}

TEST_F(MeshColliders, BarrelsGainNoSpeedWhileTheyRollOnABox) {
    constexpr float kRadius = 0.15f, kSpeed = 0.2f;
    AddGround();
    Mesh& mesh = MakeBarrel(kRadius);
    GameObject &hull = Place({0, kRadius, 0}), &capsule = Place({2, kRadius, 0});
    AddMesh(hull, mesh, true);
    Add<CapsuleCollider>(capsule, {{"m_Radius", kRadius}, {"m_Height", 4 * kRadius}, {"m_Direction", 0}});
    for (GameObject* barrel : {&hull, &capsule}) {
        Rigidbody& body = AddRollingBody(*barrel, kRadius, kSpeed);
        Run(5);
        EXPECT_LT(Magnitude(body.GetVelocity()), 1.3f * kSpeed);
    }
}

TEST_F(MeshColliders, ABarrelRollsOnOverItsEdges) {
    constexpr float kRadius = 0.35f, kSpeed = 2.4f;
    AddGround();
    GameObject& barrel = Place({0, kRadius, 0});
    AddMesh(barrel, MakeBarrel(kRadius, 16), true);
    Rigidbody& body = AddRollingBody(barrel, kRadius, kSpeed);
    Run(2);
    EXPECT_GT(body.GetPosition().z, 2.7f);
}

TEST_F(MeshColliders, FastBarrelsAndWheelsRollOnOverTheirEdges) {
    constexpr float kRadius = 0.35f, kSpeed = 8, kWidth = 0.2f;
    Set(GetPhysicsManager(), {{"m_MaxAngularVelocity", 50}});
    AddGround();
    Mesh& mesh = MakeBarrel(kRadius, 8);
    GameObject &barrel = Place({0, kRadius, 0}), &axle = Place({4, kRadius, 0});
    AddMesh(barrel, mesh, true);
    barrel.GetTransform()->SetLocalScale({kWidth, 1, 1});
    Add<BoxCollider>(axle, {{"m_Size", {1, 0.1f, 0.1f}}});
    Rigidbody &loose = AddRollingBody(barrel, kRadius, kSpeed), &driven = AddRollingBody(axle, kRadius, kSpeed);
    for (float side : {-1.0f, 1.0f}) {
        GameObject& wheel = Place({4 + side, kRadius, 0});
        AddMesh(wheel, mesh, true);
        wheel.GetTransform()->SetLocalScale({kWidth, 1, 1});
        AddRollingBody(wheel, kRadius, kSpeed);
        Add<Ulmar::HingeJoint>(wheel, {{"m_ConnectedBody", &driven}, {"m_Anchor", {0, 0, 0}}, {"m_Axis", {1, 0, 0}}});
    }
    Run(2);
    EXPECT_GT(loose.GetPosition().z, 12);
    EXPECT_GT(driven.GetPosition().z, 12);
}

TEST_F(MeshColliders, ALoadedBarrowStaysOnItsWheel) {
    constexpr float kRadius = 0.3f, kSpeed = 1.5f, kHeight = 0.5f;
    AddGround();
    GameObject &barrow = Place({0, kHeight, 0}), &wheel = Place({0, kRadius, 0.2f});
    Rigidbody& hand = Add<Rigidbody>(Place({0, 0.8f, -1}), {{"m_IsKinematic", true}});
    Add<BoxCollider>(barrow, {{"m_Size", {0.6f, 0.1f, 0.8f}}});
    Rigidbody& body = Add<Rigidbody>(barrow, {{"m_Mass", 50}});
    AddMesh(wheel, MakeBarrel(kRadius, 16), true);
    wheel.GetTransform()->SetLocalScale({0.1f, 1, 1});
    Add<Rigidbody>(wheel, {{"m_Mass", 3}});
    Add<Ulmar::HingeJoint>(barrow, {{"m_ConnectedBody", &hand}, {"m_Anchor", {0, 0.3f, -1}}, {"m_Axis", {1, 0, 0}}});
    Add<Ulmar::HingeJoint>(wheel, {{"m_ConnectedBody", &body}, {"m_Anchor", {0, 0, 0}}, {"m_Axis", {1, 0, 0}}});
    for (float height : {0.71f, 1.02f}) {
        GameObject& crate = Place({0, height, 0});
        Add<BoxCollider>(crate, {{"m_Size", {0.3f, 0.3f, 0.3f}}});
        Add<Rigidbody>(crate, {{"m_Mass", 20}});
    }
    for (int step = 0; step < 150; ++step) {
        TransformOf(hand).SetPosition(TransformOf(hand).GetPosition() + Vector3f{0, 0, kSpeed * kStep});
        Run(kStep);
    }
    EXPECT_NEAR(body.GetPosition().y, kHeight, 0.05f);
}

TEST_F(MeshColliders, ABarrelIsNotFlungOffAWideFloor) {
    constexpr float kRadius = 0.15f, kSpeed = 1;
    Add<BoxCollider>(Place({0, -0.5f, 0}), {{"m_Size", {200, 1, 30}}});
    GameObject& barrel = Place({-97, kRadius, -8});
    AddMesh(barrel, MakeBarrel(kRadius), true);
    Rigidbody& body = AddRollingBody(barrel, kRadius, kSpeed);
    Run(0.6f);
    EXPECT_LT(Magnitude(body.GetVelocity()), 2 * kSpeed);
}

TEST_F(MeshColliders, SmallCapsulesDoNotRollThroughAThinFloor) {
    constexpr float kRadius = 0.05f, kSpeed = 0.6f;
    constexpr int kRow = 12;
    Add<BoxCollider>(Place({0, -0.05f, 0}), {{"m_Size", {20, 0.1f, 30}}});
    std::vector<Rigidbody*> bodies;
    for (int i = 0; i < 25 * kRow; ++i) {
        const int row = i / kRow, column = i % kRow;
        GameObject& pill = Place({1.3f * float(column) - 8, kRadius, 0.8f * float(row) + 0.008f * float(column) - 12});
        Add<CapsuleCollider>(pill, {{"m_Radius", kRadius}, {"m_Height", 0.7f}, {"m_Direction", 0}});
        bodies.push_back(&AddRollingBody(pill, kRadius, kSpeed));
    }
    Run(3);
    for (Rigidbody* body : bodies) EXPECT_NEAR(body->GetPosition().y, kRadius, 0.01f);
}

TEST_F(MeshColliders, StopMarblesThatFallOnThem) {
    AddFloor();
    std::vector<Rigidbody*> marbles;
    for (int i = 0; i < 20; ++i) {
        marbles.push_back(&AddBody<SphereCollider>({0.55f + 0.4f * float(i), 1 + 0.01f * float(i), 3.3f}));
        TransformOf(*marbles.back()).SetLocalScale({0.1f, 0.1f, 0.1f});
    }
    Run(2);
    for (Rigidbody* marble : marbles) EXPECT_NEAR(marble->GetPosition().y, 0.05f, 0.01f);
}

TEST_F(MeshColliders, HoldPlanksAndCoinsThatTumbleOntoThem) {
    Mesh& coin = MakeBarrel(0.02f);
    for (const std::string_view ground : {"mesh", "table", "table that physics moves"}) {
        SCOPED_TRACE(ground);
        GameObject& table = Place({10, -0.02f, 10});
        if (ground == "mesh")
            AddFloor();
        else
            Add<BoxCollider>(table, {{"m_Size", {20, 0.04, 20}}});
        if (ground == "table that physics moves") Add<Rigidbody>(table, {{"m_Constraints", 126}});
        std::vector<Rigidbody*> bodies;
        for (int i = 0; i < 100; ++i) {
            GameObject& object = Place({2 + 1.5f * float(i % 10), 0.5f, 2 + 1.5f * float(i / 10)});
            object.GetTransform()->SetRotation(TurnAbout(Normalize(Vector3f{1, 2, 3}), 17 * float(i)));
            if (i % 2)
                AddMesh(object, coin, true).GetGameObject()->GetTransform()->SetLocalScale({1, 5, 5});
            else
                Add<BoxCollider>(object, {{"m_Size", {0.5, 0.04, 0.15}}});
            bodies.push_back(&Add<Rigidbody>(object));
            bodies.back()->SetVelocity({0, -float(i % 8), 0});
        }
        Run(1);
        for (Rigidbody* body : bodies) EXPECT_GT(body->GetPosition().y, 0);
        DestroySceneObjects();
    }
}

TEST_F(MeshColliders, APaneThatFallsOntoTwoTablesLiesOnThem) {
    for (float side : {-1.0f, 1.0f}) AddMesh(Place({side, -0.5f, 0}), MakeCube());
    for (float height : {0.1f, 0.5f, 1.5f}) {
        GameObject& pane = Place({0, height, 0});
        Add<BoxCollider>(pane, {{"m_Size", {1.5, 0.01, 0.8}}});
        Rigidbody& body = Add<Rigidbody>(pane);
        Run(2);
        EXPECT_NEAR(body.GetPosition().y, 0, 0.01f) << height;
        DestroyObjectChecked(&pane);
    }
}

TEST_F(MeshColliders, HoldAHeapOfTiles) {
    AddFloor();
    std::vector<Rigidbody*> tiles;
    for (int i = 0; i < 50; ++i) {
        tiles.push_back(&AddBody<BoxCollider>({10 + 0.01f * float(i % 7), 1, 10 + 0.01f * float(i % 5)}));
        TransformOf(*tiles.back()).SetLocalScale({0.2f, 0.01f, 0.2f});
        tiles.back()->SetRotation(TurnAbout(Normalize(Vector3f{1, 2, 3}), 11 * float(i)));
        Step(5);
    }
    Run(5);
    for (Rigidbody* tile : tiles) EXPECT_GT(tile->GetPosition().y, 0);
}

TEST_F(MeshColliders, LetPilesOfCoinsComeToRest) {
    Mesh& coin = MakeBarrel(0.1f);
    for (const bool isMesh : {false, true}) {
        SCOPED_TRACE(isMesh ? "on a mesh" : "on a box");
        if (isMesh)
            AddFloor();
        else
            AddGround();
        std::vector<Rigidbody*> coins;
        for (int i = 0; i < 120; ++i) {
            const Vector3f pile{3 + 3 * float(i % 5), 0, 5 + 8 * float(i / 5 % 2)};
            const int layer = i / 10;
            GameObject& object = Place(pile + Vector3f{0.03f * float(i % 7), 0.2f + 0.15f * float(layer), 0});
            object.GetTransform()->SetRotation(TurnAbout(Normalize(Vector3f{1, 2, 3}), 37 * float(i)));
            AddMesh(object, coin, true).GetGameObject()->GetTransform()->SetLocalScale({0.1f, 1, 1});
            coins.push_back(&Add<Rigidbody>(object));
        }
        Run(10);
        EXPECT_GT(std::ranges::count_if(coins, &Rigidbody::IsSleeping), 80);
        DestroySceneObjects();
    }
}

TEST_F(MeshColliders, HullsAndBallsDoNotSinkIntoWhatTheyLandOn) {
    AddGround();
    GameObject& crate = Place({0, 6.8f, 0});
    AddMesh(crate, MakeCube(), true);
    Rigidbody* bodies[] = {&Add<Rigidbody>(crate), &AddBody<SphereCollider>({3, 6.8f, 0})};
    for (int i = 0; i < 80; ++i) {
        Step();
        for (Rigidbody* body : bodies) EXPECT_GT(body->GetPosition().y, 0.49f) << i;
    }
}

TEST_F(MeshColliders, HoldLidsThatAreNotQuiteFlat) {
    AddGround();
    std::vector<Vector3f> corners;
    for (int i = 0; i < 48; ++i) {
        const float angle = ToKitAngle(360 * float(i / 2) / 24), height = 0.05f + 3e-5f * float(i * i % 7);
        corners.push_back({0.5f * std::sin(angle), i % 2 ? height : -height, 0.5f * std::cos(angle)});
    }
    Mesh& lid = *CreateObject<Mesh>();
    lid.SetVertices(corners);
    lid.SetTriangles(std::vector<uint32_t>{0, 16, 32});
    std::vector<Rigidbody*> lids;
    for (int i = 0; i < 10; ++i) {
        GameObject& object = Place({2 * float(i), 0.8f, 0});
        object.GetTransform()->SetRotation(TurnAbout(Normalize(Vector3f{1, 2, 3}), 37 * float(i)));
        AddMesh(object, lid, true);
        lids.push_back(&Add<Rigidbody>(object));
    }
    Run(4);
    for (Rigidbody* body : lids) EXPECT_GT(body->GetPosition().y, 0.04f);
}

TEST_F(MeshColliders, DoNotThrowUpWhatFallsOnAWideHull) {
    Mesh& cube = MakeCube();
    TransformOf(AddMesh(Place({0, -1, 0}), cube, true)).SetLocalScale({180, 2, 180});
    std::vector<Rigidbody*> stones;
    for (int i = 0; i < 400; ++i) {
        GameObject& object = Place({4 * float(i % 20) - 40, 1, 4 * float(i / 20) - 40});
        object.GetTransform()->SetLocalScale({0.1f, 0.07f, 0.05f});
        object.GetTransform()->SetRotation(TurnAbout(Normalize(Vector3f{1, 2, 3}), 37 * float(i)));
        AddMesh(object, cube, true);
        stones.push_back(&Add<Rigidbody>(object));
        stones.back()->SetAngularVelocity({float(i % 7), 0, float(i % 5)});
    }
    Run(1);
    for (Rigidbody* stone : stones) EXPECT_LT(stone->GetPosition().y, 0.2f);
}

TEST_F(MeshColliders, HullsDoNotSinkIntoAWideFloor) {
    Add<BoxCollider>(Place({0, -1, 0}), {{"m_Size", {500, 2, 500}}});
    std::vector<Rigidbody*> stones;
    for (int i = 0; i < 400; ++i) {
        GameObject& object = Place({4 * float(i % 20) - 40, 1.5f, 4 * float(i / 20) - 40});
        object.GetTransform()->SetRotation(TurnAbout(Normalize(Vector3f{1, 2, 3}), 37 * float(i)));
        AddMesh(object, MakeCube(), true);
        stones.push_back(&Add<Rigidbody>(object));
    }
    for (int step = 0; step < 100; ++step) {
        Step();
        for (const Rigidbody* stone : stones) ASSERT_GT(stone->GetPosition().y, 0.45f) << step;
    }
}

TEST_F(MeshColliders, CapsulesThatSlideAlongAConvexMeshDoNotSinkIn) {
    constexpr float kRadius = 0.1f;
    Set(GetPhysicsManager(), {{"m_DefaultMaterial", MakeIce()}});
    TransformOf(AddMesh(Place({0, -0.5f, 0}), MakeCube(), true)).SetLocalScale({16, 1, 4});
    GameObject& log = Place({-5, kRadius, 0});
    Add<CapsuleCollider>(log, {{"m_Radius", kRadius}, {"m_Height", 1.4f}, {"m_Direction", 0}});
    Rigidbody& body = Add<Rigidbody>(log);
    body.SetVelocity({3, 0, 0});
    Run(3);
    EXPECT_NEAR(body.GetPosition().y, kRadius, 0.01f);
}

TEST_F(MeshColliders, BooksThatFallFlatDoNotHangInTheAir) {
    TransformOf(AddMesh(Place({0, -0.5f, 0}), MakeCube())).SetLocalScale({4, 1, 4});
    for (int i = 0; i < 20; ++i) {
        const float height = 0.15f + 0.05f * float(i);
        const Rigidbody& book = AddBody<BoxCollider>({0.1f, height, 0.2f});
        TransformOf(book).SetLocalScale({0.3f, 0.015f, 0.3f});
        Run(std::sqrt(2 * height / kGravity) + 2 * kStep);
        EXPECT_LT(book.GetPosition().y, 0.01f) << height;
        DestroyObjectChecked(book.GetGameObject());
    }
}

TEST_F(MeshColliders, HoldBooksOnWhichDoorsFall) {
    AddFloor();
    std::vector<Rigidbody*> books;
    for (int i = 0; i < 25; ++i) {
        const Vector3f place{2 + 4 * float(i % 5), 0.015f, 2 + 4 * float(i / 5)};
        books.push_back(&AddBody<BoxCollider>(place));
        TransformOf(*books.back()).SetLocalScale({0.2f, 0.03f, 0.3f});
        Rigidbody& door = AddBody<BoxCollider>(place + Vector3f{0, 1.5f, 0}, {{"m_Mass", 20}});
        TransformOf(door).SetLocalScale({1, 0.05f, 2});
        door.SetRotation(TurnAbout({0, 0, 1}, 10 * float(i % 9)));
        door.SetVelocity({0, -10, 0});
    }
    Run(1);
    for (Rigidbody* book : books) EXPECT_GT(book->GetPosition().y, 0);
}

TEST_F(MeshColliders, HoldWhatIsPressedOntoThem) {
    AddFloor();
    Rigidbody& die = AddBody<BoxCollider>({10.2f, 0.05f, 10.3f});
    TransformOf(die).SetLocalScale({0.1f, 0.1f, 0.1f});
    Rigidbody& press = AddBody<BoxCollider>({10, 1.5f, 10}, {{"m_IsKinematic", true}});
    for (int step = -25; step <= 25; ++step) { // down and up again
        press.GetActor()->MoveGlobalPosition({10, 0.48f + 0.04f * float(std::abs(step)), 10});
        Step();
    }
    EXPECT_GT(die.GetPosition().y, 0);
}
