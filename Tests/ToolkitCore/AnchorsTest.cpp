#include "Runtime/Screen/ScreenManagerIPhone.h"
#include "ScriptApi/Graphics/Camera.h"
#include "ScriptApi/Object/Attributes.h"
#include "Tests/ToolkitCore/ToolkitTesting.h"
#include "Toolkit/Scrolling/UIScrollView.h"

TEST(Anchors, TargetsAreLaidOutFirstAndCyclesEnd) {
    ToolkitWorld world;
    const Ref<UIWidget> last = world.AddWidget(), middle = world.AddWidget(), first = world.AddWidget();
    last->SetAnchor(middle->gameObject(), 10, 20, -10, -20);
    middle->SetAnchor(first->gameObject());
    world.RunFrames();
    first->SetRect(0, 0, 200, 100);
    world.RunFrames();
    EXPECT_TRUE(Near(EdgesOf(last), {10, 20, 190, 80}));

    first->SetAnchor(last->gameObject(), -10, -20, 10, 20);
    world.RunFrames(3);
    EXPECT_TRUE(Near(EdgesOf(first), {0, 0, 200, 100}));
}

TEST(Anchors, AreComputedWhenTheirModeSays) {
    ToolkitWorld world;
    const Ref<UIWidget> target = world.AddWidget(), onStart = world.AddWidget(), onEnable = world.AddWidget();
    onStart->updateAnchors = UIRect::AnchorUpdate::OnStart;
    onEnable->updateAnchors = UIRect::AnchorUpdate::OnEnable;
    for (const auto& w : {onStart, onEnable}) w->SetAnchor(target->transform());
    world.RunFrames();
    target->SetWidth(60);
    world.RunFrames();
    EXPECT_EQ(onEnable->width(), 100);
    for (const auto& w : {onStart, onEnable})
        for (bool state : {false, true}) w->SetEnabled(state);
    EXPECT_EQ(onEnable->width(), 60);
    EXPECT_EQ(onStart->width(), 100);
    onStart->UpdateAnchors();
    EXPECT_EQ(onStart->width(), 60);

    UlmarEngine::Object::DestroyImmediate(target->gameObject());
    EXPECT_FALSE(onStart->isAnchored());
}

TEST(Anchors, ThatAreComputedOnEnableFollowATargetThatIsEnabledLater) {
    ToolkitWorld world;
    const Ref<UIWidget> screen = world.AddWidget();
    const Ref<GameObject> window = world.AddObject();
    const Ref<UIWidget> button = world.AddWidget({}, {20, 20}, window), frame = world.AddWidget({}, {20, 20}, window);
    button->updateAnchors = frame->updateAnchors = UIRect::AnchorUpdate::OnEnable;
    button->SetAnchor(frame->gameObject(), 10, 10, -10, -10);
    frame->SetAnchor(screen->gameObject());
    const Ref<UIWidget> outside = world.AddWidget(); // asks for the frame's place while the window is closed
    outside->SetAnchor(frame->gameObject());
    world.RunFrames();
    window->SetActive(false);
    screen->SetWidth(200); // the device is turned
    world.RunFrames();
    window->SetActive(true);
    button->transform()->SetLocalPosition({30, 0, 0});
    world.RunFrames();
    EXPECT_EQ(button->width(), 180);
    EXPECT_EQ(button->transform()->localPosition().x, 30) << "a script may place what it has opened";
}

TEST(Anchors, ThatAreComputedOnEnableAreSoAgainOnceTheRootHasItsScale) {
    ToolkitWorld world;
    const Ref<UIRoot> root = New<GameObject>("Root")->AddComponent<UIRoot>();
    root->gameObject()->SetLayer(world.root->gameObject()->layer());
    root->gameObject()->AddComponent<UIPanel>();
    const Ref<UIWidget> background = BrixTools::AddChild(root->gameObject())->AddComponent<UIWidget>();
    background->updateAnchors = UIRect::AnchorUpdate::OnEnable;
    background->SetAnchor(root->gameObject()); // as a script may ask for while the level begins
    world.RunFrames();
    EXPECT_EQ(background->width(), 480);
}

TEST(Anchors, ThatAScriptSetsOneByOneFollowTheNewTarget) {
    ToolkitWorld world;
    const Ref<UIWidget> marker = world.AddWidget({}, {40, 40});
    for (const float x : {-100, 100}) {
        const Ref<UIWidget> slot = world.AddWidget({x, 0}, {80, 80});
        marker->leftAnchor.Set(slot->transform(), 0, -5);
        marker->rightAnchor.Set(slot->transform(), 1, 5);
        world.RunFrames(2);
        EXPECT_TRUE(Near(EdgesOf(marker), {x - 45, -20, x + 45, 20}));
    }
}

TEST(Anchors, FollowTheScreenThroughPanelsAndCameras) {
    ToolkitWorld world;
    world.root->maximumHeight = 1000;
    const Ref<UIWidget> full = world.AddWidget(), corner = world.AddWidget({}, {40, 20});
    full->updateAnchors = UIRect::AnchorUpdate::OnStart;
    full->SetAnchor(world.panel->gameObject());
    corner->rightAnchor.Set(world.camera->transform(), 1, -5);
    corner->leftAnchor.Set(world.camera->transform(), 1, -45);
    world.RunFrames();
    EXPECT_TRUE(Near(EdgesOf(full), {-240, -160, 240, 160}));
    EXPECT_TRUE(Near(EdgesOf(corner), {195, -10, 235, 10}));
    SetRenderingSize(400, 600);
    world.RunFrames();
    EXPECT_TRUE(Near(EdgesOf(full), {-200, -300, 200, 300}));
}

TEST(Anchors, FollowAnObjectOfTheWorldAndHideBehindItsCamera) {
    ToolkitWorld world;
    const Ref<Camera> eye = New<GameObject>("Eye")->AddComponent<Camera>();
    eye->SetCullingMask(1);
    eye->SetFieldOfView(90);
    eye->SetDepth(-1);
    const Ref<Transform> boat = New<GameObject>("Boat")->transform();
    boat->SetPosition({0, 1, 2});
    const Ref<UISprite> marker = world.AddSprite();
    marker->hideIfOffScreen = true;
    marker->SetAnchor(boat->gameObject(), -10, 0, 10, 20);
    world.RunFrames();
    EXPECT_TRUE(Near(EdgesOf(marker), {-10, 80, 10, 100}));
    EXPECT_TRUE(marker->isVisible());
    boat->SetPosition({0, 1, -2});
    world.RunFrames();
    EXPECT_EQ(marker->finalAlpha, 0);
    EXPECT_TRUE(world.panel->drawCalls.empty());
    boat->SetPosition({0, 1, 2});
    marker->SetWidth(40); // as a health bar does
    world.RunFrames(2);
    EXPECT_TRUE(Near(EdgesOf(marker), {-20, 80, 20, 100}));
    EXPECT_EQ(world.GetColorAt({0, 90}), kWhite);

    const Ref<UISprite> onWorldLayer = world.AddSprite();
    onWorldLayer->gameObject()->SetLayer(0);
    onWorldLayer->SetAnchor(boat->gameObject(), -10, 0, 10, 20);
    world.RunFrames();
    EXPECT_TRUE(Near(EdgesOf(onWorldLayer), {-10, 80, 10, 100}));
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("moved to its panel's layer")));
}

/// A camera that keeps beside a hero, once he has moved.
struct Companion : ScriptBehaviour {
    static void Describe(Description<Companion>& type) {
        type.Class<ScriptBehaviour>("Companion");
        type.Method("LateUpdate", &Companion::LateUpdate, AfterOtherScripts());
    }
    Ref<Transform> hero;
    void LateUpdate() { transform()->SetPosition(hero->position() - Vector3(0, 1, 2)); }
};

TEST(Anchors, FollowAHeroWhoseCameraFollowsHimToo) {
    ToolkitWorld world({.registerScripts = RegisterTypes<Companion>});
    const Ref<Camera> eye = New<GameObject>("Eye")->AddComponent<Camera>();
    eye->SetCullingMask(1);
    eye->SetFieldOfView(90);
    const Ref<Transform> hero = eye->gameObject()->AddComponent<Companion>()->hero =
        New<GameObject>("Hero")->transform();
    const Ref<UIWidget> bar = world.AddWidget(), health = world.AddWidget();
    bar->SetAnchor(hero->gameObject(), -10, 0, 10, 20);
    health->SetAnchor(bar->gameObject());
    for (int i = 0; i < 3; ++i) {
        hero->SetPosition(hero->position() + Vector3(1, 0, 0));
        for (const auto& widget : {bar, health}) widget->SetDimensions(10 + i, 10); // as a script may
        world.RunFrames();
        for (const auto& widget : {bar, health}) EXPECT_TRUE(Near(EdgesOf(widget), {-10, 80, 10, 100}));
    }
}

TEST(Anchors, GoByTheCameraThatShowsTheWorldNow) {
    ToolkitWorld world;
    const Ref<Transform> hero = New<GameObject>("Hero")->transform();
    const Ref<UIWidget> bar = world.AddWidget();
    bar->SetAnchor(hero->gameObject(), -10, 0, 10, 20);
    for (const float height : {-1, 1, 0}) {
        const Ref<Camera> eye = New<GameObject>("Eye")->AddComponent<Camera>();
        eye->SetCullingMask(1);
        eye->SetFieldOfView(90);
        eye->transform()->SetPosition({0, height, -2});
        world.RunFrames();
        EXPECT_TRUE(Near(EdgesOf(bar), {-10, -80 * height, 10, 20 - 80 * height})) << height;
        height < 0 ? eye->SetEnabled(false) : UlmarEngine::Object::DestroyImmediate(eye->gameObject());
    }
}

TEST(Anchors, ReturnToTheirCameraFromAMap) {
    ToolkitWorld world;
    const Ref<GameObject> hero = New<GameObject>("Hero");
    const Ref<Camera> eye = New<GameObject>("Eye")->AddComponent<Camera>();
    const Ref<Camera> map = New<GameObject>("Map")->AddComponent<Camera>();
    for (const auto& camera : {eye, map}) camera->SetCullingMask(1);
    eye->transform()->SetPosition({0, 0, -2});
    map->transform()->SetPosition({9, 9, -20});
    map->SetDepth(1);
    const Ref<UIWidget> bar = world.AddWidget();
    bar->SetAnchor(hero, -10, 0, 10, 20);
    for (const bool isOn : {false, true}) { // as while the player chooses his way
        eye->SetEnabled(isOn);
        world.RunFrames();
    }
    EXPECT_TRUE(Near(EdgesOf(bar), {-10, 0, 10, 20}));
}

/// Keeps an arrow to a target on the screen.
struct ScreenEdge : ScriptBehaviour {
    static void Describe(Description<ScreenEdge>& type) {
        type.Class<ScriptBehaviour>("ScreenEdge");
        type.Method("LateUpdate", &ScreenEdge::LateUpdate);
    }
    void LateUpdate() {
        const Vector3 place = transform()->localPosition();
        transform()->SetLocalPosition({Mathf::Clamp(place.x, -200, 200), place.y, 0});
    }
};

TEST(Anchors, LeaveAnArrowAtTheScreensEdge) {
    ToolkitWorld world({.registerScripts = RegisterTypes<ScreenEdge>});
    const Ref<Camera> eye = New<GameObject>("Eye")->AddComponent<Camera>();
    eye->SetCullingMask(1);
    const Ref<Transform> harbour = New<GameObject>("Harbour")->transform();
    harbour->SetPosition({9, 0, 2});
    const Ref<UIWidget> arrow = world.AddWidget();
    arrow->SetAnchor(harbour->gameObject(), -10, -10, 10, 10);
    arrow->gameObject()->AddComponent<ScreenEdge>();
    world.RunFrames(2);
    EXPECT_TRUE(Near(EdgesOf(arrow), {190, -10, 210, 10}));
}

TEST(Anchors, FollowWhatAScriptMovesLast) {
    ToolkitWorld world({.registerScripts = RegisterTypes<ScreenEdge>});
    const Ref<GameObject> window = world.AddObject();
    window->AddComponent<ScreenEdge>();
    const Ref<UIWidget> name = world.AddWidget(), card = world.AddWidget();
    card->SetAnchor(world.AddWidget({}, {20, 20}, window)->gameObject());
    name->SetAnchor(world.AddWidget({}, {20, 20}, card->gameObject())->gameObject());
    const Ref<UIWidget> price = world.AddWidget();
    price->SetRawPivot(UIWidget::Pivot::Left);
    price->leftAnchor.Set(card->transform(), 1, 5);
    world.RunFrames();
    window->transform()->SetLocalPosition({300, 0, 0});
    price->SetDimensions(40, 20); // as a text that counts
    world.RunFrames();
    EXPECT_TRUE(Near(EdgesOf(name), {190, -10, 210, 10}));
    EXPECT_EQ(EdgesOf(price).x, 215);
}

TEST(Anchors, HoldAListInItsWindowWhileItCoasts) {
    ToolkitWorld world({.registerScripts = RegisterTypes<ScreenEdge>});
    const Ref<GameObject> window = world.AddObject();
    window->AddComponent<ScreenEdge>();
    const Ref<UIPanel> list = world.AddClipPanel({}, {100, 100});
    list->SetAnchor(world.AddWidget({}, {100, 100}, window)->gameObject());
    const Ref<UIScrollView> view = list->gameObject()->AddComponent<UIScrollView>();
    view->restrictWithinPanel = false;
    world.RunFrames(2);
    window->transform()->SetLocalPosition({300, 0, 0});
    view->SetCurrentMomentum({1, 0, 0});
    world.RunFrames();
    EXPECT_NE(list->clipOffset().x, 0);
    EXPECT_TRUE(Near(EdgesOf(list), {150, -50, 250, 50}));
}

TEST(Anchors, OffsetsRoundHalvesUp) {
    UIRect::AnchorPoint anchor;
    anchor.Set(0.5f, -2.5f);
    EXPECT_EQ(anchor.absolute, -2);
    anchor.SetToNearest(5, 5, 9); // of equally near candidates, the last wins
    EXPECT_EQ(std::pair(anchor.relative, anchor.absolute), std::pair(1.0f, 9));
    anchor.SetToNearest(5, -3, 9);
    EXPECT_EQ(std::pair(anchor.relative, anchor.absolute), std::pair(0.5f, -3));
}
