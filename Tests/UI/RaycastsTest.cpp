#include "ScriptApi/EventSystems/Physics2DRaycaster.h"
#include "ScriptApi/Graphics/CanvasGroup.h"
#include "ScriptApi/UI/GraphicRaycaster.h"
#include "ScriptApi/UI/Mask.h"
#include "Tests/UI/Helpers.h"

namespace UlmarEngine::UI {

using namespace EventSystems;

namespace {
std::vector<std::string> GetHits(CanvasWorld& world, const Vector2& position) {
    world.RunFrames();
    const auto pointer = New<PointerEventData>(world.eventSystem);
    pointer->position = position;
    List<RaycastResult> hits;
    world.eventSystem->RaycastAll(pointer, hits);
    std::vector<std::string> names;
    for (const RaycastResult& hit : hits) names.push_back(hit.gameObject->name().Utf8());
    return names;
}
} // namespace

TEST(Raycasts, ObeyDrawingOrderMasksAndGroups) {
    CanvasWorld world;
    world.Add<Image>({0, 0, 99, 99}, world.AddCanvas(RenderMode::ScreenSpaceCamera), "camera");
    world.Add<Image>({0, 0, 99, 99}, world.AddCanvas(RenderMode::ScreenSpaceOverlay, {{"m_SortingOrder", 1}}), "above");
    const auto outer = world.Add<CanvasGroup>({0, 0, 99, 99});
    const auto mask = AddTo<Mask>(world.Add<Image>({0, 0, 50, 50}, outer, "mask"));
    const auto child = world.Add<Image>({0, 0, 99, 99}, mask, "child");
    EXPECT_THAT(GetHits(world, {10, 10}), ElementsAre("above", "child", "mask", "camera"));
    EXPECT_THAT(GetHits(world, {70, 70}), ElementsAre("above", "camera"));
    mask->SetEnabled(false);
    EXPECT_THAT(GetHits(world, {70, 70}), ElementsAre("above", "child", "camera"));

    WriteFields(outer, {{"m_BlocksRaycasts", false}});
    EXPECT_THAT(GetHits(world, {10, 10}), ElementsAre("above", "camera"));
    WriteFields(AddTo<CanvasGroup>(child), {{"m_IgnoreParentGroups", true}});
    EXPECT_THAT(GetHits(world, {10, 10}), ElementsAre("above", "child", "camera"));
    child->transform()->SetEulerAngles({0, 180, 0});
    EXPECT_THAT(GetHits(world, {10, 10}), ElementsAre("above", "camera"));
}

TEST(Raycasts, HitACanvasThatOverridesSortingOutsideOfTheMasksAboveIt) {
    CanvasWorld world;
    const auto mask = AddTo<Mask>(world.AddImage({0, 0, 50, 50}));
    const auto list = AddTo<GraphicRaycaster>(world.Add<Image>({100, 100, 50, 50}, mask, "list"));
    WriteFields(list->GetComponent<Canvas>(), {{"m_OverrideSorting", true}});
    world.AddImage({10, 10, 30, 30}, Color::red(), list);
    EXPECT_THAT(GetHits(world, {120, 120}), ElementsAre("Image", "list"));
    EXPECT_EQ(world.GetColorAt({105, 105}), kWhite);
    EXPECT_EQ(world.GetColorAt({120, 120}), kRed);

    Object::DestroyImmediate(list);
    Object::DestroyImmediate(mask->GetComponentInChildren<Canvas>());
    world.RunFrames();
    EXPECT_EQ(world.GetColorAt({120, 120}), kBlack) << "its images now belong to the canvas with the mask";
}

TEST(Raycasts, HitCollidersWhichCanBlockGraphics) {
    using Blocking = GraphicRaycaster::BlockingObjects;
    CanvasWorld world({.pack = [](const Ref<RectTransform>& canvas) {
        AddComponent(Place(canvas->parent(), "far", {200, 150, 5}), "BoxCollider", {{"m_Size", Vector3(99, 99, 1)}});
        AddComponent(Place(canvas->parent(), "near", {200, 150, -5}), "BoxCollider", {{"m_Size", Vector3(99, 99, 1)}});
        AddComponent(Place(canvas->parent(), "flat", {202, 150, 0}), "BoxCollider2D", {{"m_Size", Vector2(2, 99)}});
        AddComponent(Place(canvas->parent(), "aside", {208, 150, 0}), "BoxCollider2D", {{"m_Size", Vector2(9, 99)}});
    }});
    world.camera->SetOrthographic(false); // the point, right of the centre, is at x = 202 in the canvas's plane
    const auto canvas = world.AddCanvas(RenderMode::WorldSpace);
    world.Add<Image>({0, 0, 400, 300}, canvas, "image");
    const auto raycaster = canvas->GetComponent<GraphicRaycaster>();
    const Vector2 point{250, 150};
    for (auto [blocking, count] :
         {std::pair{Blocking::None, 1u}, {Blocking::TwoD, 0}, {Blocking::ThreeD, 0}, {Blocking::All, 0}}) {
        raycaster->SetBlockingObjects(blocking);
        EXPECT_EQ(GetHits(world, point).size(), count) << int(blocking);
    }
    const Ref<Transform> flat = GameObject::Find("flat")->transform();
    flat->SetPosition(flat->position() + Vector3(0, 0, 1));
    EXPECT_EQ(GetHits(world, point).size(), 1u) << "a flat collider behind the canvas counts instead of the near box";
    flat->SetPosition(flat->position() - Vector3(0, 0, 1));
    raycaster->SetBlockingObjects(Blocking::None);
    AddTo<PhysicsRaycaster>(world.camera);
    AddTo<Physics2DRaycaster>(world.camera);
    EXPECT_THAT(GetHits(world, point), ElementsAre("near", testing::_, testing::_, "far"));
}

TEST(Raycasts, ObeyDrawingOrderAmongCanvases) {
    CanvasWorld world;
    constexpr Rect kPlace{0, 0, 99, 99};
    for (RenderMode mode : {RenderMode::ScreenSpaceOverlay, RenderMode::ScreenSpaceCamera, RenderMode::WorldSpace}) {
        const auto tree = world.AddCanvas(mode, {{"m_SortingOrder", 1}}), panel = world.AddCanvas(mode);
        world.Add<Image>(kPlace, panel, "panel");
        world.Add<Image>(kPlace, tree, "bottom");
        world.Add<Image>(kPlace, world.Add<GraphicRaycaster>(kPlace, tree), "nested");
        world.Add<Image>(kPlace, tree, "top");
        EXPECT_THAT(GetHits(world, {10, 10}), ElementsAre("top", "nested", "bottom", "panel")) << int(mode);
        // Others win by distance, or by order within one plane.
        const bool isOverlay = mode == RenderMode::ScreenSpaceOverlay;
        WriteFields(panel, {{"m_SortingOrder", isOverlay ? 2 : 1}, {"m_PlaneDistance", 9}});
        EXPECT_THAT(GetHits(world, {10, 10}), ElementsAre("panel", "top", "nested", "bottom")) << int(mode);
        if (mode == RenderMode::WorldSpace) {
            panel->transform()->SetPosition({200, 150, 1});
            EXPECT_THAT(GetHits(world, {10, 10}), ElementsAre("top", "nested", "bottom", "panel"));
        }
        for (const auto& canvas : {tree, panel}) Object::DestroyImmediate(canvas->gameObject());
    }

    world.camera->SetOrthographic(false); // within one plane, the canvas with the nearest centre is drawn last
    world.Add<Image>({0, 0, 400, 300}, world.AddCanvas(RenderMode::ScreenSpaceCamera), "middle");
    world.Add<Image>(kPlace, world.AddCanvas(RenderMode::ScreenSpaceCamera), "corner");
    EXPECT_THAT(GetHits(world, {10, 10}), ElementsAre("middle", "corner"));
}

TEST(Raycasts, ObeyDrawingOrderAmongSprites) {
    CanvasWorld world({.pack = [](const Ref<RectTransform>& canvas) {
        constexpr int kBack = 900, kFront = 5; // unique IDs of sorting layers, which are unrelated to their order
        SetFields(GetManager("TagManager"),
                  {{"m_SortingLayers", {{"Back", kBack, kBack}, {"Default", 0, 0}, {"Front", kFront, kFront}}}});
        auto place = [&](const char* name, const Vector3& position, int layer) {
            const auto sprite = Place(canvas->parent(), name, position);
            AddComponent(sprite, "SpriteRenderer", {{"m_SortingLayerID", layer}});
            AddComponent(sprite, "BoxCollider2D", {{"m_Size", Vector2(300, 300)}});
        };
        place("back", {200, 150, -5}, kBack);
        place("far", {200, 150, 1}, 0);
        place("near", {100, 150, 0}, 0); // in front, though its centre is farther from the camera
        place("front", {200, 150, 5}, kFront);
    }});
    AddTo<Physics2DRaycaster>(world.camera);
    const auto canvas = world.AddCanvas(RenderMode::WorldSpace);
    canvas->transform()->SetPosition({200, 150, 2});
    world.Add<Image>({0, 0, 400, 300}, canvas, "image");
    EXPECT_THAT(GetHits(world, {200, 150}), ElementsAre("front", "near", "far", "image", "back"));
}

} // namespace UlmarEngine::UI
