#include "Runtime/GfxDevice/PluginEvents.h"
#include "Runtime/GfxDevice/GfxDevice.h"

Vector<RenderPlugin, MemLabel::DynamicArray>& GetRenderPlugins() {
    static Vector<RenderPlugin, MemLabel::DynamicArray> s_Plugins;
    return s_Plugins;
}

void IssuePluginEvent(int eventID) {
    if (!HasGfxDevice()) return;
    auto& plugins = GetRenderPlugins();
    for (size_t i = 0; i < plugins.size(); ++i) { // by index, since a plug-in may register others
        auto onRenderEvent = plugins[i].onRenderEvent;
        if (!onRenderEvent) continue;
        GetExecutingGfxDevice().BeforePluginEvent();
        onRenderEvent(eventID);
        GetExecutingGfxDevice().AfterPluginEvent();
    }
}
