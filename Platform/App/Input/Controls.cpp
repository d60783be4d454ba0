#include "Platform/App/Input/Controls.h"

#include "Platform/App/Clock.h"
#include <cmath>
#include <numbers>

namespace App {
void Button::Draw(Canvas& canvas) {
    canvas.DrawText(title, GetBounds(), 17, {0, 0.35, 0.85, 1}, Canvas::Align::Center);
}

void Button::TouchesChanged(TouchPhase phase, const TouchEvent& event) {
    if (phase != TouchPhase::Ended || !onTap || !GetBounds().Contains(event.touches.front()->GetLocation(*this)))
        return;
    auto tap = onTap; // a copy, as the callback may destroy the button
    tap();
}

void Toolbar::SetItems(std::vector<View*> items) {
    while (!GetSubviews().empty()) GetSubviews().back()->RemoveFromParent();
    for (View* item : items) AddSubview(*item);
}

void Toolbar::Draw(Canvas& canvas) { canvas.Fill(GetBounds(), {0.85, 0.85, 0.87, 1}); }

void Toolbar::LayoutSubviews() {
    constexpr double kGap = 6;
    double x = kGap, height = GetBounds().height;
    for (View* item : GetSubviews()) {
        Size size = item->GetBounds().GetSize();
        item->SetFrame({x, (height - size.height) / 2, size.width, size.height});
        x += size.width + kGap;
    }
}

void ImageView::Draw(Canvas& canvas) {
    if (picture) canvas.DrawPicture(*picture, GetBounds());
}

static Rect GetIndicatorFrame(int style) {
    const double side = style == ActivityIndicator::kWhiteLarge ? 37 : 20;
    return {0, 0, side, side};
}
ActivityIndicator::ActivityIndicator(int style) : View(GetIndicatorFrame(style)), style(style) {}

void ActivityIndicator::Draw(Canvas& canvas) {
    constexpr int kSpokes = 12;
    if (!animating) return;
    Point middle = {GetBounds().width / 2, GetBounds().height / 2};
    const double shade = style == kGray ? 0.5 : 1;
    double bright = std::fmod(GetTime(), 1) * kSpokes; // the brightest spoke goes round once a second
    for (int spoke = 0; spoke < kSpokes; ++spoke) {
        double angle = spoke * 2 * std::numbers::pi / kSpokes, x = std::sin(angle), y = -std::cos(angle);
        double alpha = 1 - std::fmod(bright - spoke + kSpokes, kSpokes) / kSpokes;
        canvas.DrawLine({middle.x + x * middle.x / 2, middle.y + y * middle.y / 2},
                        {middle.x + x * middle.x * 0.9, middle.y + y * middle.y * 0.9}, middle.x / 6,
                        {shade, shade, shade, alpha});
    }
}
} // namespace App
