#pragma once
#include "Platform/App/Geometry.h"
#include <memory>
#include <vector>

namespace App {
/// The content's rotation, with the numbers that the engine uses.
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

    // In points, with the content's current rotation.
    Rect GetBounds() const { return {0, 0, m_Size.width, m_Size.height}; }
    double GetScale() const { return m_Scale; } // pixels per point
    Size GetPixelSize() const { return {m_Size.width * m_Scale, m_Size.height * m_Scale}; }
    Orientation GetOrientation() const { return m_Orientation; }

    /// Rotates the content. Between portrait and landscape, the screen's width and height are swapped.
    void Turn(Orientation orientation);
    void Resize(Size points, double scale); // also resizes the windows on it

protected:
    virtual void ShapeChanged() {} // called after Turn has swapped width and height

private:
    Size m_Size;
    double m_Scale;
    Orientation m_Orientation;
};

const std::vector<std::unique_ptr<Screen>>& GetScreens(); // the main one comes first
Screen& GetMainScreen();
} // namespace App
