#pragma once
#include "Runtime/Core/Memory.h"

/// A native plug-in that draws something of its own. The engine brings none.
struct RenderPlugin {
    void (*onRenderEvent)(int eventID) = nullptr;
};
Vector<RenderPlugin, MemLabel::DynamicArray>& GetRenderPlugins();

/// Lets each of them draw. The device forgets its state around that.
void IssuePluginEvent(int eventID);
