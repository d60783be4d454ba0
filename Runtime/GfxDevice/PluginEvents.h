#pragma once
#include "Runtime/Core/Memory.h"

/// A native plug-in that calls the graphics library itself. The engine registers none.
struct RenderPlugin {
    void (*onRenderEvent)(int eventID) = nullptr;
};
Vector<RenderPlugin, MemLabel::DynamicArray>& GetRenderPlugins();

/// Calls all plug-ins. The device drops its cached state before and after each.
void IssuePluginEvent(int eventID);
