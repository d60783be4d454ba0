#pragma once
#include "ScriptApi/EventSystems/BaseEventData.h"

namespace UlmarEngine::EventSystems {

enum class MoveDirection { Left, Up, Right, Down, None };

/// A move by the arrow keys or a game pad's stick.
class AxisEventData : public BaseEventData {
public:
    static void Describe(Description<AxisEventData>& type);
    using BaseEventData::BaseEventData;

    Vector2 moveVector;
    MoveDirection moveDir = MoveDirection::None;
};

} // namespace UlmarEngine::EventSystems
