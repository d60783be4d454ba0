#include "Runtime/Cloth/ClothRenderer.h"
#include "Runtime/Physics/CharacterController.h"
#include "Runtime/Transfer/ObjectBytes.h"
#include "Tests/Cloth/ClothTest.h"
#include "Tests/Support/CountAllocations.h"

using Ulmar::InteractiveCloth;

namespace {
struct Sheet : ClothTest {
    /// A sheet of 4 kg, 2 m square, with 8 x 8 cells. It extends along x and y, and is turned about x.
    static InteractiveCloth& AddSheet(const Vector3f& position, float degrees, StoredFields fields = {}) {
        GameObject& object = Place(position);
        object.GetTransform()->SetLocalScale({0.25f, 0.25f, 0.25f});
        object.GetTransform()->SetRotation(TurnAbout({1, 0, 0}, degrees));
        fields.insert(fields.begin(), {"m_Mesh", &MakeGridMesh(9, 9)});
        return Add<InteractiveCloth>(object, fields);
    }
    static BoxCollider& AddBar(float height) {
        return Add<BoxCollider>(Place({1, height, 0}), {{"m_Size", {3, 0.05f, 0.05f}}});
    }
    static BoxCollider& AddRail(float z, GameObject* carrier = nullptr) {
        return Add<BoxCollider>(Place({1, 0, z}, carrier), {{"m_Size", {3, 0.05f, 0.05f}}});
    }
    /// A sheet that lies level between rails at z = 0 and 2, and carries what falls into it.
    static InteractiveCloth& AddHammock(BoxCollider& near, BoxCollider& far) {
        return AddSheet(
            {}, 90,
            {{"m_CollisionResponse", 1}, {"m_AttachedColliders", {{&near, false, false}, {&far, false, false}}}});
    }
    /// A cube of side 2 whose faces have vertices of their own. With seams, each face has its own u.
    static Mesh& MakeCube(bool withSeams) {
        std::vector<Vector3f> positions;
        std::vector<Vector2f> uv;
        std::vector<uint32_t> triangles;
        for (uint32_t face = 0; face < 6; ++face) {
            const float side = face % 2 ? -1 : 1;
            const int axis = int(face / 2);
            for (auto [a, b] : {std::pair{-1.f, -1.f}, {1.f, -1.f}, {1.f, 1.f}, {-1.f, 1.f}}) {
                Vector3f& position = positions.emplace_back();
                position[axis] = side;
                position[(axis + 1) % 3] = a * side;
                position[(axis + 2) % 3] = b;
                uv.push_back({withSeams ? float(face) : position.x, 0});
            }
            for (uint32_t corner : {0, 1, 2, 0, 2, 3}) triangles.push_back(4 * face + corner);
        }
        Mesh& mesh = *CreateObject<Mesh>();
        mesh.SetVertices(positions);
        mesh.SetUv(0, uv);
        mesh.SetTriangles(triangles);
        mesh.RecalculateNormals();
        return mesh;
    }
    static MinMaxAABB BoundsOf(const InteractiveCloth& cloth) {
        MinMaxAABB box;
        for (size_t i = 0; i < cloth.GetKitCloth()->GetNumberOfParticles(); ++i)
            box.Encapsulate(FromKit(cloth.GetBuffers().positions[i]));
        return box;
    }
    static float VolumeOf(const InteractiveCloth& cloth) {
        const ClothBuffers& buffers = cloth.GetBuffers();
        auto corner = [&](size_t i) { return FromKit(buffers.positions[buffers.particleIndices[i]]); };
        float volume = 0;
        for (size_t i = 0; i < buffers.indices.size(); i += 3)
            volume += Dot(corner(i), Cross(corner(i + 1), corner(i + 2))) / 6;
        return volume;
    }
};
} // namespace

TEST_F(Sheet, FallsFreelyAndDriftsWithTheWind) {
    auto& cloth = AddSheet({0, 10, 0}, 90, {{"m_ExternalAcceleration", {2, 0, 0}}});
    Run(1);
    EXPECT_THAT(BoundsOf(cloth).min, IsNear({1, 10 - kGravity / 2, 0}, 0.05f));
    EXPECT_THAT(AABB(BoundsOf(cloth)).extent, IsNear({1, 0, 1}, 0.01f));
}

TEST_F(Sheet, HangsAtItsSizeOnAShipThatPopsUpFromNothing) {
    GameObject& ship = Place();
    Transform& root = *ship.GetTransform();
    BoxCollider& yard = AddRail(0, &ship);
    auto& flag = AddSheet({}, 180, {{"m_Damping", 0.5f}, {"m_AttachedColliders", {{&yard, false, false}}}});
    TransformOf(flag).SetParent(&root, SetParentMode::KeepLocalPose);
    root.SetLocalScale({});
    Step(5);
    for (float size = 0; size <= 2; size += 0.125f) {
        root.SetLocalScale({size, size, size});
        Step();
    }
    Run(3);
    EXPECT_THAT(BoundsOf(flag).min, IsNear({0, -4, 0}, 0.1f));
    EXPECT_THAT(BoundsOf(flag).max, IsNear({4, 0, 0}, 0.1f));
}

TEST_F(Sheet, LiesOnTheGroundAsleepUntilThatGoes) {
    BoxCollider& ground = AddGround();
    auto& cloth = AddSheet({0, 20, 0}, 90);
    Run(4);
    EXPECT_NEAR(BoundsOf(cloth).min.y, 0.1f, 2e-3f);
    EXPECT_NEAR(BoundsOf(cloth).max.y, 0.1f, 2e-3f);
    EXPECT_TRUE(cloth.GetKitCloth()->IsSleeping());
    DestroyObjectChecked(&ground);
    Run(1);
    EXPECT_LT(BoundsOf(cloth).max.y, -4);
}

TEST_F(Sheet, SlidesDownASlopeAsCoulombSays) {
    AddGround(30);
    const Vector3f start = Vector3f{0, 0.866f, 0.5f} * 0.1f;
    auto& slick = AddSheet(start, 120, {{"m_Friction", 0.2f}});
    auto& rough = AddSheet(start, 120, {{"m_Friction", 0.7f}});
    Run(1);
    EXPECT_NEAR((BoundsOf(slick).min.z - start.z) / 0.866f, kGravity * (0.5f - 0.2f * 0.866f) / 2, 0.05f);
    EXPECT_NEAR(BoundsOf(rough).min.z, start.z, 0.01f);
}

TEST_F(Sheet, HangsFromItsColliderFollowsItAndFallsWithoutIt) {
    BoxCollider& bar = AddBar(0);
    auto& cloth = AddSheet({}, 90, {{"m_Damping", 0.5f}, {"m_AttachedColliders", {{&bar, false, false}}}});
    Run(6);
    EXPECT_THAT(BoundsOf(cloth).min, IsNear({0, -2, 0}, 0.03f));
    EXPECT_TRUE(cloth.GetKitCloth()->IsSleeping());
    for (float i = 1; i <= 25; ++i) {
        TransformOf(bar).SetPosition({1, 0, i / 25});
        Step();
    }
    Run(6);
    EXPECT_THAT(BoundsOf(cloth).min, IsNear({0, -2, 1}, 0.03f));
    TransformOf(bar).SetPosition({51, 0, 1});
    Step();
    EXPECT_THAT(BoundsOf(cloth).min, IsNear({50, -2, 1}, 0.03f)) << "teleported";
    bar.SetEnabled(false);
    Run(2);
    EXPECT_LT(BoundsOf(cloth).max.y, -2);
}

TEST_F(Sheet, StaysOnAPoleThatAHeroWithABodyPicksUpAndDrops) {
    BoxCollider& pole = AddBar(2);
    auto& flag = AddSheet({}, 0, {{"m_AttachedColliders", {{&pole, false, false}}}});
    Rigidbody& hero = Add<Rigidbody>(Place({1, 1, 9}), {{"m_IsKinematic", true}});
    Step();
    for (bool isCarried : {true, false}) {
        TransformOf(pole).SetParent(isCarried ? &TransformOf(hero) : nullptr, SetParentMode::KeepWorldPose);
        TransformOf(pole).SetPosition({1, 2, isCarried ? 9.f : 20.f}); // on the hero's back, then on the goal
        Run(2);
        EXPECT_THAT(BoundsOf(flag).max, IsNear({2, 2, isCarried ? 9.f : 20.f}, 0.05f));
    }
    DestroyObjectChecked(&pole);
    FreeDestroyedObjects();
    AddBar(20); // may get the memory of the one that is gone
    Run(1);
    EXPECT_LT(BoundsOf(flag).max.y, -2);
}

TEST_F(Sheet, IsDrawnAtItsPoleBetweenTwoSteps) {
    BoxCollider& pole = AddBar(2);
    Rigidbody& ship = Add<Rigidbody>(Place({1, 2, 0}), {{"m_Interpolate", 1}, {"m_UseGravity", false}});
    BoxCollider& mast = Add<BoxCollider>(*ship.GetGameObject(), {{"m_Size", {3, 0.05f, 0.05f}}});
    ship.SetVelocity({0, 0, 10});
    std::vector<std::pair<ClothRenderer*, BoxCollider*>> flags;
    for (BoxCollider* holder : {&pole, &mast}) {
        auto& flag = AddSheet({}, 0, {{"m_AttachedColliders", {{holder, false, false}}}});
        flags.emplace_back(&Add<ClothRenderer>(*flag.GetGameObject()), holder);
    }
    Step();
    std::vector<float> distances;
    for (auto [flag, holder] : flags) {
        flag->UpdateRenderer();
        distances.push_back(flag->GetWorldAABB().center.z - TransformOf(*holder).GetPosition().z);
    }
    TransformOf(pole).SetPosition({1, 2, 0.1f}); // its hero runs on
    ship.InterpolatePose(0.005f);
    for (size_t i = 0; i < flags.size(); ++i) {
        auto [flag, holder] = flags[i];
        flag->UpdateRenderer();
        EXPECT_NEAR(flag->GetWorldAABB().center.z - TransformOf(*holder).GetPosition().z, distances[i], 1e-3f);
    }
}

TEST_F(Sheet, StaysOnItsRailWhenSomebodyPullsAtIt) {
    BoxCollider &hand = AddBar(0), &rail = AddBar(2);
    auto& curtain = AddSheet({}, 0, {{"m_AttachedColliders", {{&hand, false, false}, {&rail, false, false}}}});
    auto& renderer = Add<ClothRenderer>(*curtain.GetGameObject());
    Step();
    TransformOf(hand).SetPosition({1, 0, 0.3f});
    renderer.UpdateRenderer();
    EXPECT_NEAR(renderer.GetWorldAABB().center.z, 0, 1e-3f);
}

TEST_F(Sheet, HangsStillHoweverManyCellsItHas) {
    BoxCollider& rail = AddBar(10);
    TransformOf(rail).SetLocalScale({10, 1, 1});
    auto& curtain =
        AddSheet({}, 0, {{"m_Mesh", &MakeGridMesh(41, 41)}, {"m_AttachedColliders", {{&rail, false, false}}}});
    Run(4);
    EXPECT_THAT(BoundsOf(curtain).min, IsNear({0, 0, 0}, 0.2f));
    EXPECT_THAT(BoundsOf(curtain).max, IsNear({10, 10, 0}, 0.2f));
}

TEST_F(Sheet, HangsStillFromItsPoleInStillAir) {
    BoxCollider& pole = Add<BoxCollider>(Place(), {{"m_Size", {0.05f, 9, 0.05f}}});
    auto& flag = AddSheet({}, 0,
                          {{"m_BendingStiffness", 0.3f},
                           {"m_Damping", 0.05f},
                           {"m_Thickness", 0.05f},
                           {"m_AttachedColliders", {{&pole, false, false}}}});
    Run(30);
    EXPECT_TRUE(flag.GetKitCloth()->IsSleeping()) << "it whirls round the pole";
}

TEST_F(Sheet, HangsStillAsASkirt) {
    std::vector<Vector3f> positions;
    for (int vertex = 0; vertex < 9 * 21; ++vertex) {
        const float degrees = float(vertex % 21 % 20) * 18; // the last column meets the first
        const float row = float(vertex / 21);
        positions.push_back(RotateVector(TurnAbout({0, 1, 0}, degrees), {0.3f - 0.02f * row, 0.07f * row, 0}));
    }
    Mesh& mesh = MakeGridMesh(21, 9);
    mesh.SetVertices(positions);
    BoxCollider& waist = Add<BoxCollider>(Place({0, 0.56f, 0}), {{"m_Size", {1, 0.01f, 1}}});
    auto& skirt = Add<InteractiveCloth>(Place(), {{"m_Mesh", &mesh},
                                                  {"m_Damping", 0.3f},
                                                  {"m_Thickness", 0.02f},
                                                  {"m_AttachedColliders", {{&waist, false, false}}}});
    Run(10);
    EXPECT_TRUE(skirt.GetKitCloth()->IsSleeping()) << "it trembles";
}

TEST_F(Sheet, OfManyCellsHangsStillFromItsCorners) {
    auto addNail = [](float x) { return &Add<BoxCollider>(Place({x, 2, 0}), {{"m_Size", {0.1f, 0.1f, 0.1f}}}); };
    auto& banner = AddSheet({}, 0,
                            {{"m_Mesh", &MakeGridMesh(33, 33)},
                             {"m_Damping", 0.3f},
                             {"m_Thickness", 0.05f},
                             {"m_AttachedColliders", {{addNail(0), false, false}, {addNail(2), false, false}}}});
    TransformOf(banner).SetLocalScale({1 / 16.f, 1 / 16.f, 1});
    Run(10);
    EXPECT_TRUE(banner.GetKitCloth()->IsSleeping()) << "it shakes";
}

TEST_F(Sheet, IsAsElasticHoweverManyCellsItHas) {
    for (int cells : {8, 16, 32}) {
        BoxCollider& rail = AddBar(2);
        auto& curtain = AddSheet({}, 0,
                                 {{"m_Mesh", &MakeGridMesh(cells + 1, cells + 1)},
                                  {"m_Damping", 0.5f},
                                  {"m_StretchingStiffness", 0.2f},
                                  {"m_AttachedColliders", {{&rail, false, false}}}});
        TransformOf(curtain).SetLocalScale({2.f / float(cells), 2.f / float(cells), 1});
        Run(4);
        EXPECT_NEAR(BoundsOf(curtain).min.y, -0.35f, 0.05f) << cells;
        DestroyObjectChecked(curtain.GetGameObject());
        DestroyObjectChecked(rail.GetGameObject());
    }
}

TEST_F(Sheet, BlowsInABreezeFarFromTheOriginToo) {
    BoxCollider& bar = AddBar(2);
    TransformOf(bar).SetPosition({2001, 2, 2000});
    auto& flag = AddSheet({2000, 0, 2000}, 0,
                          {{"m_ExternalAcceleration", {0, 0, 3}}, {"m_AttachedColliders", {{&bar, false, false}}}});
    Run(1);
    EXPECT_GT(BoundsOf(flag).max.z, 2000.5f);
}

TEST_F(Sheet, GoesWhereItsColliderGoesWhileUnseen) {
    BoxCollider& bar = AddBar(2);
    auto& flag = AddSheet({}, 0, {{"m_AttachedColliders", {{&bar, false, false}}}});
    auto& renderer = Add<ClothRenderer>(*flag.GetGameObject());
    renderer.RendererBecameInvisible();
    for (float i = 1; i <= 50; ++i) {
        TransformOf(bar).SetPosition({1, 2, 0.1f * i});
        Step();
    }
    renderer.UpdateRenderer();
    EXPECT_THAT(renderer.GetWorldAABB().center, IsNear({1, 1, 5}, 0.05f));
}

TEST_F(Sheet, GivesWayToARunner) {
    BoxCollider& bar = AddBar(2);
    auto& curtain = AddSheet({}, 0, {{"m_AttachedColliders", {{&bar, false, false}}}});
    auto& runner = Add<CharacterController>(Place({1, 0.9f, -1}));
    for (int i = 0; i < 15; ++i) {
        runner.Move({0, 0, 0.16f});
        Step();
        const Vector3f chest = TransformOf(runner).GetPosition();
        for (const PhysicsKit::Vec3& particle : curtain.GetBuffers().positions)
            EXPECT_GT(Magnitude(FromKit(particle) - chest), 0.3f) << "inside the capsule";
    }
}

TEST_F(Sheet, StartsWhereAScriptPutsItOnceItIsMade) {
    auto& cloth = AddSheet({}, 0, {{"m_UseGravity", false}});
    auto& renderer = Add<ClothRenderer>(*cloth.GetGameObject());
    TransformOf(cloth).SetLocalPoseAndScale({7, 0, 0}, {}, {0.5f, 0.5f, 0.5f});
    renderer.UpdateRenderer();
    EXPECT_THAT(renderer.GetWorldAABB().center, IsNear({9, 2, 0}, 1e-3f));
    TransformOf(cloth).SetPosition({8, 0, 0});
    Step();
    TransformOf(cloth).SetPosition({9, 0, 0});
    Step();
    EXPECT_THAT(BoundsOf(cloth).min, IsNear({8, 0, 0}, 1e-3f));
}

TEST_F(Sheet, HangsOnACharacterThatWakesAfterIt) {
    GameObject& scene = Place();
    auto& wearer = Add<CharacterController>(Place({1, 0, 0}));
    auto& cape = AddSheet({}, 90, {{"m_AttachedColliders", {{&wearer, false, false}}}});
    TransformOf(cape).SetParent(scene.GetTransform(), SetParentMode::KeepWorldPose);
    TransformOf(wearer).SetParent(scene.GetTransform(), SetParentMode::KeepWorldPose);
    scene.SetActive(false);
    scene.SetActive(true);
    Run(2);
    EXPECT_GT(BoundsOf(cape).max.y, -0.1f);
}

TEST_F(Sheet, BendingStiffnessHoldsAnOverhangUp) {
    BoxCollider& clamp = Add<BoxCollider>(Place({1, 0, 0.6f}), {{"m_Size", {3, 0.05f, 1.3f}}});
    auto& limp = AddSheet({}, 90, {{"m_Damping", 1}, {"m_AttachedColliders", {{&clamp, false, false}}}});
    auto& stiff = AddSheet(
        {}, 90, {{"m_Damping", 1}, {"m_BendingStiffness", 1}, {"m_AttachedColliders", {{&clamp, false, false}}}});
    Run(3);
    EXPECT_GT(BoundsOf(stiff).min.y, BoundsOf(limp).min.y + 0.1f);
}

TEST_F(Sheet, CarriesABodyOnlyByATwoWayAttachment) {
    BoxCollider& bar = AddBar(2);
    for (float mass : {0.1f, 1.f, 20.f})
        for (bool twoWay : {true, false}) {
            SCOPED_TRACE(mass);
            BoxCollider& weight = AddBar(0);
            Add<Rigidbody>(*weight.GetGameObject(), {{"m_Mass", mass}});
            auto& cloth = AddSheet({}, 0,
                                   {{"m_AttachmentResponse", 1},
                                    {"m_AttachedColliders", {{&bar, false, false}, {&weight, twoWay, false}}}});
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
    EXPECT_NEAR(block.GetVelocity().y, -4 * kGravity / 404, 0.01f);
}

TEST_F(Sheet, CarriesALightCrateWhenItLiesOnTheGround) {
    AddGround();
    AddSheet({0, 0.02f, 0}, 90, {{"m_Thickness", 0.02f}, {"m_CollisionResponse", 1}});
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
        EXPECT_THAT(TransformOf(ball).GetPosition(), IsNear({0, 0.3f, 0}, 0.15f)) << mass;
        DestroyObjectChecked(rug.GetGameObject());
        DestroyObjectChecked(ball.GetGameObject());
    }
}

TEST_F(Sheet, IsAHammockForThreeCratesThatTouch) {
    AddHammock(AddRail(0), AddRail(2));
    std::vector<Rigidbody*> crates;
    for (float x : {0.6f, 1.f, 1.4f}) {
        crates.push_back(&AddBody<BoxCollider>({x, 0.4f, 1}, {{"m_Mass", 5}}));
        TransformOf(*crates.back()).SetLocalScale({0.39f, 0.4f, 0.4f});
    }
    Run(8);
    for (Rigidbody* crate : crates) EXPECT_GT(TransformOf(*crate).GetPosition().y, -1);
}

TEST_F(Sheet, StopsAFastBallLikeAGoalNet) {
    for (float distance : {3.f, 3.1f, 3.2f, 3.3f}) {
        BoxCollider& bar = AddBar(2);
        BoxCollider& foot = AddBar(0);
        auto& net = AddSheet(
            {}, 0,
            {{"m_CollisionResponse", 1}, {"m_AttachedColliders", {{&bar, false, false}, {&foot, false, false}}}});
        Rigidbody& ball = AddBody<SphereCollider>({1, 1.1f, -distance}, {{"m_Mass", 0.4f}});
        TransformOf(ball).SetLocalScale({0.22f, 0.22f, 0.22f});
        ball.SetVelocity({0, 1, 30});
        Run(0.5f);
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
            carrier.SetVelocity(velocity * std::min(time / 4, 1.0f));
            Step();
        }
        EXPECT_NEAR(TransformOf(crate).GetPosition().y, TransformOf(carrier).GetPosition().y + 0.5f, 0.2f);
        for (Component* used : std::initializer_list<Component*>{&net, &crate, &carrier})
            DestroyObjectChecked(used->GetGameObject());
    }
}

TEST_F(Sheet, LiesCloseOverTheCargoOfAFastTruck) {
    Rigidbody& truck = Add<Rigidbody>(Place(), {{"m_UseGravity", false}, {"m_Constraints", 112}});
    Add<BoxCollider>(Place({1, -0.5f, 1}, truck.GetGameObject()), {{"m_Size", {4, 1, 4}}});
    Add<BoxCollider>(Place({1, 0.25f, 1}, truck.GetGameObject()), {{"m_Size", {1, 0.5f, 1}}});
    auto& tarpaulin = AddSheet({0, 0.6f, 0}, 90, {{"m_Thickness", 0.05f}, {"m_Friction", 0.8f}});
    for (float speed = 0; speed < 20; speed += 0.05f) {
        truck.SetVelocity({0, 0, speed});
        Step();
    }
    EXPECT_NEAR(BoundsOf(tarpaulin).max.y, 0.53f, 0.05f);
}

TEST_F(Sheet, StaysOnTheCargoThatAScriptMovesInEachFrame) {
    constexpr float kFrame = 1 / 60.f;
    GameObject& truck = Place();
    Add<BoxCollider>(Place({0, -0.5f, 0}, &truck), {{"m_Size", {4, 1, 5}}});
    Add<BoxCollider>(Place({0, 0.3f, 0}, &truck), {{"m_Size", {1, 0.6f, 1.2f}}});
    auto& cover = AddSheet({-1, 0.7f, -1}, 90, {{"m_Thickness", 0.05f}, {"m_Friction", 0.8f}});
    Run(1);
    float way = 0;
    for (float time = 0, nextStep = 0; time < 8; time += kFrame) {
        for (; nextStep <= time; nextStep += kStep) Step();
        way += std::min(2 * time, 4.f) * kFrame;
        truck.GetTransform()->SetPosition({0, 0, way});
    }
    EXPECT_NEAR(AABB(BoundsOf(cover)).center.z, way, 0.4f);
}

TEST_F(Sheet, FillsInTheWindHoweverFastItsBoat) {
    for (float speed : {0.f, 20.f}) {
        Rigidbody& boat = Add<Rigidbody>(Place(), {{"m_UseGravity", false}, {"m_Constraints", 112}});
        auto addSpar = [&](float height) -> BoxCollider& {
            return Add<BoxCollider>(Place({1, height, 0}, boat.GetGameObject()), {{"m_Size", {3, 0.05f, 0.05f}}});
        };
        auto& sail = AddSheet({}, 0,
                              {{"m_Mesh", &MakeGridMesh(17, 17)},
                               {"m_Damping", 0.01f},
                               {"m_Thickness", 0.05f},
                               {"m_ExternalAcceleration", {0, 0, 10}},
                               {"m_AttachedColliders", {{&addSpar(0), false, false}, {&addSpar(2), false, false}}}});
        TransformOf(sail).SetLocalScale({0.125f, 0.125f, 0.125f});
        for (int i = 0; i < 300; ++i) {
            boat.SetVelocity({0, 0, speed});
            Step();
        }
        EXPECT_NEAR(AABB(BoundsOf(sail)).center.z - TransformOf(boat).GetPosition().z, 0.08f, 0.03f) << speed;
        DestroyObjectChecked(sail.GetGameObject());
        DestroyObjectChecked(boat.GetGameObject());
    }
}

TEST_F(Sheet, ATearableAttachmentLetsGoWhenItIsPulledAway) {
    for (const bool pullsUp : {false, true}) {
        BoxCollider& top = AddBar(2);
        BoxCollider& foot = AddBar(0);
        auto& cloth = AddSheet(
            {}, 0, {{"m_Damping", 1}, {"m_AttachedColliders", {{&top, false, pullsUp}, {&foot, false, !pullsUp}}}});
        for (float i = 0; i < 100; ++i) {
            TransformOf(pullsUp ? top : foot).SetPosition({1, pullsUp ? 2 + 0.02f * i : -0.02f * i, 0});
            Step();
        }
        Run(2);
        EXPECT_LT(AABB(BoundsOf(cloth)).extent.y, 1.1f) << "still strung out";
        EXPECT_FALSE(cloth.IsTorn());
        for (GameObject* used : {cloth.GetGameObject(), top.GetGameObject(), foot.GetGameObject()})
            DestroyObjectChecked(used);
    }
}

TEST_F(Sheet, FoldsUpWhenItFallsOnItsEdge) {
    Add<BoxCollider>(Place({1000, -0.5f, 1000}), {{"m_Size", {9, 1, 9}}});
    auto& banner = AddSheet({1000, 1, 1000}, 0);
    Run(4);
    EXPECT_LT(BoundsOf(banner).max.y, 1);
}

TEST_F(Sheet, IsLitEvenlyIfItHasAFaceOnEitherSide) {
    Mesh& mesh = MakeGridMesh(9, 9);
    std::vector<uint32_t> triangles;
    for (uint32_t cell = 0; cell < 8 * 9; ++cell) {
        if (cell % 9 == 8) continue;
        for (uint32_t corner : {0, 9, 10, 0, 10, 1, 0, 10, 9, 0, 1, 10}) triangles.push_back(cell + corner);
    }
    mesh.SetTriangles(triangles);
    auto& flag = AddSheet({}, 0, {{"m_Mesh", &mesh}});
    Step(5);
    for (const PhysicsKit::Vec3& normal : flag.GetBuffers().normals)
        EXPECT_THAT(FromKit(normal), IsNear({0, 0, -1}, 0.01f));
}

TEST_F(Sheet, SelfCollisionKeepsAHeapThick) {
    AddGround();
    auto closestPair = [](const InteractiveCloth& cloth) {
        const auto& positions = cloth.GetBuffers().positions;
        float closest = kInfinite;
        for (size_t a = 0; a < positions.size(); ++a)
            for (size_t b = 0; b < a; ++b)
                closest = std::min(closest, Magnitude(FromKit(positions[a]) - FromKit(positions[b])));
        return closest;
    };
    auto& thick = AddSheet({0, 1, 0}, 3, {{"m_SelfCollision", true}});
    auto& thin = AddSheet({0, 1, 0}, 3);
    Run(3);
    EXPECT_GT(closestPair(thick), 0.18f);
    EXPECT_LT(closestPair(thin), 0.18f);
}

TEST_F(Sheet, PressureDoesNotMakeItSpin) {
    auto& balloon =
        Add<InteractiveCloth>(Place(), {{"m_Mesh", &MakeCube(false)}, {"m_UseGravity", false}, {"m_Pressure", 1.5f}});
    Run(10);
    const auto before = balloon.GetBuffers().positions;
    Step();
    for (size_t i = 0; i < before.size(); ++i)
        EXPECT_THAT(FromKit(balloon.GetBuffers().positions[i]), IsNear(FromKit(before[i]), 0.01f));
}

TEST_F(Sheet, PressureSetsTheVolumeUntilItBursts) {
    for (bool withSeams : {false, true}) {
        GameObject& place = Place();
        if (withSeams) place.GetTransform()->SetLocalScale({-1, 1, 1}); // mirrored, it still faces outwards
        auto& balloon = Add<InteractiveCloth>(place, {{"m_Mesh", &MakeCube(withSeams)},
                                                      {"m_UseGravity", false},
                                                      {"m_Damping", 1},
                                                      {"m_StretchingStiffness", 0.01f},
                                                      {"m_Pressure", 1.5f},
                                                      {"m_TearFactor", 0.6f}});
        const ClothBuffers& buffers = balloon.GetBuffers();
        EXPECT_EQ(buffers.particleCount, 8u);
        EXPECT_EQ(buffers.remap.size(), withSeams ? 24u : 8u);
        auto cornerUs = [&] {
            std::vector<float> us;
            for (uint16_t vertex : buffers.indices) us.push_back(buffers.uv[0].at(vertex).x);
            return us;
        };
        const std::vector<float> before = cornerUs();
        for (size_t corner = 0; corner < before.size(); ++corner)
            EXPECT_EQ(before[corner],
                      withSeams ? float(corner / 6) : buffers.positions[buffers.particleIndices[corner]].x);
        Run(2);
        EXPECT_NEAR(VolumeOf(balloon), 12, 0.2f);
        EXPECT_FALSE(balloon.IsTorn());

        balloon.SetPressure(6);
        Run(2);
        EXPECT_TRUE(balloon.IsTorn());
        balloon.UpdateMeshFromSimulation();
        EXPECT_GT(buffers.particleCount, 8u);
        EXPECT_EQ(cornerUs(), before) << "each triangle keeps its texture";
        for (size_t corner = 0; corner < before.size(); ++corner)
            EXPECT_EQ(buffers.remap[buffers.indices[corner]], buffers.particleIndices[corner]);
    }
}

TEST_F(Sheet, TearingStopsWhereIndicesEnd) {
    ClothBuffers buffers;
    ASSERT_TRUE(buffers.Fill(MakeGridMesh(250, 250), false, 2));
    EXPECT_EQ(buffers.positions.size(), 65535u);
}

TEST_F(Sheet, StandsStillWhileDisabledOrUnseen) {
    auto& cloth = AddSheet({}, 90, {{"m_Enabled", false}});
    auto& renderer = Add<ClothRenderer>(*cloth.GetGameObject());
    auto falls = [&] {
        const float before = Draw(renderer).GetPosition(0).y;
        Step(3);
        return Draw(renderer).GetPosition(0).y < before;
    };
    EXPECT_FALSE(falls());
    cloth.SetEnabled(true);
    EXPECT_TRUE(falls());
    EXPECT_THAT(renderer.GetWorldAABB().GetMin(), IsNear(BoundsOf(cloth).min));
    renderer.RendererBecameInvisible();
    cloth.SetEnabled(false);
    cloth.SetEnabled(true);
    EXPECT_FALSE(falls());
    renderer.RendererBecameVisible();
    EXPECT_TRUE(falls());

    renderer.RendererBecameInvisible();
    DestroyObjectChecked(&renderer);
    EXPECT_FALSE(cloth.GetKitCloth()->IsSleeping());
}

TEST_F(Sheet, OnlyAnotherDensityOrTearabilityStartsItAnew) {
    auto& cloth = AddSheet({}, 90);
    auto restarts = [&](auto change) {
        Step(3);
        change();
        return BoundsOf(cloth).min.y > -1e-4f;
    };
    EXPECT_FALSE(restarts([&] { cloth.SetDensity(1); }));
    EXPECT_TRUE(restarts([&] { cloth.SetDensity(2); }));
    EXPECT_TRUE(restarts([&] { cloth.SetTearFactor(0.5f); }));
    EXPECT_FALSE(restarts([&] { Set(cloth, {{"m_TearFactor", 2}}); }));
    EXPECT_TRUE(restarts([&] { Set(cloth, {{"m_Mesh", &MakeGridMesh()}}); }));

    Set(cloth, {{"m_Thickness", 0}, {"m_StretchingStiffness", 1.5f}, {"m_Friction", -1}});
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("greater than or equal to 0"), HasSubstr("greater than 0"),
                                           HasSubstr("smaller than or equal to 1")));
}

TEST_F(Sheet, BrokenInputGetsOneReportAndSpoilsNoBody) {
    Rigidbody& body = AddBody<BoxCollider>({}, {{"m_UseGravity", false}});
    Collider* collider = body.GetGameObject()->FindComponent<BoxCollider>();
    Mesh& withNaN = MakeGridMesh();
    withNaN.GetChannel<Vector3f>(kShaderChannelVertex)[1].x = kNotANumber;
    Mesh& withoutNormals = MakeGridMesh();
    withoutNormals.SetNormals({});
    const std::pair<StoredField, const char*> cases[] = {
        {{"m_Thickness", 0}, "NxClothDesc is not valid"},
        {{"m_Density", -1}, "NxClothDesc is not valid"},
        {{"m_Damping", kNotANumber}, "NxClothDesc is not valid"},
        {{"m_Pressure", kInfinite}, "NxClothDesc is not valid"},
        {{"m_ExternalAcceleration", {kNotANumber, 0, 0}}, "acceleration"},
        {{"m_RandomAcceleration", {1e15f, 0, 0}}, "acceleration"},
        {{"m_Mesh", &withNaN}, "Failed cooking cloth"},
        {{"m_Mesh", &withoutNormals}, "Cloth simulation requires normals!"},
    };
    for (const auto& [field, report] : cases) {
        auto& cloth = AddSheet({}, 90, {field, {"m_AttachedColliders", {{collider, true, false}}}});
        Step(5);
        EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr(report))) << field.path;
        EXPECT_LT(Magnitude(TransformOf(body).GetPosition()), 5);
        DestroyObjectChecked(cloth.GetGameObject());
    }
}

TEST_F(Sheet, ASteadyStepAllocatesNothing) {
    AddGround();
    auto& cloth = AddSheet({0, 0.1f, 0}, 90,
                           {{"m_RandomAcceleration", {9, 0, 9}},
                            {"m_BendingStiffness", 0.5f},
                            {"m_SelfCollision", true},
                            {"m_TearFactor", 1}});
    auto step = [&] {
        cloth.FixedUpdate();
        GetPhysicsManager().Simulate();
        cloth.UpdateMeshFromSimulation();
    };
    for (int i = 0; i < 50; ++i) step();
    const long before = CountAllocations();
    for (int i = 0; i < 50; ++i) step();
    EXPECT_EQ(CountAllocations(), before);
}

TEST_F(Sheet, EachClassHasTheSizeThatFilesGiveIt) {
    auto sizeOf = [](Object& object) {
        SerializedBytes bytes;
        WriteObjectToVector(object, bytes);
        return bytes.size();
    };
    constexpr size_t kCloth = 8 + 4 + 16 + 4 + 24;
    EXPECT_EQ(sizeOf(AddSheet({}, 0, {{"m_AttachedColliders", {{&AddBar(0), true, true}}}})), kCloth + 8 + 28 + 4 + 10);
    EXPECT_EQ(sizeOf(*CreateObjectAsleep(ClassRegistry::NameToClassID("SkinnedCloth"))), kCloth + 8 + 4);
}
