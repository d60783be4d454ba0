#pragma once
#include "ScriptApi/Graphics/RenderBuffer.h"

namespace UlmarEngine {

/// A screen that is connected. The first one is the game's own.
class Display : public ScriptObject {
public:
    static void Describe(Description<Display>& type);
    explicit Display(intptr_t nativeDisplay = 0) : nativeDisplay(nativeDisplay) {}

    /// Made anew whenever a screen comes or goes. Until the engine has told, there is one without a size.
    static const Array<Ref<Display>>& displays();
    static Ref<Display> main();
    using DisplaysUpdatedDelegate = Delegate<void()>;
    static DisplaysUpdatedDelegate onDisplaysUpdated; ///< in the frame after a change of the list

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

    intptr_t nativeDisplay; ///< the engine's
};

} // namespace UlmarEngine
