#pragma once
#include "ScriptApi/UI/Controls/Slider.h"
#include "Tests/UI/Helpers.h"

namespace UlmarEngine::UI {

using Direction = Slider::Direction;
using EventSystems::MoveDirection;

struct Controls : testing::Test {
    CanvasWorld world;

    template <class T> Ref<T> Add(const Rect& rect, const Ref<Component>& parent = nullptr) {
        return AddTo<T>(world.AddImage(rect, Color::white(), parent));
    }
    /// Adds a slider or scroll bar from x = 100 to 200.
    template <class T> Ref<T> AddWithHandle(float handleWidth) {
        const auto control = Add<T>({100, 100, 100, 20});
        const auto handle = RectOf(world.AddImage({0, 0, 0, 0}, Color::red(), control));
        handle->SetSizeDelta({handleWidth, 0});
        control->SetHandleRect(handle);
        world.RunFrames();
        return control;
    }
    void Move(const Ref<Selectable>& from, MoveDirection direction) {
        const auto data = New<AxisEventData>(world.eventSystem);
        data->moveDir = direction;
        from->OnMove(data);
    }
    Ref<GameObject> Selected() { return world.eventSystem->currentSelectedGameObject(); }
};

} // namespace UlmarEngine::UI
