#include "Toolkit/Buttons/UIButtonKeys.h"

namespace UlmarEngine::Brix {

void UIButtonKeys::Describe(Description<UIButtonKeys>& type) {
    type.Class<UIKeyNavigation>("UIButtonKeys");
    type.Field("selectOnClick", &UIButtonKeys::selectOnClick);
    type.Field("selectOnUp", &UIButtonKeys::selectOnUp);
    type.Field("selectOnDown", &UIButtonKeys::selectOnDown);
    type.Field("selectOnLeft", &UIButtonKeys::selectOnLeft);
    type.Field("selectOnRight", &UIButtonKeys::selectOnRight);
}

void UIButtonKeys::Upgrade() {
    const auto move = [](Ref<UIButtonKeys>& older, Ref<GameObject>& newer) {
        if (older && !newer) newer = std::exchange(older, nullptr)->gameObject();
    };
    move(selectOnClick, onClick);
    move(selectOnLeft, onLeft);
    move(selectOnRight, onRight);
    move(selectOnUp, onUp);
    move(selectOnDown, onDown);
}

void UIButtonKeys::OnEnable() {
    Upgrade();
    UIKeyNavigation::OnEnable();
}

} // namespace UlmarEngine::Brix
