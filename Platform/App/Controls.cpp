/*
 * Runs a button's action when a touch ends within its bounds, and lays out a toolbar's items in a
 * row, in the order of its subviews.
 */
#include "Platform/App/Controls.h"

namespace App {
void Button::TouchesChanged(TouchPhase phase, const TouchEvent& event) {
    if (phase != TouchPhase::Ended || !onTap || !GetBounds().Contains(event.touches.front()->GetLocation(*this)))
        return;
    auto tap = onTap; // the button may go with it
    tap();
}

void Toolbar::SetItems(std::vector<View*> items) {
    while (!GetSubviews().empty()) GetSubviews().back()->RemoveFromParent();
    for (View* item : items) AddSubview(*item);
}

void Toolbar::LayoutSubviews() {
    constexpr double kGap = 6;
    double x = kGap, height = GetBounds().height;
    for (View* item : GetSubviews()) {
        Size size = item->GetBounds().GetSize();
        // Items 40 and 60 wide begin at x = 6 and 52. In a bar 44 high, one that is 30 high gets y
        // = 7.
        item->SetFrame({x, (height - size.height) / 2, size.width, size.height});
        x += size.width + kGap;
    }
}
} // namespace App
