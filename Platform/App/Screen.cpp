/*
 * Passes a change of size or scale on to the windows of the screen and then to the keyboard; a
 * turn between portrait and landscape is such a change with the sides swapped.
 */
#include "Platform/App/Screen.h"
#include "Platform/App/Input/TextInput.h"
#include "Platform/App/ViewController.h"

namespace App {
// A square counts as portrait.
static Orientation OrientationOf(Size size) {
    return size.width > size.height ? Orientation::LandscapeLeft : Orientation::Portrait;
}

Screen::Screen(Size points, double scale) : m_Size(points), m_Scale(scale), m_Orientation(OrientationOf(points)) {}

void Screen::Turn(Orientation orientation) {
    // Compared before the old orientation is overwritten.
    bool turned = IsLandscape(orientation) != IsLandscape(m_Orientation);
    m_Orientation = orientation;
    if (!turned) return;
    Resize({m_Size.height, m_Size.width}, m_Scale);
    ShapeChanged();
}

void Screen::Resize(Size points, double scale) {
    m_Size = points;
    m_Scale = scale;
    for (Window* window : GetWindows()) {
        if (window->screen == this) {
            window->SetFrame(GetBounds());
            window->SetContentScale(scale);
        }
    }
    MoveKeyboard();
}
} // namespace App
