#pragma once
#include "Toolkit/Layout/ContainerFollower.h"

namespace UlmarEngine::Brix {

/// Moves its object to a side or corner of a container, or of a camera's view. Useful for objects that have no UIRect.
class UIAnchor : public ContainerFollower {
public:
    static void Describe(Description<UIAnchor>& type);

    enum class Side { BottomLeft, Left, TopLeft, Top, TopRight, Right, BottomRight, Bottom, Center };

    Side side = Side::Center;
    Vector2 relativeOffset; ///< as fractions of the container's size
    Vector2 pixelOffset;

private:
    bool IsFree() const override;
    void Follow() override;
    Vector3 GetPoint() const;
    void PlaceInContainer();
    void PlaceOnScreen();
    void MoveTo(Vector3 point, bool onWholeUnits); ///< the point is in world space
};

} // namespace UlmarEngine::Brix
