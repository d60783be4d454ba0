#pragma once
#include "Platform/App/View.h"
#include <functional>
#include <string>

namespace App {
class Button : public View {
public:
    using View::View;
    std::string title;
    std::function<void()> onTap;

    void Draw(Canvas& canvas) override;
    void TouchesChanged(TouchPhase phase, const TouchEvent& event) override;
};

/// A bar with its items side by side.
class Toolbar : public View {
public:
    using View::View;
    void SetItems(std::vector<View*> items);

    void Draw(Canvas& canvas) override;
    void LayoutSubviews() override;
};

class ImageView : public View {
public:
    using View::View;
    std::shared_ptr<const Picture> picture; // stretched over the bounds

    void Draw(Canvas& canvas) override;
};

/// A spinner that shows that something is in progress.
class ActivityIndicator : public View {
public:
    enum Style : int { kWhiteLarge, kWhite, kGray };
    explicit ActivityIndicator(int style = kWhiteLarge);
    const int style;
    bool animating = false;

    void Draw(Canvas& canvas) override;
};
} // namespace App
