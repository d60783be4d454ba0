#include "Tests/ToolkitControls/DragAndDropTest.h"
#include "Toolkit/Buttons/UIButton.h"
#include "Toolkit/Buttons/UIButtonOffset.h"
#include "Toolkit/Dragging/UIDragDropContainer.h"
#include "Toolkit/Dragging/UIDragDropItem.h"
#include "Toolkit/Dragging/UIDragDropRoot.h"
#include "Toolkit/Examples/Interface/ExampleDragDropItem.h"
#include "Toolkit/Examples/Interface/ExampleDragDropSurface.h"
#include "Toolkit/Scrolling/UIDragScrollView.h"
#include "Toolkit/Scrolling/UIScrollView.h"
#include "Toolkit/Triggers/UIEventTrigger.h"
#include "Toolkit/Triggers/UIForwardEvents.h"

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
