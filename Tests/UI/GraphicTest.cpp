/*
 * Checks what UI graphics put on screen: their vertices, pixels and hit tests, and the pool, set
 * and rebuild queue used alongside them. Most image tests call Show to set up one image, then
 * Build, which forces a canvas update and reads the vertices, or RunFrames, which draws so that
 * pixel colours can be read. A changed property reaches the vertices only through such an update.
 * Errors that the engine catches are collected with TakeReports.
 */
#include "ScriptApi/UI/CanvasUpdateRegistry.h"
#include "ScriptApi/UI/Effects/Outline.h"
#include "ScriptApi/UI/Effects/PositionAsUV1.h"
#include "ScriptApi/UI/Mask.h"
#include "ScriptApi/UI/RawImage.h"
#include "ScriptApi/UI/Utilities/ObjectPool.h"
#include "ScriptCore/File.h"
#include "Tests/Support/TemporaryFolder.h"
#include "Tests/UI/Helpers.h"

namespace UlmarEngine::UI {

namespace {
// Logs its name and stage, such as a0, before it runs the hook, so a stage is on record even if
// the hook throws.
class Rebuilt : public EventSystems::UIBehaviour, public ICanvasElement {
public:
    static void Describe(Description<Rebuilt>& type) { type.Class<UIBehaviour>("Rebuilt"); }
    std::function<void(CanvasUpdate)> then;

    void Rebuild(CanvasUpdate stage) override {
        g_Heard.push_back(name().Utf8() + std::to_string(int(stage)));
        if (then) then(stage);
    }
    Ref<Transform> transform() const override { return UIBehaviour::transform(); }
    bool IsDestroyed() const override { return UIBehaviour::IsDestroyed(); }
};

/// Show gives the image a local space from (0, 0) to its size.
struct ImageTest : testing::Test {
    CanvasWorld world;
    Ref<Image> image = world.AddImage({0, 0, 100, 100});

    // With pivot and position at zero, expected numbers are distances from the lower left corner.
    // Fill, aspect and threshold settings made earlier in a test stay in force.
    void Show(Image::Type type, Vector2 size, int spriteWidth, int spriteHeight, float border = 0) {
        RectOf(image)->SetPivot({0, 0});
        RectOf(image)->SetAnchoredPosition({0, 0});
        RectOf(image)->SetSizeDelta(size);
        image->SetType(type);
        image->SetSprite(PackSlicedSprite(MakeTexture(spriteWidth, spriteHeight), {border, border, border, border}));
    }
    List<UIVertex> Build() {
        Canvas::ForceUpdateCanvases();
        return GetVertices(image);
    }
    /// Returns the total area of all quads, by the shoelace formula.
    static float GetArea(const List<UIVertex>& vertices) {
        float area = 0;
        for (int i = 0; i < vertices.Count(); ++i) {
            // The next corner wraps within its own quad: i = 7 gives 4 + 8 % 4 = 4. Quads run
            // clockwise from the lower left, and the terms are ordered to make that positive.
            const Vector3 &a = vertices[i].position, &b = vertices[i / 4 * 4 + (i + 1) % 4].position;
            area += (b.x * a.y - a.x * b.y) / 2;
        }
        return area;
    }
};
} // namespace

TEST(ObjectPool, ADoubleReleaseGivesNoObjectTwoUsers) {
    CanvasWorld world;
    ObjectPool<int> pool(nullptr, nullptr);
    int &first = pool.Get(), &second = pool.Get();
    // The third release repeats the first. If the pool stored that element twice, the two Get
    // calls below would return the same object.
    for (int* element : {&first, &second, &first}) pool.Release(*element);
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("already released")));
    EXPECT_EQ(pool.countActive(), 0);
    EXPECT_NE(&pool.Get(), &pool.Get());
    EXPECT_EQ(pool.countAll(), 2);
}

TEST(IndexedSet, KeepsItsIndicesThroughEveryChange) {
    Collections::IndexedSet<int> set;
    auto check = [&](std::vector<int> expected) {
        EXPECT_EQ(set.AsList(), expected);
        for (int i = 0; i < set.Count(); ++i) EXPECT_EQ(set.IndexOf(set[i]), i);
    };
    // The second 2 is ignored as a duplicate. Remove then fills the gap with the last item instead
    // of shifting, so 1, 2, 3, 4 becomes 1, 4, 3.
    for (int item : {1, 2, 3, 4, 2}) set.Add(item);
    set.Remove(2);
    check({1, 4, 3});
    set.Set(0, 8);
    EXPECT_FALSE(set.Contains(1));
    set.Sort([](int a, int b) { return a - b; });
    check({3, 4, 8});
    set.RemoveAll([](int item) { return item % 2 == 0; });
    check({3});
    set.Clear();
    // Works only if Clear emptied the index too; a leftover entry would make 3 a duplicate.
    set.Add(3);
    check({3});
}

TEST(CanvasUpdateRegistry, RunsStageByStageOuterElementsFirst) {
    CanvasWorld world;
    const auto a = world.Add<Rebuilt>({}, nullptr, "a"), b = world.Add<Rebuilt>({}, a, "b");
    const auto gone = world.Add<Rebuilt>({}, b, "gone");
    // Registered inside out, with b twice and one element destroyed while queued. The log must
    // still show a before b, and b once per stage.
    for (const auto& element : {gone, b, a, b}) CanvasUpdateRegistry::RegisterCanvasElementForLayoutRebuild(element);
    Object::DestroyImmediate(gone);
    a->then = [&](CanvasUpdate stage) {
        // An update started inside an update must do nothing, or stages would be logged twice.
        Canvas::ForceUpdateCanvases();
        if (stage == CanvasUpdate::Layout) throw InvalidOperationException("out of order");
        // Stages 0 and 2 queue the graphic rebuild, which follows as a3 and a4. At stage 3 that
        // queue is already being worked through, so this call is refused with a report.
        if (stage != CanvasUpdate::LatePreRender) CanvasUpdateRegistry::RegisterCanvasElementForGraphicRebuild(a);
    };
    TakeHeard();
    world.RunFrames(2);
    EXPECT_THAT(TakeHeard(), ElementsAre("a0", "b0", "a1", "b1", "a2", "b2", "a3", "a4"));
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("out of order"), HasSubstr("can't be added")));
}

TEST(Graphic, MarksOnlyRealChangesAndFadesOnUnscaledTime) {
    CanvasWorld world;
    const auto image = world.AddImage({0, 0, 10, 10}, Color::red());
    int marks = 0;
    image->RegisterDirtyVerticesCallback([&] { ++marks; });
    image->SetColor(Color::red());
    image->SetFillAmount(7);
    EXPECT_EQ(marks, 0);

    Time::SetTimeScale(0);
    world.RunFrames(4);
    image->CrossFadeAlpha(0, 0.2f, true);
    world.RunFrames(4);
    const Color halfway = image->canvasRenderer()->GetColor();
    EXPECT_NEAR(halfway.a, 0.5f, 0.01f);
    EXPECT_EQ(halfway.r, 1);
    image->CrossFadeColor(Color::green(), 0, true, false); // replaces the fade, and keeps the alpha
    world.RunFrames(10);
    EXPECT_EQ(image->canvasRenderer()->GetColor(), Color(0, 1, 0, halfway.a));
    image->CrossFadeColor(Color::red(), 0.2f, false, false); // waits for the game to go on
    // The target is the colour already shown, so nothing needs animating, but the waiting fade to
    // red must still be cancelled.
    image->CrossFadeColor(image->canvasRenderer()->GetColor(), 0.2f, false, false);
    Time::SetTimeScale(1);
    world.RunFrames(10);
    EXPECT_EQ(image->canvasRenderer()->GetColor(), Color(0, 1, 0, halfway.a)) << "the first fade was called off";
    // Fades change the colour of the canvas renderer, not the vertices, so they ask for no
    // rebuild.
    EXPECT_EQ(marks, 0);

    RectOf(image)->SetSizeDelta({-1, 10});
    world.RunFrames();
    EXPECT_THAT(GetVertices(image), IsEmpty());
}

TEST_F(ImageTest, SimpleKeepsItsAspectAtThePivotAndKnowsItsSize) {
    Show(Image::Type::Simple, {100, 100}, 64, 32);
    RectOf(image)->SetPivot({0.5f, 1});
    // The 2 to 1 sprite is drawn 100 by 50. The pivot decides where the spare height goes: with y
    // at 1 the picture hugs the top, from -50 to 0.
    image->SetPreserveAspect(true);
    const auto quad = Build();
    EXPECT_THAT(quad[0].position, IsAt(-50, -50));
    EXPECT_THAT(quad[2].position, IsAt(50, 0));
    EXPECT_THAT(quad[1].uv0, IsAt(0, 1));
    world.canvas->SetReferencePixelsPerUnit(50);
    image->SetNativeSize();
    EXPECT_THAT(RectOf(image)->rect().size(), IsAt(32, 16));

    // An empty sprite rectangle has an aspect of 0 / 0, which must not reach the vertices as NaN.
    image->SetSprite(Sprite::Create(MakeTexture(4, 4), {0, 0, 0, 0}, {}, 100));
    for (const UIVertex& vertex : Build()) EXPECT_TRUE(std::isfinite(vertex.position.sqrMagnitude()));
}

TEST_F(ImageTest, SlicedBordersKeepTheirSizeUntilTheyMeet) {
    // Two borders of 30 fit the width of 100 but not the height of 40, so the vertical ones shrink
    // to 20 each. Only positions shrink; the UV of that corner stays at 30 / 64.
    Show(Image::Type::Sliced, {100, 40}, 64, 64, 30);
    auto vertices = Build();
    ASSERT_EQ(vertices.Count(), 36);
    EXPECT_THAT(vertices[2].position, IsAt(30, 20));
    EXPECT_THAT(vertices[2].uv0, IsAt(30 / 64.f, 30 / 64.f));
    EXPECT_THAT(vertices[32].position, IsAt(70, 20));
    EXPECT_EQ(image->preferredWidth(), 60);

    Show(Image::Type::Sliced, {100, 100}, 64, 64, 10);
    image->SetFillCenter(false);
    EXPECT_EQ(Build().Count(), 32);
    EXPECT_NEAR(GetArea(Build()), 100 * 100 - 80 * 80, 0.1f);
}

TEST_F(ImageTest, TilesAreCutAtTheEndAndLimitedInNumber) {
    // The inner 10 by 10 pixels are the tile, and 25 by 10 units lie between the borders. That
    // takes three centre tiles, 2 side pieces, 6 along bottom and top, and 4 corners. The third
    // tile starts at 3 + 20 = 23 and is cut to 5 units, so its UV ends at (3 + 5) / 16.
    Show(Image::Type::Tiled, {31, 16}, 16, 16, 3);
    auto vertices = Build();
    ASSERT_EQ(vertices.Count(), 4 * (3 + 2 + 6 + 4));
    EXPECT_THAT(vertices[8].position, IsAt(23, 3));
    EXPECT_THAT(vertices[10].position, IsAt(28, 13));
    EXPECT_THAT(vertices[10].uv0, IsAt(0.5f, 13 / 16.f));
    EXPECT_NEAR(GetArea(vertices), 31 * 16, 0.1f);

    // Tiles of 8 units would need 250 columns. Past the limit of 100 both axes are divided into
    // 100 parts, even though two rows would do.
    Show(Image::Type::Tiled, {2000, 10}, 8, 8);
    EXPECT_EQ(Build().Count(), 4 * 100 * 100);
    Show(Image::Type::Tiled, {8.000001f, 8}, 8, 8, 4); // no centre, and a tile smaller than the precision of a float
    EXPECT_LE(Build().Count(), 4 * (200 + 4));
}

TEST_F(ImageTest, RadialFillsSweepFromTheirOrigins) {
    using Method = Image::FillMethod;
    Show(Image::Type::Filled, {1, 1}, 4, 4);
    constexpr float t = 0.4142f; // tan(22.5 degrees)
    // A quarter of 90 degrees is 22.5. Clockwise from the lower left, the sweep starts at the left
    // edge and cuts the top at x = t, where the last two corners meet to leave a triangle.
    const struct {
        int origin;
        bool clockwise;
        Vector2 corners[4];
    } cases[] = {{0, true, {{0, 0}, {0, 1}, {t, 1}, {t, 1}}},
                 {0, false, {{0, 0}, {1, t}, {1, t}, {1, 0}}},
                 {1, true, {{1, 1 - t}, {0, 1}, {1, 1}, {1, 1 - t}}},
                 {2, true, {{1 - t, 0}, {1 - t, 0}, {1, 1}, {1, 0}}},
                 {3, true, {{0, 0}, {0, t}, {0, t}, {1, 0}}}};
    image->SetFillMethod(Method::Radial90);
    image->SetFillAmount(0.25f);
    for (const auto& [origin, clockwise, corners] : cases) {
        image->SetFillOrigin(origin);
        image->SetFillClockwise(clockwise);
        const auto quad = Build();
        for (int i = 0; i < 4; ++i) {
            EXPECT_THAT(quad[i].position, IsAt(corners[i].x, corners[i].y)) << origin << clockwise << i;
            EXPECT_THAT(quad[i].uv0, IsAt(corners[i].x, corners[i].y));
        }
    }

    // The covered area equals the fill amount for every origin, even an invalid one.
    for (auto [method, steps] :
         {std::pair{Method::Horizontal, 8}, {Method::Vertical, 8}, {Method::Radial180, 4}, {Method::Radial360, 8}})
        for (int origin : {0, 1, 2, 3, -7})
            for (int step = 0; step <= steps; ++step) {
                // The steps make radial sweeps stop on an edge or a diagonal, where area and angle
                // agree: one eighth of Radial360 is half a quadrant. Elsewhere they differ, as
                // 22.5 of 90 degrees covers t / 2 = 0.207 of a square.
                image->SetFillMethod(method);
                image->SetFillOrigin(origin);
                image->SetFillClockwise(step % 3);
                image->SetFillAmount(float(step) / float(steps));
                EXPECT_NEAR(GetArea(Build()), image->fillAmount(), 1e-4f) << int(method) << ' ' << origin;
            }

    Show(Image::Type::Filled, {100, 100}, 4, 4);
    // The method is still Radial360 from the loop above. The fill ends 135 degrees from the top,
    // so (90, 30) at about 117 degrees is covered and (60, 10) at about 166 is not.
    image->SetFillOrigin(int(Image::Origin360::Top));
    image->SetFillClockwise(true);
    image->SetFillAmount(0.375f);
    world.RunFrames();
    for (Vector2 swept : {Vector2{60, 90}, {90, 30}}) EXPECT_EQ(world.GetColorAt(swept), kWhite);
    for (Vector2 ahead : {Vector2{60, 10}, {40, 90}}) EXPECT_EQ(world.GetColorAt(ahead), kBlack);
}

TEST_F(ImageTest, ABorderFromAPictureFileStaysSharpWhereItIsSqueezed) {
    const TemporaryFolder folder;
    const std::string path = folder / "Plate.png";
    File::Replace(path,
                  MakeTexture(64, 64, [](int x, int) { return x < 4 ? Color::green() : Color::red(); })->EncodeToPNG());
    Show(Image::Type::Sliced, {40, 40}, 64, 64);
    image->SetSprite(PackSlicedSprite(path, {16, 16, 16, 16}));
    world.RunFrames();
    // Across, the border is drawn one to one, and x = 3 is the last green column. Upwards, 32
    // texels are squeezed into 40 - 2 * 16 = 8 units; a mip level picked for that would mix in
    // red.
    EXPECT_EQ(world.GetColorAt({3, 20}), kGreen);
}

TEST_F(ImageTest, APictureFileWhoseClearPixelsAreBlackHasNoDarkRim) {
    const TemporaryFolder folder;
    const std::string path = folder / "Disc.png";
    File::Replace(
        path, MakeTexture(2, 2, [](int x, int) { return x == 0 ? Color::white() : Color(0, 0, 0, 0); })->EncodeToPNG());
    Show(Image::Type::Simple, {100, 100}, 2, 2);
    image->SetSprite(PackSlicedSprite(path));
    world.RunFrames();
    // Blending in the black stored in the clear pixels would darken this one to about 0.5 * 0.5 of
    // white, or 64.
    EXPECT_NEAR(world.GetColorAt({50, 50}) & 0xFF, 128, 4); // half white, half the black behind it
}

TEST_F(ImageTest, TransparentPixelsCanLetHitsThrough) {
    Show(Image::Type::Sliced, {200, 100}, 8, 8);
    const auto texture = MakeTexture(16, 16, [](int x, int) { return Color(1, 1, 1, x < 4 ? 0.4f : 1); });
    image->SetSprite(nullptr);
    image->SetOverrideSprite(PackSlicedSprite(texture, {4, 4, 4, 4}));
    EXPECT_TRUE(image->Raycast({1, 50}, nullptr));
    image->SetEventAlphaThreshold(0.5f);
    EXPECT_FALSE(image->Raycast({1, 50}, nullptr));
    // When sliced, x = 30 lies past the border, in the solid centre. Drawn as Simple, it maps to
    // texel 30 / 200 * 16 = 2.4, whose alpha is 0.4.
    EXPECT_TRUE(image->Raycast({30, 50}, nullptr));
    image->SetType(Image::Type::Simple);
    EXPECT_FALSE(image->Raycast({30, 50}, nullptr));

    // Drops the readable copy of the pixels, so alpha can't be looked up; the image then reports
    // this and accepts the hit.
    texture->Apply(false, true);
    EXPECT_TRUE(image->Raycast({30, 50}, nullptr));
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("not readable")));
}

TEST_F(ImageTest, AStickerIsHitWhereItIsSeen) {
    // The right half is solid, but for clear margins that are trimmed.
    const auto texture = MakeTexture(64, 32, [](int x, int y) {
        const bool isSolid = x >= 32 && x < 48 && y >= 8 && y < 24;
        return Color(1, 1, 1, isSolid ? 1 : 0);
    });
    image->SetSprite(Sprite::Create(texture, {0, 0, 64, 32}, {0.5f, 0.5f}, 100));
    image->SetPreserveAspect(true);
    image->SetEventAlphaThreshold(0.5f);
    world.RunFrames();
    // The picture fills y from 25 to 75 at 100 / 64 units per texel, so its solid part spans 50 to
    // 75 across and 37.5 to 62.5 upwards. The drawn pixels are the reference.
    for (float x : {10, 30, 45, 55, 70, 80, 95})
        for (float y : {5, 30, 42, 58, 70, 95})
            EXPECT_EQ(image->Raycast({x, y}, nullptr), world.GetColorAt({x, y}) == kWhite) << x << ' ' << y;
    image->SetEventAlphaThreshold(0);
    EXPECT_TRUE(image->Raycast({10, 5}, nullptr));
    image->SetEventAlphaThreshold(0.5f);

    Show(Image::Type::Sliced, {100, 100}, 2, 2);
    const auto plate =
        PackSlicedSprite(MakeTexture(16, 16, [](int x, int) { return Color(1, 1, 1, x < 4 ? 0 : 1); }), {8, 8, 8, 8});
    image->SetSprite(plate);
    world.canvas->SetReferencePixelsPerUnit(400); // a border of 32 units
    // The border is drawn at 4 times its 8 texels, so x = 10 is texel 2.5, clear, and x = 20 is
    // texel 5, solid. A border of 8 units would make both solid.
    EXPECT_FALSE(image->Raycast({10, 50}, nullptr));
    EXPECT_TRUE(image->Raycast({20, 50}, nullptr));
}

TEST(Mask, KeepsTheKeywordsOfAMaterial) {
    CanvasWorld world;
    const auto image = world.AddImage({0, 0, 50, 50}, Color::red(), AddTo<Mask>(world.AddImage({0, 0, 50, 50})));
    const auto glowing = New<Material>(image->material());
    glowing->EnableKeyword("GLOW");
    image->SetMaterial(glowing);
    // Under a mask the getter returns a different material from the one set, so the keywords have
    // to be carried over.
    EXPECT_NE(image->material(), glowing);
    EXPECT_THAT(image->material()->shaderKeywords(), ElementsAre("GLOW"));
}

TEST(RawImage, OddSizesNarrowTheQuadAndEmptyOnesDont) {
    CanvasWorld world;
    const auto image = world.Add<RawImage>({0, 0, 100, 100});
    // The odd 63 is rounded up to 64 and the quad narrowed to match: 100 * 63 / 64 = 98.4375,
    // counted from -50.
    image->SetTexture(MakeTexture(63, 64));
    world.RunFrames();
    EXPECT_THAT(GetVertices(image)[2].position, IsAt(48.4375f, 50));
    image->SetUVRect({0.5f, 0, 0, 0.5f});
    world.RunFrames();
    EXPECT_THAT(GetVertices(image)[2].position, IsAt(50, 50));
    EXPECT_THAT(GetVertices(image)[2].uv0, IsAt(0.5f, 0.5f));
    image->SetTexture(MakeTexture(1, 1));
    image->SetUVRect({0, 0, 1, 1});
    world.RunFrames();
    EXPECT_THAT(GetVertices(image)[2].position, IsAt(0, 0));
}

TEST_F(ImageTest, EffectsWorkInComponentOrderWhileTheyAreEnabled) {
    image->SetColor({1, 1, 1, 128.5f / 255});
    const auto outline = AddTo<Outline>(image);
    outline->SetEffectDistance({1000, -5});
    // Added after the outline, so it sees the copies already moved. In the other order the five
    // quads would share the same uv1 values.
    AddTo<PositionAsUV1>(image);
    const auto vertices = Build();
    ASSERT_EQ(vertices.Count(), 20);
    const Vector2 offsets[] = {{600, -5}, {600, 5}, {-600, -5}, {-600, 5}, {0, 0}};
    for (int copy = 0; copy < 5; ++copy) {
        EXPECT_THAT(vertices[copy * 4].uv1, IsAt(offsets[copy].x - 50, offsets[copy].y - 50));
        // Alpha 128.5 becomes 128, not 129. The copies multiply it by 127 in whole numbers, which
        // gives 63.
        EXPECT_EQ(vertices[copy * 4].color.a, copy < 4 ? 127 * 128 / 255 : 128);
    }
    outline->SetEnabled(false);
    AddTo<Shadow>(image);
    EXPECT_EQ(Build().Count(), 8);
}

} // namespace UlmarEngine::UI
