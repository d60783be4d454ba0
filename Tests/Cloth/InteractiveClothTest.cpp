/*
 * Drops, slides, inflates, tears and misconfigures cloth in a small physics world and compares the
 * result with hand-computed motion or with limits on it. Run advances seconds and Step counts
 * fixed steps, after which the tests read particles from the cloth's buffers or, for visibility,
 * from a draw. A sheet turned by 90 degrees lies level, and one at 0 stands upright. Reports left
 * by bad input are taken and matched.
 */
#include "Runtime/Cloth/ClothRenderer.h"
#include "Runtime/Transfer/ObjectBytes.h"
#include "Tests/Cloth/SheetTest.h"
#include "Tests/Support/CountAllocations.h"

TEST_F(Sheet, FallsFreelyAndDriftsWithTheWind) {
    auto& cloth = AddSheet({0, 10, 0}, 90, {{"m_ExternalAcceleration", {2, 0, 0}}});
    // In one second an acceleration of 2 moves the sheet 2 * 1 / 2 = 1 m along x, while gravity
    // takes it down by kGravity / 2.
    Run(1);
    EXPECT_THAT(BoundsOf(cloth).min, IsNear({1, 10 - kGravity / 2, 0}, 0.05f));
    EXPECT_THAT(AABB(BoundsOf(cloth)).extent, IsNear({1, 0, 1}, 0.01f));
}

TEST_F(Sheet, LiesOnTheGroundAsleepUntilThatGoes) {
    BoxCollider& ground = AddGround();
    auto& cloth = AddSheet({0, 20, 0}, 90);
    Run(4);
    EXPECT_NEAR(BoundsOf(cloth).min.y, 0.1f, 2e-3f);
    EXPECT_NEAR(BoundsOf(cloth).max.y, 0.1f, 2e-3f);
    EXPECT_TRUE(cloth.GetKitCloth()->IsSleeping());
    DestroyObjectChecked(&ground);
    // Nothing touches the cloth here, so it falls below -4 only if the loss of its ground wakes
    // it.
    Run(1);
    EXPECT_LT(BoundsOf(cloth).max.y, -4);
}

TEST_F(Sheet, SlidesDownASlopeAsCoulombSays) {
    AddGround(30);
    const Vector3f start = Vector3f{0, 0.866f, 0.5f} * 0.1f;
    auto& slick = AddSheet(start, 120, {{"m_Friction", 0.2f}});
    auto& rough = AddSheet(start, 120, {{"m_Friction", 0.7f}});
    Run(1);
    // Down the slope the pull is g * (sin 30 - friction * cos 30), so 0.2 leaves about 0.33 g, and
    // half of that is the way covered in one second. Dividing z by cos 30 gives distance along the
    // slope. A friction of 0.7 exceeds tan 30 = 0.577, so the rough sheet stays put.
    EXPECT_NEAR((BoundsOf(slick).min.z - start.z) / 0.866f, kGravity * (0.5f - 0.2f * 0.866f) / 2, 0.05f);
    EXPECT_NEAR(BoundsOf(rough).min.z, start.z, 0.01f);
}

TEST_F(Sheet, FoldsUpWhenItFallsOnItsEdge) {
    Add<BoxCollider>(Place({1000, -0.5f, 1000}), {{"m_Size", {9, 1, 9}}});
    auto& banner = AddSheet({1000, 1, 1000}, 0);
    Run(4);
    // The box's top is at y = 0 and the sheet is 2 m high, so a top edge below 1 proves that it
    // has not stayed upright.
    EXPECT_LT(BoundsOf(banner).max.y, 1);
}

TEST_F(Sheet, IsLitEvenlyIfItHasAFaceOnEitherSide) {
    Mesh& mesh = MakeGridMesh(9, 9);
    std::vector<uint32_t> triangles;
    for (uint32_t cell = 0; cell < 8 * 9; ++cell) {
        if (cell % 9 == 8) continue;
        // The last two triangles repeat the first two with a pair of corners swapped. Their
        // normals point the opposite way, so summing all four would give zero rather than a
        // direction.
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
    // Neighbours rest 2 / 8 = 0.25 m apart, so a pair closer than 0.18 m means that layers have
    // come together or cells were squeezed.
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
        // The cube has 24 vertices, four to a face. Those at one corner share a particle, but they
        // stay separate vertices when their u differs.
        EXPECT_EQ(buffers.remap.size(), withSeams ? 24u : 8u);
        auto cornerUs = [&] {
            std::vector<float> us;
            for (uint16_t vertex : buffers.indices) us.push_back(buffers.uv[0].at(vertex).x);
            return us;
        };
        const std::vector<float> before = cornerUs();
        // Each face supplies six corners in a row, so with seams corner 13 belongs to face 13 / 6
        // = 2, which is its u.
        for (size_t corner = 0; corner < before.size(); ++corner)
            EXPECT_EQ(before[corner],
                      withSeams ? float(corner / 6) : buffers.positions[buffers.particleIndices[corner]].x);
        Run(2);
        // The rest volume is 2 * 2 * 2 = 8, and pressure 1.5 makes it 12. The sum is signed, so a
        // balloon turned inside out would come out negative.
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
    // The grid alone has 62500 vertices, so spare room for torn ones ends at 65535, within the
    // range of the 16-bit indices.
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
    // With its renderer gone nothing can report the cloth as visible again, so it must not stay
    // suspended.
    EXPECT_FALSE(cloth.GetKitCloth()->IsSleeping());
}

TEST_F(Sheet, OnlyAnotherDensityOrTearabilityStartsItAnew) {
    auto& cloth = AddSheet({}, 90);
    auto restarts = [&](auto change) {
        Step(3);
        change();
        // Three steps have let the sheet sink, so a lowest point back at 0 means that the
        // simulation began again from the mesh.
        return BoundsOf(cloth).min.y > -1e-4f;
    };
    EXPECT_FALSE(restarts([&] { cloth.SetDensity(1); }));
    EXPECT_TRUE(restarts([&] { cloth.SetDensity(2); }));
    EXPECT_TRUE(restarts([&] { cloth.SetTearFactor(0.5f); }));
    // It could tear already at 0.5, so a new factor needs no restart.
    EXPECT_FALSE(restarts([&] { Set(cloth, {{"m_TearFactor", 2}}); }));
    EXPECT_TRUE(restarts([&] { Set(cloth, {{"m_Mesh", &MakeGridMesh()}}); }));

    Set(cloth, {{"m_Thickness", 0}, {"m_StretchingStiffness", 1.5f}, {"m_Friction", -1}});
    // The order counts here: friction -1 is reported first, then thickness 0, then stiffness 1.5.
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
        // A position of NaN fails this comparison too, so it catches bad numbers that reach the
        // body through the attachment.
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
    // The first steps let buffers grow to their lasting size, so that only the steady state is
    // counted.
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
    // The totals are 106 bytes for a sheet with one attachment and 68 for a SkinnedCloth. Adding,
    // dropping or resizing a stored field changes them, and data in the other layout would no
    // longer fit.
    EXPECT_EQ(sizeOf(AddSheet({}, 0, {{"m_AttachedColliders", {{&AddBar(0), true, true}}}})), kCloth + 8 + 28 + 4 + 10);
    EXPECT_EQ(sizeOf(*CreateObjectAsleep(ClassRegistry::NameToClassID("SkinnedCloth"))), kCloth + 8 + 4);
}
