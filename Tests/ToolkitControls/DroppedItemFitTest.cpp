#include "Tests/ToolkitControls/DragAndDropTest.h"
#include "Toolkit/Arranging/UIGrid.h"
#include "Toolkit/Buttons/UIButtonScale.h"
#include "Toolkit/Dragging/UIDragDropContainer.h"
#include "Toolkit/Dragging/UIDragDropItem.h"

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

TEST_F(DragAndDrop, AnItemThatGrowsUnderTheHandKeepsItsOwnSize) {
    item->gameObject()->AddComponent<UIButtonScale>();
    carrier->transform()->SetLocalScale({0.8f, 0.8f, 1});
    const int finger = PressFinger({-150, 0});
    RunSeconds(0.3);
    MoveFinger(finger, {150, 0});
    LiftFinger(finger);
    RunSeconds(0.3);
    EXPECT_NEAR(item->transform()->localScale().x, 1, 0.0001);
}

TEST_F(DragAndDrop, AStretchedRowLeavesItsListAndFitsItAgain) {
    const Ref<UISprite> row = SpriteOf(item);
    row->SetDepth(20);
    row->leftAnchor.Set(view->transform(), 0, 10);
    row->rightAnchor.Set(view->transform(), 1, -10);
    AddControl<UIDragDropContainer>({-150, 0}, {100, 200})->reparentTarget = list->transform();
    RunFrames(2);
    const int finger = Swipe({-150, 0}, {0, 0});
    EXPECT_NEAR(PlaceOf(item).x, 0, 10.01);
    MoveFinger(finger, {150, 0});
    LiftFinger(finger);
    RunFrames(2);
    EXPECT_EQ(row->width(), 80);
    EXPECT_EQ(row->worldCenter().x * 160, 150);
    row->SetWidth(60);
    LiftFinger(Swipe({150, 50}, {-150, 80}));
    RunFrames(2);
    EXPECT_EQ(row->width(), 80);
    EXPECT_EQ(row->worldCenter().x * 160, -150);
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
    EXPECT_EQ(icon->transform()->parent(), next->transform());
    EXPECT_EQ(PlaceOf(number).x, 20);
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
