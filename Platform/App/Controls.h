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

    void TouchesChanged(TouchPhase phase, const TouchEvent& event) override;
};

/// A bar that puts its items side by side.
class Toolbar : public View {
public:
    using View::View;
    void SetItems(std::vector<View*> items);

    void LayoutSubviews() override;
};
} // namespace App
