#pragma once
#include "Tests/ToolkitControls/ControlsWorld.h"
#include "Toolkit/Controls/UIScrollBar.h"
#include "Toolkit/Scrolling/UIDragScrollView.h"
#include "Toolkit/Scrolling/UIScrollView.h"

struct Scrolling : ControlsWorld {
    /// Makes a view of 200 by 200 pixels with a row or column of items of 100 by 100. The first item is in its middle.
    void MakeList(UIScrollView::Movement movement, int count) {
        view = AddClipPanel({}, {200, 200})->gameObject()->AddComponent<UIScrollView>();
        view->movement = movement;
        content = AddObject({}, view->gameObject());
        const Vector2 step = movement == UIScrollView::Movement::Vertical ? Vector2{0, -100} : Vector2{100, 0};
        for (int i = 0; i < count; ++i)
            items.Add(AddControl<UIDragScrollView>(step * float(i), {100, 100}, content)->gameObject());
    }
    /// Makes a column of ten items, scrolled to the top. The view's y is 50 at the top and 850 at the bottom.
    void MakeColumn() {
        MakeList(UIScrollView::Movement::Vertical, 10);
        view->ResetPosition();
    }
    Ref<UIScrollBar> AddBar() {
        const Ref<UIScrollBar> bar = AddControl<UIScrollBar>({150, 0}, {20, 200});
        bar->SetForegroundWidget(AddSprite("Green", {}, {20, 200}, bar->gameObject()));
        bar->SetFillDirection(UIProgressBar::FillDirection::TopToBottom);
        bar->SetValue(0);
        view->verticalScrollBar = bar;
        return bar;
    }

    Ref<UIScrollView> view;
    Ref<GameObject> content;
    List<Ref<GameObject>> items;
};
