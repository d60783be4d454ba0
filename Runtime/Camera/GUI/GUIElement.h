#pragma once
#include "Runtime/Math/Geometry/Rect.h"
#include "Runtime/Math/Vector2.h"
#include "Runtime/Objects/Behaviour.h"

/// Something that GUI layers draw over their cameras' pictures while it is enabled. The local z of its transform is its
/// depth: greater is on top. Rectangles are in pixels.
class GUIElement : public Behaviour {
    ENGINE_CLASS(GUIElement, Behaviour, 133)
public:
    virtual void Draw(const Rectf& cameraRect) = 0;
    virtual Rectf GetScreenRect(const Rectf& cameraRect) = 0;
    bool HitTest(const Vector2f& point, const Rectf& cameraRect);

protected:
    void JoinManager() override;
    void LeaveManager() override;
};
