#pragma once
#include "Tests/ToolkitControls/ControlsWorld.h"
#include "Toolkit/Arranging/UIGrid.h"
#include "Toolkit/Dragging/UIDragDropContainer.h"
#include "Toolkit/Dragging/UIDragDropItem.h"
#include "Toolkit/Dragging/UIDragDropRoot.h"
#include "Toolkit/Scrolling/UIDragScrollView.h"
#include "Toolkit/Scrolling/UIScrollView.h"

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
