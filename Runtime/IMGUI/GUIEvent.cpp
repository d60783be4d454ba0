#include "Runtime/IMGUI/GUIEvent.h"

InputEventQueue& GetInputEventQueue() {
    static InputEventQueue s_Queue;
    return s_Queue;
}
