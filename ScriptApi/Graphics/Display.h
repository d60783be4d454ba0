#pragma once
#include "ScriptApi/Graphics/RenderBuffer.h"

namespace UlmarEngine {

/// A screen that is connected. The first one is the game's own.
class Display : public ScriptObject {
public:
    static void Describe(Description<Display>& type);
    explicit Display(intptr_t nativeDisplay = 0) : nativeDisplay(nativeDisplay) {}

    /// Rebuilt whenever a screen is connected or disconnected. Until the engine has reported its screens, there is one
    /// display of size 0.
    static const Array<Ref<Display>>& displays();
    static Ref<Display> main();
    using DisplaysUpdatedDelegate = Delegate<void()>;
    static DisplaysUpdatedDelegate onDisplaysUpdated; ///< called in the frame after displays() has changed

    int32_t renderingWidth() const; ///< in pixels
    int32_t renderingHeight() const;
    int32_t systemWidth() const;
    int32_t systemHeight() const;
    RenderBuffer colorBuffer() const;
    RenderBuffer depthBuffer() const;
    void Activate() const;
    void SetRenderingResolution(int32_t w, int32_t h) const;

private:
    // The engine calls these by name.
    static void RecreateDisplayList(const Array<intptr_t>& nativeDisplay);
    static void FireDisplaysUpdated();

    intptr_t nativeDisplay; ///< the engine's handle
};

} // namespace UlmarEngine
