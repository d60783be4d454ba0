#include "Runtime/Screen/WindowRect.h"
#include "Runtime/Modules/ICameras.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Screen/ScreenManager.h"

RectInt GetWindowRect() {
    if (!GetICameras()) return {0, 0, GetScreenManager().GetWidth(), GetScreenManager().GetHeight()};
    const Rectf window = GetICameras()->GetWindowRect();
    return {int(window.x), int(window.y), int(window.width), int(window.height)};
}
