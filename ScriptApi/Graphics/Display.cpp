/*
 * Keeps the script side's list of screens and passes size, buffer and activation requests to the
 * engine. A Display holds only a native handle, so sizes and buffers are fetched anew at each
 * call. The engine replaces the list through RecreateDisplayList and announces the change
 * separately through FireDisplaysUpdated.
 */
#include "ScriptApi/Graphics/Display.h"

namespace UlmarEngine {
namespace {
using GetExtents = Native<void(intptr_t display, int32_t& width, int32_t& height)>;
GetExtents getRenderingExtents{"UlmarEngine.Display::GetRenderingExtImpl"};
GetExtents getSystemExtents{"UlmarEngine.Display::GetSystemExtImpl"};
Native<void(intptr_t display, RenderBuffer& color, RenderBuffer& depth)> getRenderingBuffers{
    "UlmarEngine.Display::GetRenderingBuffersImpl"};
Native<void(intptr_t display)> activateDisplay{"UlmarEngine.Display::ActivateDisplayImpl"};
Native<void(intptr_t display, int32_t width, int32_t height)> setRenderingResolution{
    "UlmarEngine.Display::SetRenderingResolutionImpl"};

// The zeros are set before the constructor body runs, so a size the engine does not write reads as
// 0. One call fetches both numbers, and each accessor below keeps one of them.
struct Extents {
    Extents(const GetExtents& get, intptr_t display) { get(display, width, height); }
    int32_t width = 0, height = 0;
};
struct Buffers {
    explicit Buffers(intptr_t display) { getRenderingBuffers(display, color, depth); }
    RenderBuffer color, depth;
};

// displays must stay declared before _mainDisplay: members are initialised in declaration order,
// and the second reads element 0 of the first.
struct DisplayList {
    Array<Ref<Display>> displays{New<Display>()};
    Ref<Display> _mainDisplay = displays[0];
};
// The list is built on the first call, so no Display is made before something asks for it.
DisplayList& GetList() {
    static DisplayList s_List;
    return s_List;
}
} // namespace

Display::DisplaysUpdatedDelegate Display::onDisplaysUpdated;

void Display::Describe(Description<Display>& type) {
    type.Class<ScriptObject>("UlmarEngine.Display");
    type.Method("RecreateDisplayList", &Display::RecreateDisplayList);
    type.Method("FireDisplaysUpdated", &Display::FireDisplaysUpdated);
    type.ResetStatics([] {
        // A fresh DisplayList again holds one display with handle 0, which is also the main one.
        GetList() = {};
        onDisplaysUpdated = nullptr;
    });
}

const Array<Ref<Display>>& Display::displays() { return GetList().displays; }
Ref<Display> Display::main() { return GetList()._mainDisplay; }

int32_t Display::renderingWidth() const { return Extents(getRenderingExtents, nativeDisplay).width; }
int32_t Display::renderingHeight() const { return Extents(getRenderingExtents, nativeDisplay).height; }
int32_t Display::systemWidth() const { return Extents(getSystemExtents, nativeDisplay).width; }
int32_t Display::systemHeight() const { return Extents(getSystemExtents, nativeDisplay).height; }
RenderBuffer Display::colorBuffer() const { return Buffers(nativeDisplay).color; }
RenderBuffer Display::depthBuffer() const { return Buffers(nativeDisplay).depth; }
void Display::Activate() const { activateDisplay(nativeDisplay); }
void Display::SetRenderingResolution(int32_t w, int32_t h) const { setRenderingResolution(nativeDisplay, w, h); }

// Needs at least one handle, since element 0 becomes the main display. Each call makes new Display
// objects, so a Ref kept from before still has its old handle but is no longer in the list.
void Display::RecreateDisplayList(const Array<intptr_t>& nativeDisplay) {
    Array<Ref<Display>> displays;
    for (intptr_t display : nativeDisplay) displays.Add(New<Display>(display));
    GetList().displays = std::move(displays);
    GetList()._mainDisplay = GetList().displays[0];
}
void Display::FireDisplaysUpdated() {
    if (onDisplaysUpdated != nullptr) onDisplaysUpdated();
}

} // namespace UlmarEngine
