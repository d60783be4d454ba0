/*
 * Builds small canvas scenes in a CanvasWorld, runs frames and checks what comes out: pixels,
 * world rectangles, render orders, and how often canvases were batched. Changes to a scene show up
 * in the pixels only after RunFrames, so most checks follow one. Positions count from the lower
 * left corner of a screen that is 400 by 300 unless a test sets another size. Tests of EachMode
 * repeat for several render modes, and those that provoke an error message collect it with
 * TakeReports.
 */
#include "Runtime/Screenshot/Screenshot.h"
#include "ScriptApi/Graphics/CanvasGroup.h"
#include "ScriptApi/Graphics/Mesh.h"
#include "ScriptApi/Graphics/Shader.h"
#include "ScriptApi/Object/RectTransformUtility.h"
#include "ScriptApi/Resources/Resources.h"
#include "ScriptApi/Services/Application.h"
#include "ScriptApi/UI/Controls/Button.h"
#include "ScriptApi/UI/GraphicRegistry.h"
#include "ScriptApi/UI/Mask.h"
#include "ScriptApi/UI/RawImage.h"
#include "ScriptApi/UI/Text/Text.h"
#include "Tests/Support/CountAllocations.h"
#include "Tests/Support/GLTesting.h"
#include "Tests/Support/Pictures.h"
#include "Tests/Support/TemporaryFolder.h"
#include "Tests/UI/Helpers.h"
#include <random>

namespace UlmarEngine::UI {

namespace {
// One run of the EachMode tests. The name becomes the end of the test's name, and the overlay mode
// appears twice, with different values of api.
struct Mode {
    const char* name;
    RenderMode mode;
    int api;
};
/// Tests that must give the same picture in all render modes.
struct EachMode : testing::TestWithParam<Mode> {
    // Has to stay above the canvas, since members are initialized in order and the world creates
    // the canvas.
    CanvasWorld world{{.api = GetParam().api}};
    Ref<Canvas> canvas = world.AddCanvas(GetParam().mode);
};

/// Stays over an enemy, as a damage number does.
class Follower : public ScriptBehaviour {
public:
    static void Describe(Description<Follower>& type) {
        type.Class<ScriptBehaviour>("Test.Follower");
        type.Method("LateUpdate", &Follower::LateUpdate);
    }

private:
    // This is a world position, so the expected rectangle doesn't depend on the canvas's place,
    // only on its scale: 20 by 20 around (120, 90) starts at (110, 80), and at half scale 10 by 10
    // starts at (115, 85).
    void LateUpdate() { transform()->SetPosition({120, 90, 0}); }
};

Ref<RawImage> AddTextured(CanvasWorld& world, const Rect& rect, const Ref<Texture>& texture,
                          const Ref<Component>& parent = nullptr) {
    const auto image = world.Add<RawImage>(rect, parent);
    image->SetTexture(texture);
    return image;
}
Ref<Texture2D> MakeRed() {
    return MakeTexture(2, 2, [](int, int) { return Color::red(); });
}
Ref<Texture2D> MakeGreen() {
    return MakeTexture(2, 2, [](int, int) { return Color::green(); });
}

// Only the first four vertices span a visible square of 10 by 10. The rest share the position of
// simpleVert and cover no area, so they use up vertex counts without changing the picture. At
// least four vertices are needed, because three are written by index.
Ref<CanvasRenderer> AddQuads(CanvasWorld& world, int vertexCount, const Ref<Texture>& texture) {
    const auto renderer = world.Add<CanvasRenderer>({0, 0, 0, 0});
    Array<UIVertex> vertices(size_t(vertexCount), UIVertex::simpleVert);
    vertices[1].position = {0, 10, 0};
    vertices[2].position = {10, 10, 0};
    vertices[3].position = {10, 0, 0};
    renderer->SetVertices(vertices, vertexCount);
    renderer->SetMaterial(Canvas::GetDefaultCanvasMaterial(), texture);
    return renderer;
}
} // namespace

INSTANTIATE_TEST_SUITE_P(Canvas, EachMode,
                         testing::Values(Mode{"Overlay", RenderMode::ScreenSpaceOverlay, 3},
                                         Mode{"OverlayES2", RenderMode::ScreenSpaceOverlay, 2},
                                         Mode{"Camera", RenderMode::ScreenSpaceCamera, 3},
                                         Mode{"World", RenderMode::WorldSpace, 3}),
                         [](const auto& info) { return info.param.name; });

TEST_P(EachMode, DrawsInHierarchyOrderAndFollowsChanges) {
    const auto red = AddTextured(world, {10, 10, 100, 100}, MakeRed(), canvas);
    const auto green = AddTextured(world, {50, 50, 100, 100}, MakeGreen(), canvas);
    world.RunFrames();
    EXPECT_EQ(world.GetColorAt({9, 9}), kBlack);
    EXPECT_EQ(world.GetColorAt({10, 10}), kRed);
    EXPECT_EQ(world.GetColorAt({60, 60}), kGreen);

    green->transform()->SetAsFirstSibling();
    world.RunFrames();
    EXPECT_EQ(world.GetColorAt({60, 60}), kRed);
    // Green is the first sibling now and takes depth 0.
    EXPECT_EQ(red->depth(), 1);

    RectOf(red)->SetAnchoredPosition({300, 200});
    world.RunFrames();
    EXPECT_EQ(world.GetColorAt({60, 60}), kGreen);
    EXPECT_EQ(world.GetColorAt({300, 200}), kRed);

    red->gameObject()->SetActive(false);
    Object::DestroyImmediate(green->gameObject());
    world.RunFrames();
    EXPECT_EQ(world.GetColorAt({60, 60}), kBlack);
    EXPECT_EQ(world.GetColorAt({300, 200}), kBlack);
    red->gameObject()->SetActive(true);
    world.RunFrames();
    EXPECT_EQ(world.GetColorAt({300, 200}), kRed);
}

TEST_P(EachMode, NestedMasksClipToTheirShapesAndLeaveNoTrace) {
    // The texture is opaque in its lower row and transparent in its upper one, so this mask lets
    // through only y below 100.
    const auto outer = AddTextured(world, {0, 0, 200, 200},
                                   MakeTexture(2, 2, [](int, int y) { return Color(1, 1, 1, y == 0); }), canvas);
    const auto outerMask = AddTo<Mask>(outer); // opaque only in its lower half
    const auto inner = world.AddImage({100, 0, 200, 200}, Color::white(), outer);
    const auto innerMask = AddTo<Mask>(inner);
    innerMask->SetShowMaskGraphic(false);
    // Covers x from 0 to 400 and y from 20 to 300. The inner mask leaves x from 100 to 300 and the
    // outer one x below 200 and y below 100, so red may show only in x 100 to 200 and y 20 to 100.
    world.AddImage({-100, 20, 400, 280}, Color::red(), inner);
    // Drawn after the inner mask was removed.
    const auto second = world.AddImage({0, 0, 400, 10}, Color::green(), outer);
    const auto later = world.AddImage({350, 0, 10, 10}, Color::black(), canvas);
    AddTo<Mask>(later);
    world.AddImage({-350, 50, 60, 10}, Color::green(), later); // shows up if the first mask left its stencil bit set
    world.RunFrames();
    EXPECT_EQ(world.GetColorAt({150, 50}), kRed);
    // The green child of the later mask covers this point too, at x 0 to 60 and y 50 to 60, but
    // lies outside its own mask.
    EXPECT_EQ(world.GetColorAt({50, 55}), kWhite);
    EXPECT_EQ(world.GetColorAt({150, 150}), kBlack);
    // Inside the inner mask but outside the outer one, so both must apply together.
    EXPECT_EQ(world.GetColorAt({250, 50}), kBlack);
    EXPECT_EQ(world.GetColorAt({150, 5}), kGreen);
    EXPECT_EQ(world.GetColorAt({250, 5}), kBlack);

    // Now the inner mask alone clips the red image, which reaches x 300 and y 200. The second
    // image isn't below any enabled mask, so it shows at its full width and returns to the shared
    // default material.
    outerMask->SetEnabled(false);
    world.RunFrames();
    EXPECT_EQ(world.GetColorAt({250, 150}), kRed);
    EXPECT_EQ(world.GetColorAt({350, 150}), kBlack);
    EXPECT_EQ(world.GetColorAt({320, 5}), kGreen);
    EXPECT_EQ(second->material(), Graphic::defaultGraphicMaterial());
}

TEST_P(EachMode, NestedCanvasesAreDrawnInTheirPlaces) {
    if (GetParam().mode != RenderMode::ScreenSpaceOverlay) { // a view in which the canvases' distances differ
        world.camera->SetOrthographic(false);
        world.camera->SetFieldOfView(90);
        // With a field of view of 90 degrees, half the view's height equals the distance, here
        // 150. The plane of the canvas therefore still fills the 300 pixels, and the positions
        // checked below hold in this view too.
        world.camera->transform()->SetPosition({200, 150, -150});
    }
    AddTextured(world, {0, 0, 100, 100}, MakeRed(), canvas);
    const auto first = world.Add<Canvas>({0, 0, 80, 80}, canvas); // has a greater depth in the batches than the second
    world.AddImage({0, 0, 80, 80}, Color::white(), first);
    const auto second = world.Add<Canvas>({160, 110, 80, 80}, canvas);
    const auto inSecond = world.AddImage({0, 0, 80, 80}, Color::white(), second);
    const auto top = AddTextured(world, {0, 0, 200, 40}, MakeGreen(), canvas);
    // Has the same texture as the image before it, which invites joining them, but must still be
    // drawn after the second canvas, whose lower left quarter it covers.
    AddTextured(world, {160, 110, 40, 40}, top->texture(), canvas);
    world.RunFrames();
    EXPECT_EQ(world.GetColorAt({90, 90}), kRed);
    EXPECT_EQ(world.GetColorAt({60, 60}), kWhite);
    EXPECT_EQ(world.GetColorAt({20, 20}), kGreen);
    EXPECT_EQ(world.GetColorAt({180, 130}), kGreen);
    EXPECT_EQ(world.GetColorAt({220, 170}), kWhite);
    // Depths run on through nested canvases: the red image has 0, the two white ones 1 and 2, and
    // the top one 3.
    EXPECT_EQ(inSecond->depth(), 2);
    EXPECT_EQ(top->depth(), 3);

    first->SetEnabled(false);
    world.RunFrames();
    EXPECT_EQ(world.GetColorAt({60, 60}), kRed);
    Object::DestroyImmediate(first); // its image now belongs to the parent canvas
    // With a sorting order of its own the second canvas leaves its place in the hierarchy and
    // rises above the green image that covered it.
    WriteFields(second, {{"m_OverrideSorting", true}, {"m_SortingOrder", 1}});
    world.RunFrames();
    EXPECT_EQ(world.GetColorAt({60, 60}), kWhite);
    EXPECT_EQ(world.GetColorAt({180, 130}), kWhite);
    // The red image, the two green ones and the image that the destroyed canvas left behind. The
    // one in the second canvas isn't counted here.
    EXPECT_EQ(GraphicRegistry::GetGraphicsForCanvas(canvas).Count(), 4); // so the image can be hit too
}

TEST_P(EachMode, ANestedCanvasKeepsItsPlaceWhereItDrawsBeyondItsRectangle) {
    AddTextured(world, {60, 10, 100, 100}, MakeRed(), canvas);
    // The canvas has no area at (200, 200), while the image two canvases down covers 10 to 90 on
    // both axes. Its place between red and green can be found only from what is drawn, not from
    // the canvas's rectangle.
    const auto nested = world.Add<Canvas>({200, 200, 0, 0}, canvas);
    const auto inNested = world.AddImage({-190, -190, 80, 80}, Color::white(), world.Add<Canvas>({}, nested));
    AddTextured(world, {10, 10, 40, 40}, MakeGreen(), canvas);
    world.RunFrames();
    EXPECT_EQ(world.GetColorAt({70, 70}), kWhite);
    EXPECT_EQ(world.GetColorAt({20, 20}), kGreen);

    const int builds = CountBatchBuilds(canvas);
    for (float x : {-160, -150, -160}) { // an animation batches the outer canvas again only where it is new
        RectOf(inNested)->SetAnchoredPosition({x, -150});
        world.RunFrames();
    }
    // The third position repeats the first. The three moves together may cost one build, not one
    // for each frame.
    EXPECT_EQ(CountBatchBuilds(canvas), builds + 1);
}

TEST_P(EachMode, SteadyFramesAndMovesOfTheCanvasBuildAndAllocateNothing) {
    // The integer division gives 25 rows of 40 images, which end at y 248 and so stay clear of the
    // nested canvas at y 280. They don't touch and look alike, so they fit into one draw call, and
    // the nested canvas adds the second.
    for (int i = 0; i < 1000; ++i) world.AddImage({float(i % 40 * 10), float(i / 40 * 10), 8, 8}, Color::red(), canvas);
    const auto nested = world.Add<Canvas>({0, 280, 20, 20}, canvas);
    const auto changing = world.AddImage({0, 0, 20, 20}, Color::red(), nested);
    world.RunFrames(3);
    const int builds = CountBatchBuilds(canvas);
    {
        GLCallCounter calls;
        world.RunFrames();
        EXPECT_EQ(calls.Count("DrawElements"), 2);
    }
    world.RunFrames();
    const long allocations = CountAllocations();
    world.RunFrames(3);
    EXPECT_EQ(CountAllocations(), allocations);

    changing->SetColor(Color::green());
    // Camera and canvas move to the same x and y, so a canvas in the world keeps its place in the
    // view and the pixel check below stays valid.
    world.camera->transform()->SetPosition({201.3f, 151.7f, -10});
    canvas->transform()->SetPosition({201.3f, 151.7f, 0});
    world.RunFrames(2);
    EXPECT_EQ(CountBatchBuilds(canvas), builds);
    // Counted since the canvas was created: one build for the first frames and one for the new
    // color.
    EXPECT_EQ(CountBatchBuilds(nested), 2);
    EXPECT_EQ(world.GetColorAt({10, 290}), kGreen);
}

TEST_P(EachMode, ALogCallbackMayDestroyTheCanvasThatIsBatching) {
    const Ref<CanvasRenderer> oversized = AddQuads(world, 4, MakeRed());
    // The count is raised before the renderer moves to the canvas under test, so that this canvas
    // is the one that meets the limit.
    SetVertexCount(oversized, 65536);
    oversized->transform()->SetParent(canvas->transform(), false);
    AddQuads(world, 4, MakeGreen())->transform()->SetParent(canvas->transform(), false);
    // Runs in the middle of batching. It destroys the canvas at work and creates another, so both
    // that canvas's data and the set of canvases change before the call returns.
    Application::RegisterLogCallback([crowded = canvas](const String&, const String&, LogType) {
        Object::DestroyImmediate(crowded->gameObject());
        New<GameObject>("Complaint")->AddComponent<Canvas>();
    });
    world.RunFrames(2);
    // Exactly one report is expected from two frames, since the canvas that caused it is gone by
    // the second.
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("Canvas element contains more than 65535 vertices")));
    // The reference is still held, but it tests as false once its object is destroyed.
    EXPECT_FALSE(canvas);
    for (const Ref<Object>& mesh : Resources::FindObjectsOfTypeAll(&TypeOf<Mesh>()))
        EXPECT_NE(mesh->name(), "BatchedMesh"); // left over from the destroyed canvas
}

TEST(Canvas, AChangedTextRebuildsOnlyItselfAndItsOwnCanvas) {
    CanvasWorld world;
    const auto nested = world.Add<Canvas>({0, 0, 100, 100});
    List<Ref<Text>> texts;
    for (const Ref<Canvas>& parent : {world.canvas, nested, nested}) {
        texts.Add(world.Add<Text>({0, 0, 100, 30}, parent));
        texts.back()->SetFont(Resources::GetBuiltinResource<Font>("Arial.ttf"));
        texts.back()->SetText("Ahoy");
    }
    world.RunFrames(2);
    int rebuilt = 0;
    // Registered after the first frames, so that the initial building of the texts isn't counted.
    for (const Ref<Text>& text : texts) text->RegisterDirtyVerticesCallback([&] { ++rebuilt; });
    const int rootBuilds = CountBatchBuilds(world.canvas), nestedBuilds = CountBatchBuilds(nested);
    // Uses only letters of the first text, so the font needs no new glyphs, whose arrival could
    // affect the other texts as well.
    texts[1]->SetText("hoy");
    world.RunFrames(2);
    EXPECT_EQ(rebuilt, 1);
    EXPECT_EQ(CountBatchBuilds(world.canvas), rootBuilds);
    EXPECT_EQ(CountBatchBuilds(nested), nestedBuilds + 1);
}

// After random changes, a tree of elements must look like a fresh copy of itself.
TEST(Canvas, LooksLikeAFreshCopyAfterRandomChanges) {
    constexpr int kHalf = 200, kHeight = 200, kMostElements = 12;
    // The left half shows the tree that is changed step by step, and the right half a copy made
    // just before the frame. State left over from earlier changes would show as a difference
    // between the halves.
    CanvasWorld world({.width = 2 * kHalf, .height = kHeight});
    const auto tree = world.AddRect({0, 0, kHalf, kHeight});
    const auto other = world.AddCanvas(RenderMode::ScreenSpaceOverlay);
    const Ref<Texture2D> textures[] = {MakeRed(), MakeGreen(), MakeTexture(2, 2)};
    std::mt19937 random(7);
    // The count must be positive, because it is used as a divisor. The fixed seed makes a failing
    // step repeatable.
    auto below = [&](int count) { return int(random() % unsigned(count)); };
    auto offset = [&] { return Vector2{float(below(21) - 10), float(below(21) - 10)}; };
    auto flip = [](const Ref<Behaviour>& behaviour) { behaviour->SetEnabled(!behaviour->enabled()); };

    List<Ref<RawImage>> elements;
    for (int step = 0; step < 1500; ++step) {
        // References to destroyed objects test as false. Destroying an element also takes its
        // children, so several can drop out at once.
        elements.RemoveAll([](const AnyRef& element) { return !element; });
        // The check for an empty list must come first, as it keeps a count of 0 away from the
        // divisor.
        const Ref<Transform> parent =
            elements.empty() || below(3) == 0 ? tree : elements[below(elements.Count())]->transform();
        // A list that lost elements gets one back before the next choice, so the list is never
        // empty when an element is picked below.
        if (elements.Count() < kMostElements) {
            // Sides are even numbers from 2 to 40. Children are anchored to the middle of their
            // parent, and half an even side is a whole number.
            elements.Add(AddTextured(world, {0, 0, float(2 + 2 * below(20)), float(2 + 2 * below(20))},
                                     textures[below(3)], parent));
            RectOf(elements.back())->SetAnchorMin({0.5f, 0.5f});
            RectOf(elements.back())->SetAnchorMax({0.5f, 0.5f});
            RectOf(elements.back())->SetAnchoredPosition(offset());
        }
        const Ref<RawImage> element = elements[below(elements.Count())];
        const Ref<GameObject> object = element->gameObject();
        const auto mask = element->GetComponent<Mask>();
        const auto canvas = element->GetComponent<Canvas>();
        const auto group = element->GetComponent<CanvasGroup>();
        switch (below(14)) {
        case 0: Object::DestroyImmediate(object); break;
        case 1: object->SetActive(below(3)); break;
        case 2: element->SetEnabled(below(3)); break;
        // The chosen parent can be the element itself or lie below it, so this also tries moves
        // that would close a loop.
        case 3: element->transform()->SetParent(parent, false); break;
        case 4: element->transform()->SetAsFirstSibling(); break;
        case 5: element->SetTexture(textures[below(3)]); break;
        case 6: mask ? flip(mask) : void(AddTo<Mask>(element)); break;
        case 7: canvas ? flip(canvas) : void(AddTo<Canvas>(element)); break;
        // Picks the canvas half of the time and the mask or the group a quarter each. The element
        // may lack the one picked, so null is passed here too.
        case 8: Object::DestroyImmediate(below(2) ? Ref<Object>(canvas) : below(2) ? Ref<Object>(mask) : group); break;
        case 9:
            WriteFields(group ? group : AddTo<CanvasGroup>(element),
                        {{"m_Alpha", below(3) / 2.0}, {"m_IgnoreParentGroups", below(2)}});
            break;
        case 10:
            // The step number gives each change a new sorting order. Canvases with equal orders
            // are ranked by which came first, and that could differ between the tree and its copy.
            if (canvas) WriteFields(canvas, {{"m_OverrideSorting", below(2)}, {"m_SortingOrder", step + 1}});
            break;
        default: RectOf(element)->SetAnchoredPosition(offset());
        }
        if (below(2)) continue; // lets several changes fall into one frame

        const auto copy = RectOf(Object::Instantiate(tree->gameObject())->transform());
        copy->SetParent(other->transform(), false);
        copy->SetAnchoredPosition(tree->anchoredPosition() + Vector2{kHalf, 0});
        world.RunFrames();
        const auto pixels = world.GetScreen().GetPixels();
        // A row has 400 pixels: 200 of the tree, then 200 of the copy, compared one by one.
        for (auto row = pixels.begin(); row != pixels.end(); row += 2 * kHalf)
            ASSERT_TRUE(std::equal(row, row + kHalf, row + kHalf)) << "after step " << step;
        // The copy must go before the next one is made, or both would be drawn in the right half.
        Object::DestroyImmediate(copy->gameObject());
    }
}

TEST(Canvas, CoversTheScreenOrItsCamerasView) {
    CanvasWorld world;
    world.canvas->SetScaleFactor(2);
    // At a scale of 2 the canvas needs only half the screen's size, 200 by 150, to cover 400 by
    // 300.
    EXPECT_THAT(world.root->sizeDelta(), IsAt(200, 150));
    EXPECT_EQ(GetWorldRect(world.root), (Rect{0, 0, 400, 300}));
    // Values that aren't finite are ignored and the scale stays at 2, whereas the zero below is
    // raised to a small positive scale.
    for (float nonsense : {NAN, INFINITY}) world.canvas->SetScaleFactor(nonsense);
    EXPECT_EQ(world.canvas->scaleFactor(), 2);
    world.canvas->SetScaleFactor(0);
    EXPECT_EQ(world.canvas->scaleFactor(), 1e-4f);

    const auto canvas = world.AddCanvas(RenderMode::ScreenSpaceCamera);
    world.AddImage({0, 0, 20, 20}, Color::red(), canvas);
    AddTo<Button>(world.AddImage({100, 0, 20, 20}, Color::black(), canvas))->onClick()->AddListener([&] {
        world.camera->SetOrthographic(false);
        world.camera->transform()->SetEulerAngles({20, 30, 40});
    });
    AddTo<Button>(world.AddImage({200, 0, 20, 20}, Color::black(), canvas))->onClick()->AddListener([&] {
        canvas->transform()->SetLocalScale(canvas->transform()->localScale() * 0.5f);
    });
    world.RunFrames();
    world.Tap({210, 10});
    // At half scale around the screen's center (200, 150), the red square moves from 0 to 20 on
    // both axes to x 100 to 110 and y 75 to 85.
    EXPECT_EQ(world.GetColorAt({105, 80}), kRed) << "a screen that pops up should show the scale that a script sets";
    // This frame gives the canvas its full size again, without which the next tap would miss the
    // button at x 100.
    world.RunFrames();
    world.Tap({110, 10});
    // The camera is now tilted and has a perspective view. The canvas must fit itself to it again,
    // so that the red square still ends at pixel 20.
    world.RunFrames();
    EXPECT_EQ(world.GetColorAt({19, 19}), kRed);
    EXPECT_EQ(world.GetColorAt({21, 21}), kBlack);
    // Writing to the transform would set this flag again, so it shows whether an idle frame leaves
    // the canvas alone.
    canvas->transform()->SetHasChanged(false);
    world.RunFrames();
    EXPECT_FALSE(canvas->transform()->hasChanged());

    Object::DestroyImmediate(world.camera);
    world.RunFrames();
    EXPECT_EQ(canvas->renderMode(), RenderMode::ScreenSpaceOverlay);
    EXPECT_EQ(GetWorldRect(canvas), (Rect{0, 0, 400, 300}));
}

TEST(Canvas, CoversTheScreenAsSoonAsAClickMakesIt) {
    CanvasWorld world;
    Ref<Canvas> popup;
    Ref<Follower> number;
    AddTo<Button>(world.AddImage({100, 100, 20, 20}))->onClick()->AddListener([&] {
        popup = AddTo<Canvas>(New<GameObject>("Popup")->AddComponent<RectTransform>());
        // The canvas is off while its mode is written, so that it is enabled with the final mode
        // and must find its place at that moment.
        popup->SetEnabled(false);
        SetFields(popup, {{"m_RenderMode", RenderMode::ScreenSpaceOverlay}});
        popup->SetEnabled(true);
        popup->transform()->SetLocalScale(Vector3::one() * 0.5f);
        number = world.Add<Follower>({0, 0, 20, 20}, popup);
    });
    world.RunFrames();
    world.Tap({110, 110});
    // Half of 400 by 300 around the center (200, 150) starts at (100, 75). The next frame sets the
    // full scale again.
    EXPECT_EQ(GetWorldRect(popup), (Rect{100, 75, 200, 150})) << "and at the scale from which it grows";
    EXPECT_EQ(GetWorldRect(number), (Rect{115, 85, 10, 10}));
    world.RunFrames();
    EXPECT_EQ(GetWorldRect(popup), (Rect{0, 0, 400, 300}));
}

TEST(Canvas, AMarkerIsOverItsTargetAsSoonAsItsCamerasScreenOpens) {
    CanvasWorld world;
    const Ref<Canvas> map = world.AddCanvas(RenderMode::ScreenSpaceCamera);
    const Ref<Follower> marker = world.Add<Follower>({0, 0, 20, 20}, map);
    map->gameObject()->SetActive(false);
    // The camera moves while the map is closed. If the canvas caught up only after the marker's
    // LateUpdate, it would carry the marker away from its target.
    world.camera->transform()->SetPosition(world.camera->transform()->position() + Vector3(50, 0, 0));
    AddTo<Button>(world.AddImage({100, 100, 20, 20}))->onClick()->AddListener([&] {
        map->gameObject()->SetActive(true);
    });
    world.RunFrames();
    world.Tap({110, 110});
    EXPECT_EQ(GetWorldRect(marker), (Rect{110, 80, 20, 20}));
}

TEST(Canvas, ASupersizedScreenshotShowsTheCamerasCanvas) {
    CanvasWorld world;
    world.AddImage({0, 0, 400, 300}, Color::red(), world.AddCanvas(RenderMode::ScreenSpaceCamera));
    const TemporaryFolder folder;
    const std::string path = folder / "canvas.png";
    // The order matters: the request comes before the frame, the picture is taken after it, and
    // the file is complete only once the store has been waited for.
    RequestScreenshot(path, 2);
    world.RunFrames();
    TakePendingScreenshot(); // done by the shell before it presents a frame
    WaitForScreenshotStore();
    const TestPicture picture = TestPicture::Load(path, 4, 4);
    // The third byte of each pixel holds red. Checking 16 points spread over the picture would
    // expose a canvas that fills only part of the enlarged image.
    for (size_t i = 0; i < 16; ++i) EXPECT_EQ(picture.bytes.at(4 * i + 2), 255) << i;
}

TEST(Canvas, OnlyOverlaysIgnoreWhatStandsInFrontOfThem) {
    CanvasWorld world({.pack = [](const Ref<RectTransform>& canvas) {
        // The cube has sides of 1, so at this scale it covers 0 to 100 on both axes, in front of
        // the canvas plane at z 0. The points at x 50 lie behind it and the one at x 150 beside
        // it.
        const auto wall = Place(canvas->parent(), "Wall", {50, 50, -5});
        wall->SetLocalScale({100, 100, 1});
        const auto paint = New<Material>(Shader::Find("Diffuse"));
        paint->SetColor(Color::black());
        AddComponent(wall, "MeshFilter", {{"m_Mesh", GetBuiltin("Mesh", "Cube.fbx")}});
        AddComponent(wall, "MeshRenderer", {{"m_Materials", FieldValue::List{paint}}});
    }});
    world.AddImage({0, 0, 200, 20}, Color::red(), world.AddCanvas(RenderMode::WorldSpace));
    world.AddImage({0, 50, 200, 20}, Color::green());
    world.RunFrames(2);
    EXPECT_EQ(world.GetColorAt({50, 10}), kBlack);
    EXPECT_EQ(world.GetColorAt({150, 10}), kRed);
    EXPECT_EQ(world.GetColorAt({50, 60}), kGreen);
}

TEST(Canvas, AskingForItsNearnessToNoCameraThrows) {
    CanvasWorld world;
    EXPECT_THROW(world.canvas->GetNearness(world.canvas->worldCamera()), NullReferenceException); // an overlay has none
}

TEST(Canvas, OverlaysAreOrderedWhateverElseIsListed) {
    CanvasWorld world;
    world.canvas->SetEnabled(false);
    const auto inWorld = world.AddCanvas(RenderMode::WorldSpace, {{"m_SortingOrder", 9}});
    const auto low = world.AddCanvas(RenderMode::ScreenSpaceOverlay, {{"m_SortingOrder", -1}});
    const auto high = world.AddCanvas(RenderMode::ScreenSpaceOverlay, {{"m_SortingOrder", 5}});
    const auto alsoHigh = world.AddCanvas(RenderMode::ScreenSpaceOverlay, {{"m_SortingOrder", 5}});
    // Enabled again after the others were added, so its place between the orders -1 and 5 can't
    // come from the order of arrival.
    world.canvas->SetEnabled(true);
    EXPECT_LT(low->renderOrder(), world.canvas->renderOrder());
    EXPECT_LT(world.canvas->renderOrder(), high->renderOrder());
    // Among equal sorting orders the canvas that was added first is drawn first.
    EXPECT_LT(high->renderOrder(), alsoHigh->renderOrder());
    WriteFields(low, {{"m_SortingOrder", 6}});
    EXPECT_GT(low->renderOrder(), alsoHigh->renderOrder());

    const auto nested = world.Add<Canvas>({}, inWorld);
    EXPECT_EQ(nested->renderOrder(), 5);
    WriteFields(nested, {{"m_OverrideSorting", true}});
    nested->transform()->SetParent(world.root); // from a world-space canvas to an overlay
    EXPECT_LT(nested->renderOrder(), high->renderOrder());
}

TEST(Canvas, TheNearestEnabledCanvasAboveIsTheParent) {
    CanvasWorld world;
    const auto middle = world.Add<Canvas>({0, 0, 100, 100}), inner = world.Add<Canvas>({0, 0, 100, 100}, middle);
    const auto image = world.AddImage({0, 0, 50, 50}, Color::red(), inner);
    middle->SetEnabled(false);
    // The middle canvas is disabled, so the scale passes to the root canvas. The image of 50 by 50
    // then reaches 100, which puts (90, 90) inside it.
    inner->SetScaleFactor(2);
    world.RunFrames();
    EXPECT_EQ(world.canvas->scaleFactor(), 2);
    EXPECT_EQ(world.GetColorAt({90, 90}), kRed);

    const auto other = world.AddCanvas(RenderMode::ScreenSpaceOverlay);
    image->SetColor(Color::green());
    image->transform()->SetParent(other->transform(), false);
    // The image left this branch just before, so destroying it must neither take the image along
    // nor leave it registered twice.
    Object::DestroyImmediate(middle->gameObject());
    world.RunFrames();
    EXPECT_EQ(world.GetColorAt({40, 40}), kGreen);
    EXPECT_EQ(GraphicRegistry::GetGraphicsForCanvas(other).Count(), 1);

    image->transform()->SetParent(nullptr);
    world.RunFrames();
    // Without a canvas above it the image has no depth, yet it still returns the last canvas it
    // belonged to.
    EXPECT_EQ(image->depth(), -1);
    EXPECT_EQ(image->canvas(), other);
    world.LoadLevel("Empty");
    world.RunFrames();
}

TEST(CanvasBatches, JoinLikeElementsUnlessAnotherLiesBetween) {
    CanvasWorld world;
    const Ref<Texture2D> textures[] = {MakeRed(), MakeGreen()};
    List<Ref<RawImage>> images;
    for (int i = 0; i < 40; ++i) images.Add(AddTextured(world, {float(i * 10), 0, 8, 8}, textures[i % 2]));
    world.RunFrames();
    EXPECT_EQ(CountBatches(world.canvas), 2);

    // Number 17 is green and 38 is red, so red, green and red are stacked on one spot. Neither red
    // image may be joined past the green one, and the last must stay on top.
    for (int i : {17, 38}) RectOf(images[i])->SetAnchoredPosition(RectOf(images[0])->anchoredPosition());
    world.RunFrames(); // batches: red, green, red, green; the overlapping images lie in different groups of the search
    EXPECT_EQ(CountBatches(world.canvas), 4);
    EXPECT_EQ(world.GetColorAt({4, 4}), kRed);
}

TEST(CanvasBatches, AreSplitAtTheLimitOf16BitIndices) {
    CanvasWorld world;
    const auto red = MakeRed();
    AddQuads(world, 36000, red);
    const auto top = AddQuads(world, 36000, MakeGreen());
    world.RunFrames();
    EXPECT_EQ(world.GetColorAt({5, 5}), kGreen);

    // Both now look alike and don't overlap, so only the limit keeps them apart: 36000 + 36000
    // vertices are more than a 16-bit index can reach.
    top->SetMaterial(Canvas::GetDefaultCanvasMaterial(), red);
    RectOf(top)->SetAnchoredPosition({100, 0});
    world.RunFrames();
    EXPECT_EQ(world.GetColorAt({5, 5}), kRed);
    EXPECT_EQ(world.GetColorAt({105, 5}), kRed);

    SetVertexCount(top, 65536);
    world.AddImage({20, 20, 10, 10});
    world.RunFrames();
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("Canvas element contains more than 65535 vertices")));
    // Only the oversized element is left out. The others on the same canvas are still drawn.
    EXPECT_EQ(world.GetColorAt({5, 5}), kRed);
    EXPECT_EQ(world.GetColorAt({25, 25}), kWhite);
}

TEST(CanvasRenderer, DropsIncompleteQuadsAndKeepsChangesWhileInactive) {
    CanvasWorld world;
    const auto red = MakeRed();
    // Seven vertices make one quad and leave three over. If these were kept, they would shift the
    // quads of the next renderer in a shared batch.
    const auto partial = AddQuads(world, 7, red);
    RectOf(AddQuads(world, 4, red))->SetAnchoredPosition({100, 0});
    world.RunFrames();
    // The two points lie on either side of the diagonal from the first vertex to the third, so
    // both halves of the quad are checked.
    EXPECT_EQ(world.GetColorAt({102, 8}), kRed);
    EXPECT_EQ(world.GetColorAt({108, 2}), kRed);

    partial->gameObject()->SetActive(false);
    partial->SetColor(Color::green());
    partial->SetMaterial(Canvas::GetDefaultCanvasMaterial(), nullptr);
    world.RunFrames();
    EXPECT_EQ(world.GetColorAt({5, 5}), kBlack);
    partial->gameObject()->SetActive(true);
    world.RunFrames();
    EXPECT_EQ(world.GetColorAt({5, 5}), kGreen);

    // A negative count leaves the renderer empty, whatever the array holds.
    partial->SetVertices(Array<UIVertex>(4), -4);
    world.RunFrames();
    EXPECT_EQ(world.GetColorAt({5, 5}), kBlack);
}

TEST(CanvasGroup, FadesWhatIsBelowIt) {
    CanvasWorld world;
    const auto outer = world.Add<CanvasGroup>({0, 0, 50, 50}), inner = world.Add<CanvasGroup>({0, 0, 50, 50}, outer);
    world.AddImage({0, 0, 50, 50}, Color::red(), inner);
    // Runs a frame before reading, so each call sees the latest changes. The lowest byte of a
    // pixel is red.
    auto red = [&] { return world.RunFrames(), float(world.GetColorAt({5, 5}) & 0xFF) / 255; };
    WriteFields(outer, {{"m_Alpha", 0.5f}});
    WriteFields(inner, {{"m_Alpha", 0.5f}});
    // Nested groups multiply: 0.5 * 0.5 = 0.25. Once the inner group ignores its parents, only its
    // own 0.5 remains.
    EXPECT_NEAR(red(), 0.25f, 0.01f);
    WriteFields(inner, {{"m_IgnoreParentGroups", true}});
    EXPECT_NEAR(red(), 0.5f, 0.01f);
    // A disabled group neither fades nor shields from its parents, so the outer alpha counts
    // again, and its 1.5 is limited to 1. The flag for interaction can still be read.
    WriteFields(inner, {{"m_Enabled", false}, {"m_Interactable", false}});
    WriteFields(outer, {{"m_Alpha", 1.5f}});
    EXPECT_EQ(red(), 1);
    EXPECT_FALSE(inner->interactable());

    const auto onCanvas = AddTo<CanvasGroup>(world.canvas);
    WriteFields(onCanvas, {{"m_Alpha", -0.2f}});
    EXPECT_EQ(red(), 0);
    // The negative alpha counts as 0, and elements that can't be seen don't produce a batch.
    EXPECT_EQ(CountBatches(world.canvas), 0);
    Object::DestroyImmediate(onCanvas);
    EXPECT_EQ(red(), 1);
}

TEST(Mask, SharesStencilMaterialsUntilTheLastUserGoes) {
    CanvasWorld world;
    Ref<Component> parent;
    // The second mask becomes a child of the first, since the parent is replaced in each round.
    for (int i = 0; i < 2; ++i) parent = AddTo<Mask>(world.AddImage({0, 0, 50, 50}, Color::white(), parent));
    const auto one = world.AddImage({0, 0, 9, 9}, Color::red(), parent),
               other = world.AddImage({20, 0, 9, 9}, Color::red(), parent);
    world.RunFrames();
    const Ref<Material> shared = one->material();
    EXPECT_EQ(shared, other->material());
    // Each of the two nested masks has its own stencil bit, and 1 + 2 = 3.
    EXPECT_EQ(shared->name(), "Stencil 3 (Default UI Material)");
    one->SetEnabled(false);
    world.RunFrames();
    EXPECT_TRUE(shared);
    other->SetEnabled(false);
    world.RunFrames();
    // The reference held here doesn't keep the material alive. It is destroyed when the second of
    // its two users is disabled.
    EXPECT_FALSE(shared);

    one->SetMaterial(New<Material>(Shader::Find("Sprites/Default")));
    one->SetEnabled(true);
    world.RunFrames();
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("can't be masked")));
}

} // namespace UlmarEngine::UI
