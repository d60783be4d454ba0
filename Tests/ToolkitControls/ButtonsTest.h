#pragma once
#include "Tests/ToolkitControls/ControlsWorld.h"
#include "Toolkit/Buttons/UIButton.h"

struct Buttons : ControlsWorld {
    Ref<UIButton> AddButton(const Vector2& position = {}) {
        const Ref<UIButton> button = AddControl<UIButton>(position);
        button->tweenTarget = button->gameObject();
        button->duration = 0.05f;
        return button;
    }
};
