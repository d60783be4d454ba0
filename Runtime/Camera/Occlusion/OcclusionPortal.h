#pragma once
#include "Runtime/Objects/Component.h"

/// A door in the level's occlusion data. While it is closed, nothing behind its gate is drawn.
class OcclusionPortal : public Component {
    ENGINE_CLASS(OcclusionPortal, Component, 41)
public:
    bool IsOpen() const { return m_Open || !IsActive(); }
    void SetOpen(bool open) { m_Open = open; }

private:
    bool m_Open = true;
};
