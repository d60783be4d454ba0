#pragma once
#include "Runtime/GfxDevice/GfxDevice.h"

/// Shadows are solid even where the scene is drawn in wireframe.
class WireframeOff {
public:
    WireframeOff() : m_WasOn(GetGfxDevice().GetWireframe()) { GetGfxDevice().SetWireframe(false); }
    ~WireframeOff() { GetGfxDevice().SetWireframe(m_WasOn); }
    WireframeOff(const WireframeOff&) = delete;

private:
    const bool m_WasOn;
};
