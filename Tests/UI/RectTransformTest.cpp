#include "ScriptApi/Graphics/SpriteRenderer.h"
#include "ScriptApi/Object/RectTransformUtility.h"
#include "Tests/UI/Helpers.h"

namespace UlmarEngine::UI {

namespace {
class SizeListener : public EventSystems::UIBehaviour {
public:
    static void Describe(Description<SizeListener>& type) { type.Class<UIBehaviour>("SizeListener"); }
    std::function<void()> then;

private:
    void OnRectTransformDimensionsChange() override {
        g_Heard.push_back(name().Utf8());
        if (then) then();
    }
};

class Card : public EventSystems::UIBehaviour {
public:
    static void Describe(Description<Card>& type) { type.Class<UIBehaviour>("Card"); }

private:
    void OnTransformParentChanged() override {
        GetComponent<RectTransform>()->SetAnchoredPosition({});
        GetComponent<RectTransform>()->SetSizeDelta({50, 70});
    }
};

void Stretch(const Ref<RectTransform>& rect, float margin = 0) {
    rect->SetAnchorMin({0, 0});
    rect->SetAnchorMax({1, 1});
    rect->SetAnchoredPosition({0, 0});
    rect->SetSizeDelta({-2 * margin, -2 * margin});
}
} // namespace

TEST(RectTransform, TakesThePlaceOfATransformAndFitsASprite) {
    CanvasWorld world;
    const auto plain = New<GameObject>("Plain");
    plain->transform()->SetLocalPosition({3, 4, 5});
    const auto rect = plain->AddComponent<RectTransform>();
    EXPECT_EQ(rect->rect(), (Rect{-50, -50, 100, 100}));
    EXPECT_THAT(rect->anchoredPosition(), IsAt(3, 4));
    EXPECT_EQ(rect->localPosition(), (Vector3{3, 4, 5}));

    const auto renderer = New<GameObject>("Sprite")->AddComponent<SpriteRenderer>();
    renderer->SetSprite(Sprite::Create(MakeTexture(32, 16), {0, 0, 32, 16}, {0.25f, 1}, 8));
    EXPECT_EQ(AddTo<RectTransform>(renderer)->rect(), (Rect{-1, -2, 4, 2}));
}

TEST(RectTransform, SnapsIntoItsSlotAsItHearsOfItsNewParent) {
    CanvasWorld world;
    const auto slot = world.Add<SizeListener>({200, 100, 60, 80}, nullptr, "slot");
    const auto card = world.Add<Card>({10, 10, 20, 20}, nullptr, "card");
    card->transform()->SetParent(slot->transform());
    EXPECT_EQ(RectOf(card)->anchoredPosition(), Vector2());
    EXPECT_EQ(RectOf(card)->sizeDelta(), (Vector2{50, 70}));
}

TEST(RectTransform, NotifiesResizedRectanglesDeepestFirst) {
    CanvasWorld world;
    const auto outer = world.Add<SizeListener>({0, 0, 200, 100}, nullptr, "outer");
    const auto inner = world.Add<SizeListener>({}, outer, "inner"), core = world.Add<SizeListener>({}, inner, "core");
    const auto fixed = world.Add<SizeListener>({0, 0, 10, 10}, outer, "fixed");
    Stretch(RectOf(inner), 10);
    Stretch(RectOf(core));
    EXPECT_EQ(GetWorldRect(core), (Rect{10, 10, 180, 80}));
    TakeHeard();

    RectOf(outer)->SetAnchoredPosition({1234.567f, 0.1f});
    RectOf(outer)->SetSizeDelta({200.00005f, 100});
    EXPECT_THAT(TakeHeard(), IsEmpty());
    RectOf(outer)->SetSizeDelta({300, 100});
    EXPECT_THAT(TakeHeard(), ElementsAre("core", "inner", "outer"));

    Stretch(RectOf(fixed));
    TakeHeard();
    core->then = [&] { Object::DestroyImmediate(fixed->gameObject()); };
    RectOf(outer)->SetSizeDelta({200, 100});
    EXPECT_THAT(TakeHeard(), ElementsAre("core", "inner", "outer"));
}

TEST(RectTransform, OnlyWritesToTheLocalPositionMoveTheAnchoredPosition) {
    CanvasWorld world;
    const auto parent = world.AddRect({0, 0, 10000, 100}), child = world.AddRect({0, 0, 0.2f, 10}, parent);
    const Vector2 before = child->anchoredPosition();
    parent->SetLocalPosition({7, 7, 0});
    parent->SetLocalScale({3, 3, 3});
    child->SetAsFirstSibling();
    EXPECT_TRUE(child->anchoredPosition().Equals(before));

    child->SetLocalPosition(child->localPosition() + Vector3{8, -2, 1});
    EXPECT_THAT(child->anchoredPosition(), IsAt(before.x + 8, before.y - 2));
    EXPECT_EQ(child->localPosition().z, 1);
}

TEST(RectTransform, KeepsItsPlaceAndItsChildrenUnderANewParent) {
    CanvasWorld world;
    const auto small = world.AddRect({10, 10, 100, 50}), large = world.AddRect({100, 100, 300, 200});
    const auto moved = world.AddRect({}, small), child = world.AddRect({}, moved);
    Stretch(moved, 5);
    Stretch(child, 5);
    moved->SetParent(large, true);
    EXPECT_EQ(GetWorldRect(moved), (Rect{15, 15, 90, 40}));
    EXPECT_EQ(GetWorldRect(child), (Rect{20, 20, 80, 30}));

    world.canvas->SetScaleFactor(2);
    const Rect scaled = GetWorldRect(child);
    moved->SetParent(nullptr, true);
    EXPECT_EQ(GetWorldRect(child), scaled);

    moved->SetParent(small, false);
    EXPECT_THAT(moved->rect().size(), IsAt(190, 90));
}

TEST(RectTransformUtility, ContainsPointsOfTurnedRectanglesAndTheirEdges) {
    CanvasWorld world;
    const auto rect = world.AddRect({100, 100, 100, 20});
    auto contains = [&](Vector2 point, Ref<Camera> camera = nullptr) {
        return RectTransformUtility::RectangleContainsScreenPoint(rect, point, camera);
    };
    for (Vector2 inside : {Vector2{150, 110}, {100, 100}, {200, 120}, {150, 120}}) EXPECT_TRUE(contains(inside));
    for (Vector2 outside : {Vector2{99, 110}, {201, 120}, {150, 121}, {50, 100}}) EXPECT_FALSE(contains(outside));
    rect->SetLocalRotation(Quaternion::Euler(0, 0, 45));
    for (Ref<Camera> camera : {Ref<Camera>(), world.camera}) {
        EXPECT_TRUE(contains({180, 140}, camera));
        EXPECT_FALSE(contains({190, 110}, camera));
    }
    EXPECT_TRUE(RectTransformUtility::RectangleContainsScreenPoint(nullptr, {}, nullptr));
}

TEST(RectTransformUtility, SnapsToThePixelsOfScreenCanvasesOnly) {
    CanvasWorld world;
    const auto image = world.AddImage({10.3f, 10.5f, 20.4f, 20});
    const auto rect = RectOf(image);
    auto onScreen = [&](Vector2 local) { return Vector2(rect->TransformPoint(local)); };
    const Rect snapped = RectTransformUtility::PixelAdjustRect(rect, world.canvas);
    EXPECT_THAT(onScreen(snapped.position()), IsAt(10, 11));
    EXPECT_THAT(snapped.size(), IsAt(21, 20));
    EXPECT_EQ(RectTransformUtility::PixelAdjustRect(rect, world.AddCanvas(RenderMode::WorldSpace)), rect->rect());
    EXPECT_EQ(RectTransformUtility::PixelAdjustRect(nullptr, world.canvas), Rect());

    WriteFields(world.canvas, {{"m_PixelPerfect", true}});
    world.RunFrames();
    rect->SetAnchoredPosition(rect->anchoredPosition() + Vector2{0.4f, 0}); // moving it makes it snap again
    world.RunFrames();
    EXPECT_THAT(onScreen(GetVertices(image)[0].position), IsAt(11, 11));

    world.canvas->SetScaleFactor(1.37f);
    const auto nested = world.Add<Canvas>({10.3f, 10.3f, 50, 50});
    for (const Ref<RectTransform>& at : {rect, RectOf(world.AddImage({10.2f, 10.2f, 20, 20}, Color::red(), nested))}) {
        const Rect pixels = RectTransformUtility::PixelAdjustRect(at, at->GetComponent<Image>()->canvas());
        const Vector2 corner = at->TransformPoint(pixels.position());
        EXPECT_THAT(corner, IsAt(std::round(corner.x), std::round(corner.y)));
    }

    rect->SetLocalScale({0, 0, 0});
    EXPECT_THAT(image->PixelAdjustPoint({1.5f, 2}), IsAt(1.5f, 2));
}

} // namespace UlmarEngine::UI
