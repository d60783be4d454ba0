#include "ScriptApi/Physics/BoxCollider.h"
#include "Tests/ToolkitControls/DragAndDropTest.h"
#include "Toolkit/Arranging/UIGrid.h"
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
    const Ref<UIPanel> nextView = AddClipPanel({150, 0}, {140, 200});
    nextView->transform()->SetParent(AddSprite("White", {150, 0}, {140, 200})->transform());
    bin->transform()->SetParent(nextView->transform());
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

    const Ref<GameObject> table = AddTouchable({}, {80, 70}); // without a frame
    table->AddComponent<UIDragDropContainer>()->reparentTarget = AddObject({}, table)->transform();
    SpriteOf(icon)->SetDepth(20);
    RunFrames(2);
    LiftFinger(Swipe({0, -100}, {10, 0}));
    RunFrames(2);
    EXPECT_EQ(SpriteOf(icon)->localSize(), Vector2(50, 40));
    EXPECT_EQ(icon->transform()->parent()->parent(), table->transform());
    LiftFinger(Swipe({10, 0}, {10, 100}));
    RunFrames(2);
    EXPECT_EQ(icon->transform()->parent(), slot->reparentTarget);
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
