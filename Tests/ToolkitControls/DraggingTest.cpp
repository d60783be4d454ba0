#include "Runtime/Screen/ScreenManagerIPhone.h"
#include "ScriptApi/Physics/BoxCollider.h"
#include "Tests/ToolkitControls/ControlsWorld.h"
#include "Toolkit/Arranging/UIGrid.h"
#include "Toolkit/Buttons/UIButton.h"
#include "Toolkit/Buttons/UIButtonOffset.h"
#include "Toolkit/Dragging/UIDragCamera.h"
#include "Toolkit/Dragging/UIDragDropContainer.h"
#include "Toolkit/Dragging/UIDragDropItem.h"
#include "Toolkit/Dragging/UIDragDropRoot.h"
#include "Toolkit/Dragging/UIDragResize.h"
#include "Toolkit/Dragging/UIDraggableCamera.h"
#include "Toolkit/Examples/Interface/ExampleDragDropItem.h"
#include "Toolkit/Examples/Interface/ExampleDragDropSurface.h"
#include "Toolkit/Scrolling/UIDragScrollView.h"
#include "Toolkit/Scrolling/UIScrollView.h"
#include "Toolkit/Triggers/UIEventTrigger.h"
#include "Toolkit/Triggers/UIForwardEvents.h"

struct Dragging : ControlsWorld {
    Ref<UIDragObject> AddDragged(UIDragObject::DragEffect effect, const Ref<GameObject>& parent = nullptr) {
        const Ref<UIDragObject> dragged = AddControl<UIDragObject>({}, {60, 40}, parent);
        dragged->target = dragged->transform();
        dragged->dragEffect = effect;
        RunFrames(2);
        return dragged;
    }
};

TEST_F(Dragging, AnObjectFollowsOnlyTheFingerThatPressedItAndOnlyAlongTheAllowedAxes) {
    const Ref<UIDragObject> dragged = AddDragged(UIDragObject::DragEffect::None);
    dragged->SetDragMovement({1, 0, 0});
    const int finger = Swipe({}, {40, 30});
    EXPECT_NEAR(PlaceOf(dragged).x, 32, 0.01) << "the first movement must only start the drag";
    EXPECT_EQ(PlaceOf(dragged).y, 0);
    LiftFinger(Swipe({32, 0}, {-50, 0}));
    MoveFinger(finger, {50, 30});
    dragged->SetEnabled(false);
    LiftFinger(finger);
    EXPECT_NEAR(PlaceOf(dragged).x, 42, 0.01);

    dragged->SetEnabled(true);
    Swipe({42, 0}, {2, 0});
    EXPECT_NEAR(PlaceOf(dragged).x, 12, 0.01) << "a release while it was disabled must not block the next drag";
}

TEST_F(Dragging, AnObjectKeepsUpWithTheFingerOnARotatedPanel) {
    const Ref<UIPanel> screen = Add<UIPanel>();
    screen->transform()->SetLocalRotation(Quaternion::Euler(0, 60, 0));
    const Ref<UIDragObject> dragged = AddDragged(UIDragObject::DragEffect::None, screen->gameObject());
    Swipe({}, {50, 0});
    EXPECT_NEAR(PlaceOf(dragged).x, 40 / 0.5f, 0.1)
        << "the panel appears at half its width, so the object must move twice as far";
}

TEST_F(Dragging, AnObjectCoastsToWholeUnits) {
    const Ref<UIDragObject> dragged = AddDragged(UIDragObject::DragEffect::Momentum);
    LiftFinger(Swipe({}, {50, 0}));
    EXPECT_GE(PlaceOf(dragged).x, 40) << "finding its panel must not make it jump";
    RunSeconds(2);
    EXPECT_GT(PlaceOf(dragged).x, 55);
    EXPECT_EQ(PlaceOf(dragged), BrixTools::Round(PlaceOf(dragged)));
}

TEST_F(Dragging, AnObjectIsKeptInsideItsPanelOrSpringsBack) {
    const Ref<UIDragObject> dragged =
        AddDragged(UIDragObject::DragEffect::Momentum, AddClipPanel({}, {200, 200})->gameObject());
    dragged->restrictWithinPanel = true;
    int finger = Swipe({}, {150, 0});
    EXPECT_NEAR(PlaceOf(dragged).x, 70, 0.01);
    LiftAtRest(finger);

    dragged->dragEffect = UIDragObject::DragEffect::MomentumAndSpring;
    finger = Swipe({70, 0}, {150, 0});
    EXPECT_NEAR(PlaceOf(dragged).x, 140, 0.01);
    LiftFinger(finger);
    RunSeconds(2);
    EXPECT_NEAR(PlaceOf(dragged).x, 70, 0.01);

    dragged->scrollMomentum = {-0.01f, 0, 0};
    UICamera::Notify(dragged->gameObject(), "OnScroll", 1.f);
    RunFrames();
    EXPECT_LE(PlaceOf(dragged).x, 70) << "the wheel must continue from where the spring left the object";
}

TEST_F(Dragging, AWindowAtTheEdgeStaysOnTheScreenWhenTheDeviceIsTurned) {
    const Ref<UIDragObject> dragged = AddDragged(UIDragObject::DragEffect::None);
    dragged->restrictWithinPanel = true;
    LiftAtRest(Swipe({}, {200, 0}));
    EXPECT_GT(PlaceOf(dragged).x, 160);
    SetRenderingSize(320, 320);
    RunFrames(2);
    EXPECT_NEAR(PlaceOf(dragged).x, 160 - 30, 0.01);

    dragged->transform()->SetLocalPosition({0, 900, 0}); // closed by sliding away
    SetRenderingSize(480, 320);
    RunFrames(2);
    EXPECT_EQ(PlaceOf(dragged).y, 900);
}

TEST_F(Dragging, AHandleResizesWithinLimitsWithoutRoundingErrors) {
    const Ref<UIWidget> window = AddWidget({}, {120, 120});
    const Ref<UIDragResize> handle = AddControl<UIDragResize>({60, -60});
    handle->target = window;
    RunFrames(2);
    const int finger = Swipe({50, -60}, {100, -60});
    EXPECT_EQ(window->localSize(), Vector2(160, 120));
    EXPECT_EQ(PlaceOf(window), Vector3(20, 0, 0));
    MoveFinger(finger, {-100, -80});
    EXPECT_EQ(window->localSize(), Vector2(100, 140));
    MoveFinger(finger, {60, -60});
    EXPECT_EQ(window->localSize(), Vector2(120, 120));
    EXPECT_EQ(PlaceOf(window), Vector3::zero());
}

TEST_F(Dragging, ATurnedWindowIsResizedInTheDirectionOfTheDrag) {
    const Ref<UIWidget> window = AddWidget({}, {120, 120});
    window->transform()->SetLocalRotation(Quaternion::Euler(0, 0, 90)); // its right edge is above
    const Ref<UIDragResize> handle = AddControl<UIDragResize>({0, 60});
    handle->target = window;
    handle->pivot = UIWidget::Pivot::Right;
    RunFrames(2);
    Swipe({0, 50}, {0, 100});
    EXPECT_EQ(window->localSize(), Vector2(160, 120));
    EXPECT_EQ(PlaceOf(window), Vector3(0, 20, 0));
}

TEST_F(Dragging, ACameraPansInTheOppositeDirectionOfTheDragWithinItsBounds) {
    const Ref<UIDraggableCamera> panned = camera->gameObject()->AddComponent<UIDraggableCamera>();
    panned->rootForBounds = AddObject()->transform();
    AddControl<UIDragCamera>({}, {680, 320}, panned->rootForBounds->gameObject())->draggableCamera = panned;
    RunFrames(2);
    int finger = Swipe({-100, 0}, {60, 0});
    EXPECT_NEAR(PlaceOf(camera).x, -150, 0.01);
    LiftFinger(finger);
    RunSeconds(3);
    EXPECT_NEAR(PlaceOf(camera).x, -100, 0.5);

    panned->dragEffect = UIDragObject::DragEffect::None;
    finger = Swipe({200, 0}, {-200, 0});
    EXPECT_NEAR(PlaceOf(camera).x, 100, 0.5);
    LiftFinger(finger);

    panned->scrollWheelFactor = 1;
    MoveMouse({});
    HoldStick("Mouse ScrollWheel", -1, 0.02);
    RunSeconds(2);
    EXPECT_LT(PlaceOf(camera).x, 90) << "the wheel must pan as well";
    EXPECT_GE(PlaceOf(camera).x, -100.5);

    const Ref<UIDraggableCamera> unbounded = Add<UIDraggableCamera>();
    RunFrames();
    EXPECT_FALSE(unbounded->enabled());
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("rootForBounds")));
}

// --- Drag and drop

/// A scroll view with two items at (-150, 0) and (-150, -50), and an empty grid at (150, 50) that accepts items.
struct DragAndDrop : ControlsWorld {
    DragAndDrop() {
        view->movement = UIScrollView::Movement::Vertical;
        view->restrictWithinPanel = false;
        list->arrangement = UIGrid::Arrangement::Vertical;
        list->cellHeight = 50;
        for (const auto& each : {item, second}) each->gameObject()->AddComponent<UIDragScrollView>();
        AddControl<UIDragDropContainer>({150, 0}, {100, 200})->reparentTarget = bin->transform();
        RunFrames(2);
    }
    Ref<UIScrollView> view = AddClipPanel({-150, 0}, {100, 200})->gameObject()->AddComponent<UIScrollView>();
    Ref<UIGrid> list = Add<UIGrid>({}, view->gameObject()), bin = Add<UIGrid>({150, 50});
    Ref<UIDragDropItem> item = AddControl<UIDragDropItem>({}, {60, 40}, list->gameObject());
    Ref<UIDragDropItem> second = AddControl<UIDragDropItem>({}, {60, 40}, list->gameObject());
    Ref<UIDragDropRoot> carrier = Add<UIDragDropRoot>();
};

TEST_F(DragAndDrop, AnItemLeavesItsListAndLandsInAContainer) {
    SpriteOf(item)->SetSpriteName("Red");
    const int finger = Swipe({-150, 0}, {0, 0});
    EXPECT_THAT(UIDragDropItem::draggedItems, ElementsAre(item));
    EXPECT_EQ(item->transform()->parent(), carrier->transform());
    EXPECT_EQ(GetColorAt({}), 0xFF0000FF) << "a dragged item must be visible outside the list's clip region";
    EXPECT_EQ(PlaceOf(second), Vector3::zero()) << "the list must close the gap";
    MoveFinger(finger, {150, 0});
    LiftFinger(finger);
    RunFrames();
    EXPECT_THAT(UIDragDropItem::draggedItems, IsEmpty());
    EXPECT_EQ(item->transform()->parent(), bin->transform());
    EXPECT_EQ(PlaceOf(item), Vector3::zero());
    EXPECT_TRUE(item->collider()->enabled());

    view->Scroll(-1);
    RunSeconds(0.2);
    EXPECT_GT(PlaceOf(view).y, 1) << "the list must scroll again after the drop";
}

TEST_F(DragAndDrop, WithoutACarrierAnItemStaysUnderTheFingerAndItsListClosesTheGapAfterTheDrop) {
    carrier->SetEnabled(false);
    const int finger = PressFinger({-150, 0});
    for (const float x : {-50, 150}) MoveFinger(finger, {x, 0});
    EXPECT_EQ(PlaceOf(item), Vector3(300, 0, 0));
    LiftFinger(finger);
    RunFrames();
    EXPECT_EQ(item->transform()->parent(), bin->transform());
    EXPECT_EQ(PlaceOf(second), Vector3::zero());
}

TEST_F(DragAndDrop, AnItemThatIsDroppedBesideAllListsIsBackBetweenItsNeighbours) {
    const Ref<UIDragDropItem> third = AddControl<UIDragDropItem>({}, {60, 40}, list->gameObject());
    list->SetRepositionNow(true);
    RunFrames(2);
    LiftFinger(Swipe({-150, -50}, {0, -50}));
    RunFrames();
    EXPECT_EQ(PlaceOf(second).y, -50);
    EXPECT_EQ(PlaceOf(third).y, -100);
}

TEST_F(DragAndDrop, ARestrictedItemLeavesOtherDragsToItsListEvenAfterADropOutsideAContainer) {
    item->restriction = UIDragDropItem::Restriction::Horizontal;
    LiftFinger(Swipe({-150, 0}, {0, 0}));
    RunFrames(2);
    EXPECT_EQ(item->transform()->parent(), list->transform());
    Swipe({-150, 0}, {-150, 50});
    EXPECT_THAT(UIDragDropItem::draggedItems, IsEmpty());
    EXPECT_NEAR(PlaceOf(view).y, 40, 0.01);
}

TEST_F(DragAndDrop, AnItemThatIsHeldAsItsTurnEndsGoesBackAndCanBeDraggedInTheNextOne) {
    const int finger = Swipe({-150, 0}, {150, 0});
    item->interactable = false;
    LiftFinger(finger);
    RunFrames();
    EXPECT_THAT(UIDragDropItem::draggedItems, IsEmpty());
    EXPECT_EQ(item->transform()->parent(), list->transform());
    EXPECT_EQ(PlaceOf(item), Vector3::zero());

    item->interactable = true;
    LiftFinger(Swipe({-150, 0}, {150, 0}));
    EXPECT_EQ(item->transform()->parent(), bin->transform());
}

TEST_F(DragAndDrop, PressAndHoldWorksInRealTimeAndEndsWithoutADrag) {
    item->restriction = UIDragDropItem::Restriction::PressAndHold;
    Time::SetTimeScale(0);
    const int finger = PressFinger({-150, 0});
    RunSeconds(0.9);
    EXPECT_THAT(UIDragDropItem::draggedItems, IsEmpty());
    for (int frame = 0; frame < 10 && UIDragDropItem::draggedItems.empty(); ++frame) RunFrames();
    EXPECT_THAT(UIDragDropItem::draggedItems, ElementsAre(item));
    LiftFinger(finger); // in the very next frame
    EXPECT_THAT(UIDragDropItem::draggedItems, IsEmpty());
    EXPECT_EQ(item->transform()->parent(), list->transform());
    EXPECT_TRUE(item->collider()->enabled());
}

TEST_F(DragAndDrop, AFingerThatSlowlyScrollsTheListLiftsNothing) {
    item->restriction = UIDragDropItem::Restriction::PressAndHold;
    const Ref<GameObject> picture = AddTouchable({}, {20, 20}, item->gameObject());
    picture->AddComponent<UIDragScrollView>();
    const Ref<UIForwardEvents> forwarding = picture->AddComponent<UIForwardEvents>();
    forwarding->target = item->gameObject();
    forwarding->onPress = true;
    RunFrames(2);
    for (const float x : {-150, -170}) { // the picture, and the row beside it
        const int finger = Swipe({x, 0}, {x, 20});
        RunSeconds(1.2);
        EXPECT_THAT(UIDragDropItem::draggedItems, IsEmpty()) << x;
        LiftFinger(finger);
    }
}

TEST_F(DragAndDrop, ACloneTakesOverTheTouchAndIsDestroyedWhenDropped) {
    item->cloneOnDrag = true;
    const Ref<UIButton> button = item->gameObject()->AddComponent<UIButton>();
    button->tweenTarget = item->gameObject();
    RunFrames();
    const int finger = PressFinger({-150, 0});
    RunSeconds(0.3);
    for (const float x : {-140, -100, 0}) MoveFinger(finger, {x, 0});
    ASSERT_EQ(UIDragDropItem::draggedItems.Count(), 1);
    const Ref<UIDragDropItem> clone = UIDragDropItem::draggedItems[0];
    EXPECT_NE(clone, item);
    EXPECT_NEAR(PlaceOf(clone).x, 0, 10.01);
    EXPECT_EQ(clone->GetComponent<UIButton>()->defaultColor(), Color::white());
    EXPECT_EQ(button->state(), UIButton::State::Normal);
    LiftFinger(finger);
    RunFrames();
    EXPECT_FALSE(clone);
    EXPECT_EQ(PlaceOf(item), Vector3::zero());
    EXPECT_THAT(UIDragDropItem::draggedItems, IsEmpty());
}

TEST_F(DragAndDrop, AnItemThatIsHeldByItsPictureFollowsTheFingerAndLandsInAContainer) {
    const Ref<GameObject> picture = AddTouchable({}, {30, 30}, item->gameObject());
    const Ref<UIEventTrigger> trigger = picture->AddComponent<UIEventTrigger>();
    EventDelegate::Add(trigger->onDragStart, [this] { item->StartDragging(); });
    Log(trigger->onDragEnd, "drag ends");
    Log(trigger->onRelease, "released");
    RunFrames(2);
    const int finger = Swipe({-150, 0}, {150, 0});
    EXPECT_THAT(log, IsEmpty());
    LiftFinger(finger);
    RunFrames(2);
    EXPECT_THAT(log, ElementsAre("drag ends", "released"));
    EXPECT_EQ(item->transform()->parent(), bin->transform());
    EXPECT_TRUE(picture->GetComponent<Collider>()->enabled());
}

TEST_F(DragAndDrop, AnItemThatAClickOnItsPictureLiftsCanBeDraggedAfterwards) {
    const Ref<GameObject> picture = AddTouchable({}, {30, 30}, item->gameObject());
    EventDelegate::Add(picture->AddComponent<UIEventTrigger>()->onClick, [this] { item->StartDragging(); });
    RunFrames(2);
    Tap({-150, 0});
    item->StopDragging(nullptr);
    RunFrames(2);
    LiftFinger(Swipe(Vector2(-150, PlaceOf(item).y) + Vector2(20, 0), {150, 0}));
    EXPECT_EQ(item->transform()->parent(), bin->transform());
}

TEST_F(DragAndDrop, AButtonOnARowScrollsTheListWhereTheRowWasDropped) {
    AddTouchable({20, 0}, {20, 20}, item->gameObject())->AddComponent<UIDragScrollView>();
    const Ref<UIScrollView> shelf = AddClipPanel({150, 0}, {100, 200})->gameObject()->AddComponent<UIScrollView>();
    shelf->movement = UIScrollView::Movement::Vertical;
    bin->transform()->SetParent(shelf->transform());
    RunFrames(2);
    LiftFinger(Swipe({-150, 0}, {150, 0}));
    RunFrames(2);
    Swipe({170, 50}, {170, 0});
    EXPECT_EQ(PlaceOf(view).y, 0);
    EXPECT_NEAR(PlaceOf(shelf).y, -40, 0.01);
}

TEST_F(DragAndDrop, AnItemThatIsDeactivatedOrDestroyedDuringADragIsReleased) {
    int finger = Swipe({-150, 0}, {0, 0});
    item->gameObject()->SetActive(false);
    LiftFinger(finger);
    item->gameObject()->SetActive(true);
    RunFrames(2);
    EXPECT_EQ(item->transform()->parent(), list->transform());
    EXPECT_TRUE(item->GetComponent<UIDragScrollView>()->enabled());

    finger = Swipe({-150, PlaceOf(item).y}, {0, 0});
    EXPECT_THAT(UIDragDropItem::draggedItems, ElementsAre(item));
    UlmarEngine::Object::DestroyImmediate(item->gameObject());
    LiftFinger(finger);
    EXPECT_THAT(UIDragDropItem::draggedItems, IsEmpty());
    EXPECT_EQ(list->transform()->childCount(), 1);

    finger = Swipe({-150, 0}, {0, 0});
    root->gameObject()->SetActive(false);
    root->gameObject()->SetActive(true);
    LiftFinger(finger);
    RunFrames(2);
    EXPECT_EQ(second->transform()->parent(), list->transform())
        << "an item must return to its list after its whole UI was inactive";
    EXPECT_TRUE(second->GetComponent<UIDragScrollView>()->scrollView) << "and scroll it";

    Swipe({-150, 0}, {0, 0});
    EXPECT_THAT(UIDragDropItem::draggedItems, ElementsAre(second));
    LoadLevel("Empty");
    EXPECT_FALSE(second);
    EXPECT_THAT(UIDragDropItem::draggedItems, IsEmpty());
}

TEST_F(DragAndDrop, AnItemWhoseListIsDestroyedMeanwhileGoesToo) {
    const int finger = Swipe({-150, 0}, {0, 0});
    UlmarEngine::Object::Destroy(view->gameObject());
    RunFrames();
    EXPECT_TRUE(item);
    LiftFinger(finger);
    EXPECT_FALSE(item);
}

TEST_F(DragAndDrop, AnItemKeepsItsSizeWhenItsWindowOpensOrClosesMeanwhile) {
    for (const auto& [before, after] : {std::pair{0.5f, 1.0f}, {1.0f, 0.5f}, {1.0f, 0.0f}}) {
        list->transform()->SetLocalScale(Vector3::one() * before);
        for (const auto& each : {item, second}) each->transform()->SetLocalScale(Vector3::one() * 1.25f);
        RunFrames(2);
        const int finger = Swipe({-150, 0}, {0, -50});
        const Ref<UIDragDropItem> dragged = UIDragDropItem::draggedItems[0];
        dragged->transform()->SetLocalScale(dragged->transform()->localScale() / 1.25f); // as scripts do
        list->transform()->SetLocalScale(Vector3::one() * after);
        LiftFinger(finger);
        EXPECT_EQ(dragged->transform()->parent(), list->transform());
        EXPECT_EQ(dragged->transform()->localScale(), Vector3::one());
    }
}

TEST_F(DragAndDrop, AnItemFitsItsNewListThoughItComesFromATiltedOne) {
    view->transform()->SetLocalRotation(Quaternion::Euler(0, 0, 12));
    bin->transform()->SetLocalScale(Vector3::one() * 0.5f); // its window opens
    RunFrames(2);
    LiftFinger(Swipe({-150, 0}, {150, 0}));
    EXPECT_EQ(item->transform()->parent(), bin->transform());
    EXPECT_EQ(item->transform()->localRotation(), Quaternion::identity());
    EXPECT_EQ(item->transform()->localScale(), Vector3::one());
}

TEST_F(DragAndDrop, AStretchedRowLeavesItsListAndIsStretchedInTheNext) {
    const Ref<UISprite> row = SpriteOf(item);
    row->leftAnchor.Set(view->transform(), 0, 10);
    row->rightAnchor.Set(view->transform(), 1, -10);
    bin->transform()->SetParent(AddClipPanel({150, 0}, {160, 200})->transform());
    RunFrames(2);
    const int finger = Swipe({-150, 0}, {0, 0});
    EXPECT_NEAR(PlaceOf(item).x, 0, 10.01);
    MoveFinger(finger, {150, 0});
    LiftFinger(finger);
    RunFrames(2);
    EXPECT_EQ(row->width(), 140);
    EXPECT_EQ(row->worldCenter().x * 160, 150);
}

TEST_F(DragAndDrop, ARowThatFitsItsColumnFitsTheNextOneToo) {
    const Ref<UISprite> row = SpriteOf(item), column = AddSprite("White", {-150, 0}, {100, 200});
    view->transform()->SetParent(column->transform());
    row->leftAnchor.Set(column->transform(), 0, 10);
    row->rightAnchor.Set(column->transform(), 1, -10);
    bin->transform()->SetParent(AddSprite("White", {150, 0}, {140, 200})->transform());
    RunFrames(2);
    LiftFinger(Swipe({-150, 0}, {150, 0}));
    RunFrames(2);
    EXPECT_EQ(row->width(), 120);
    EXPECT_EQ(row->worldCenter().x * 160, 150);
}

TEST_F(DragAndDrop, AnIconThatFitsTheFrameOfItsSlotFitsThatOfTheNext) {
    const auto addFrame = [&](const Vector2& place, const Vector2& size) {
        return AddTouchable({}, size, Add<UIDragDropContainer>(place, bin->gameObject())->gameObject());
    };
    const Ref<GameObject> frame = addFrame({}, {50, 40});
    addFrame({0, -50}, {70, 40});
    const Ref<UIDragDropItem> icon =
        AddControl<UIDragDropItem>({}, {30, 30}, frame->transform()->parent()->gameObject());
    SpriteOf(icon)->SetAnchor(frame, 5, 5, -5, -5);
    bin->arrangement = UIGrid::Arrangement::Vertical;
    bin->cellHeight = 50;
    RunFrames(2);
    LiftFinger(Swipe({150, 50}, {150, 0}));
    RunFrames(2);
    EXPECT_EQ(SpriteOf(icon)->width(), 60);
}

TEST_F(DragAndDrop, AnIconFitsTheFrameBesideItInASlotWithSeveralParts) {
    const auto addSlot = [&](const Vector2& place, const Vector2& size) {
        const Ref<UIDragDropContainer> slot = Add<UIDragDropContainer>(place);
        AddTouchable({}, size + Vector2(20, 20), slot->gameObject())->SetName("Glow");
        AddSprite("Red", {}, size, slot->gameObject())->gameObject()->SetName("Frame");
        slot->reparentTarget = AddObject({}, slot->gameObject())->transform();
        return slot;
    };
    const Ref<UIDragDropContainer> slot = addSlot({0, 100}, {40, 40}), next = addSlot({0, -100}, {60, 50});
    const Ref<UIDragDropItem> icon = AddControl<UIDragDropItem>({}, {30, 30}, slot->reparentTarget->gameObject());
    SpriteOf(icon)->SetAnchor(slot->transform()->GetChild(1)->gameObject(), 5, 5, -5, -5);
    RunFrames(2);
    LiftFinger(Swipe({0, 100}, {10, -100}));
    RunFrames(2);
    EXPECT_EQ(icon->transform()->parent(), next->reparentTarget);
    EXPECT_EQ(SpriteOf(icon)->localSize(), Vector2(50, 40));
    EXPECT_EQ(PlaceOf(icon), Vector3::zero());

    const Ref<GameObject> plain = AddTouchable({}, {80, 70}); // whose icons have a holder, but no frame
    plain->AddComponent<UIDragDropContainer>()->reparentTarget = AddObject({}, plain)->transform();
    RunFrames(2);
    LiftFinger(Swipe({0, -100}, {10, 0}));
    RunFrames(2);
    EXPECT_EQ(SpriteOf(icon)->localSize(), Vector2(70, 60));
    LiftFinger(Swipe({0, 0}, {10, 100}));
    RunFrames(2);
    EXPECT_EQ(PlaceOf(icon), Vector3::zero());
}

TEST_F(DragAndDrop, AnIconThatFitsItsSlotKeepsItsSizeInAListOrFieldAndFitsTheSlotAgain) {
    bin->transform()->SetParent(AddClipPanel({150, 0}, {160, 200})->transform());
    const Ref<UIDragDropContainer> field = AddControl<UIDragDropContainer>({0, -60}, {190, 190});
    const Ref<GameObject> slot = AddTouchable({0, 100}, {60, 60});
    slot->AddComponent<UIDragDropContainer>();
    const Ref<UIDragDropItem> icon = AddControl<UIDragDropItem>({}, {30, 30}, slot);
    SpriteOf(icon)->SetAnchor(slot, 5, 5, -5, -5);
    RunFrames(2);
    LiftFinger(Swipe({0, 100}, {150, 0}));
    RunFrames(2);
    EXPECT_EQ(icon->transform()->parent(), bin->transform());
    EXPECT_EQ(SpriteOf(icon)->localSize(), Vector2(50, 50));
    EXPECT_EQ(icon->transform()->localPosition(), Vector3::zero());

    LiftFinger(Swipe({150, 50}, {40, -60}));
    RunFrames(2);
    EXPECT_EQ(icon->transform()->parent(), field->transform());
    EXPECT_EQ(SpriteOf(icon)->localSize(), Vector2(50, 50));
    EXPECT_NEAR(PlaceOf(icon).x, 40, 10.01);
    LiftFinger(Swipe({40, -60}, {10, 110}));
    RunFrames(2);
    EXPECT_EQ(icon->transform()->parent(), slot->transform());
    EXPECT_EQ(PlaceOf(icon), Vector3::zero());
}

TEST_F(DragAndDrop, AnIconMovesBetweenSlotsThatAreOnlyColliders) {
    const auto addSlot = [&](const Vector2& place) {
        const Ref<UIDragDropContainer> slot = Add<UIDragDropContainer>(place);
        slot->gameObject()->AddComponent<BoxCollider>()->SetSize({60, 60, 0});
        return slot;
    };
    const Ref<UIDragDropContainer> slot = addSlot({0, 100}), next = addSlot({0, -100});
    const Ref<UIDragDropItem> icon = AddControl<UIDragDropItem>({}, {30, 30}, slot->gameObject());
    SpriteOf(icon)->SetAnchor(slot->gameObject(), -20, -20, 20, 20);
    RunFrames(2);
    LiftFinger(Swipe({0, 100}, {10, -100}));
    RunFrames(2);
    EXPECT_EQ(icon->transform()->parent(), next->transform());
    EXPECT_EQ(SpriteOf(icon)->localSize(), Vector2(40, 40));
    EXPECT_EQ(PlaceOf(icon), Vector3::zero());
}

TEST_F(DragAndDrop, TheNumberOnAnIconGoesAlongThoughItsSlotPlacesIt) {
    const Ref<UIDragDropContainer> slot = AddControl<UIDragDropContainer>({0, 100}, {60, 60}),
                                   next = AddControl<UIDragDropContainer>({0, -100}, {80, 80});
    const Ref<UIDragDropItem> icon = AddControl<UIDragDropItem>({}, {40, 40}, slot->gameObject());
    const Ref<UISprite> number = AddSprite("Red", {}, {10, 10}, icon->gameObject());
    number->leftAnchor.Set(slot->transform(), 1, -15);
    number->rightAnchor.Set(slot->transform(), 1, -5);
    RunFrames(2);
    const int finger = Swipe({0, 100}, {100, 0});
    EXPECT_EQ(PlaceOf(number).x, 20);
    MoveFinger(finger, {0, -100});
    LiftFinger(finger);
    RunFrames(2);
    EXPECT_NEAR(next->transform()->InverseTransformPoint(number->worldCenter()).x, 30, 0.01);
}

TEST_F(DragAndDrop, AnIconThatAnchorsOnlyPlaceAtFirstStaysWhereItIsDroppedOnItsDesk) {
    const Ref<UIDragDropContainer> desk = AddControl<UIDragDropContainer>({0, -100}, {400, 80});
    const Ref<UIDragDropItem> icon = AddControl<UIDragDropItem>({}, {40, 40}, desk->gameObject());
    SpriteOf(icon)->updateAnchors = UIRect::AnchorUpdate::OnEnable;
    SpriteOf(icon)->leftAnchor.Set(desk->transform(), 0, 10);
    SpriteOf(icon)->rightAnchor.Set(desk->transform(), 0, 50);
    RunFrames(2);
    EXPECT_EQ(PlaceOf(icon).x, -170);
    LiftFinger(Swipe({-170, -100}, {0, -100}));
    RunFrames(2);
    EXPECT_NEAR(PlaceOf(icon).x, 0, 10.01);
}

TEST_F(DragAndDrop, AnIconThatItsWindowPlacesStaysInTheSlotWhereItIsDropped) {
    const Ref<UIDragDropItem> icon = AddControl<UIDragDropItem>({0, -100}, {40, 40});
    const Ref<UIGrid> bag = Add<UIGrid>({100, -100});
    const Ref<UIDragDropContainer> slot = AddControl<UIDragDropContainer>({}, {60, 60}, bag->gameObject());
    SpriteOf(icon)->leftAnchor.Set(root->transform(), 0.5f, -20);
    SpriteOf(icon)->rightAnchor.Set(root->transform(), 0.5f, 20);
    RunFrames(2);
    LiftFinger(Swipe({0, -100}, {100, -100}));
    RunFrames(2);
    EXPECT_EQ(icon->transform()->parent(), slot->transform());
    EXPECT_NEAR(PlaceOf(icon).x, 0, 10.01);
}

TEST_F(DragAndDrop, AnItemThatShiftsWhenPressedGoesToTheCellThatItsListGivesIt) {
    for (const auto& each : {item, second}) each->gameObject()->AddComponent<UIButtonOffset>();
    LiftFinger(Swipe({-150, 0}, {0, 0}));
    RunSeconds(0.5);
    EXPECT_EQ(PlaceOf(item), Vector3::zero());
    EXPECT_EQ(PlaceOf(second), Vector3(0, -50, 0));
}

TEST_F(DragAndDrop, AnItemKeepsItsPlaceAndSizeWhenItMovesToAnotherUI) {
    constexpr int kLayer = 9;
    const Ref<GameObject> other = BrixTools::CreateUI(false, kLayer)->gameObject();
    other->GetComponent<UIRoot>()->minimumHeight = 640;
    other->transform()->SetPosition({10, 0, 0});
    Add<UIDragDropRoot>({}, other);
    const Ref<UIDragDropContainer> shelf = AddControl<UIDragDropContainer>({0, 200}, {200, 100}, other);
    RunFrames(2);
    const auto expectAt = [](const Ref<UIDragDropItem>& carried, const Vector2& place) {
        const Ref<Camera> eye = BrixTools::FindCameraForLayer(carried->gameObject()->layer());
        const Vector2 seen = eye->WorldToScreenPoint(carried->transform()->position());
        EXPECT_LT((seen - place - Vector2(240, 160)).magnitude(), 1) << seen.ToString().Utf8();
    };

    int finger = Swipe({-150, 0}, {50, 0});
    expectAt(item, {50, 0});
    MoveFinger(finger, {0, 100});
    expectAt(item, {0, 100});
    LiftFinger(finger);
    EXPECT_EQ(item->transform()->parent(), shelf->transform());
    expectAt(item, {0, 100});
    EXPECT_NEAR(PlaceOf(item).y, 0, 1);
    EXPECT_NEAR(item->transform()->localScale().x, 1, 1e-3);

    finger = Swipe({-150, 0}, {50, 0});
    list->animateSmoothly = true;
    LiftFinger(finger);
    EXPECT_EQ(second->transform()->parent(), list->transform());
    expectAt(second, {50, 0});
    EXPECT_NEAR(second->transform()->localScale().x, 1, 1e-3);
}

TEST_F(DragAndDrop, AnItemStaysUnderTheFingerInAPerspectiveUI) {
    const Ref<GameObject> other = BrixTools::CreateUI(true, 9)->gameObject();
    Add<UIDragDropRoot>({}, other)->transform()->SetLocalRotation(Quaternion::Euler(0, 40, 0));
    RunFrames(2);
    const int finger = Swipe({-150, 0}, {50, 100});
    const Vector2 seen = BrixTools::FindCameraForLayer(9)->WorldToScreenPoint(item->transform()->position());
    EXPECT_LT((seen - Vector2(290, 260)).magnitude(), 1) << seen.ToString().Utf8();
    LiftFinger(finger);
    EXPECT_EQ(item->transform()->parent(), list->transform());
    EXPECT_NEAR(PlaceOf(item).z, 0, 1e-3);
}

TEST_F(DragAndDrop, TheExampleItemPlacesAPrefabOnASurface) {
    const Ref<ExampleDragDropItem> seed = AddControl<ExampleDragDropItem>({0, 100});
    seed->prefab = AddObject();
    const Ref<ExampleDragDropSurface> ground = AddControl<ExampleDragDropSurface>({0, -100});
    RunFrames(2);
    LiftFinger(Swipe({0, 100}, {10, -100}));
    RunFrames();
    EXPECT_FALSE(seed);
    EXPECT_THAT(UIDragDropItem::draggedItems, IsEmpty());
    ASSERT_EQ(ground->transform()->childCount(), 1);
    EXPECT_NEAR(PlaceOf(ground->transform()->GetChild(0)).x, 10, 1);
}
