#pragma once
#include "Platform/App/Geometry.h"
#include <memory>
#include <vector>

namespace App {
/// How the content is turned. The numbers are those of the engine.
enum class Orientation : int { Unknown, Portrait, PortraitUpsideDown, LandscapeLeft, LandscapeRight };
constexpr bool IsLandscape(Orientation orientation) {
    return orientation == Orientation::LandscapeLeft || orientation == Orientation::LandscapeRight;
}

/// A display, or the window that stands for one.
class Screen {
public:
    Screen(Size points, double scale);
    virtual ~Screen() = default;
    Screen(const Screen&) = delete;
    Screen& operator=(const Screen&) = delete;

    // In points, as its content is turned now.
    Rect GetBounds() const { return {0, 0, m_Size.width, m_Size.height}; }
    double GetScale() const { return m_Scale; } // pixels a point
    Size GetPixelSize() const { return {m_Size.width * m_Scale, m_Size.height * m_Scale}; }
    Orientation GetOrientation() const { return m_Orientation; }

    /// Turns the content; the screen takes the shape that goes with that.
    void Turn(Orientation orientation);
    void Resize(Size points, double scale); // and the windows on it

protected:
    virtual void ShapeChanged() {} // after Turn

private:
    Size m_Size;
    double m_Scale;
    Orientation m_Orientation;
};

const std::vector<std::unique_ptr<Screen>>& GetScreens(); // the main one comes first
Screen& GetMainScreen();
} // namespace App
