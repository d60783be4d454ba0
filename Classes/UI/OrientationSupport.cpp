/*
 * Converts between the system's and the engine's orientations and turns a view independently of
 * its controller. OrientView builds on the other functions: it works out the rotation the view
 * needs and swaps the sides of its bounds when that is a quarter turn.
 */
#include "Classes/UI/OrientationSupport.h"
#include "Platform/App/Device.h"
#include <cmath>
#include <numbers>

static int OrPortrait(int orientation) {
    return IsPortrait(orientation) || IsLandscape(orientation) ? orientation : int(kPortrait);
}

int ScreenOrientationFromInterfaceOrientation(App::Orientation orientation) { return OrPortrait(int(orientation)); }

App::Orientation InterfaceOrientationFromScreenOrientation(int orientation) {
    return App::Orientation(OrPortrait(orientation));
}

App::AffineTransform TransformForOrientation(int orientation) {
    switch (orientation) {
    case kPortraitUpsideDown: return App::AffineTransform::Rotation(std::numbers::pi);
    case kLandscapeLeft: return App::AffineTransform::Rotation(std::numbers::pi / 2);
    case kLandscapeRight: return App::AffineTransform::Rotation(-std::numbers::pi / 2);
    }
    // Portrait, and any number without a case, gets no rotation.
    return {};
}

App::AffineTransform TransformBetweenOrientations(int from, int to) {
    // Undoes the first rotation, then applies the second: from landscape left to landscape right
    // that is -90 - 90 = -180 degrees, a half turn.
    return TransformForOrientation(from).Inverse().Then(TransformForOrientation(to));
}

void OrientView(const App::ViewController& controller, App::View& view, int orientation) {
    int from = ScreenOrientationFromInterfaceOrientation(controller.GetOrientation());
    // Older systems rotate the views in the window instead.
    bool windowTurns = App::IsVersionAtLeast(App::GetDevice().interfaceVersion, "8.0");
    App::AffineTransform transform =
        windowTurns ? TransformBetweenOrientations(from, orientation) : TransformForOrientation(orientation);
    // Only the turn from the view's present transform matters for its size. A quarter turn makes
    // 320x568 into 568x320; a repeated call gives no change, so the sides aren't swapped back.
    App::AffineTransform change = view.GetTransform().Inverse().Then(transform);
    App::Size size = view.GetBounds().GetSize();
    view.SetTransform(transform);
    view.SetBounds({0, 0, std::abs(size.width * change.a + size.height * change.c),
                    std::abs(size.width * change.b + size.height * change.d)});
}
