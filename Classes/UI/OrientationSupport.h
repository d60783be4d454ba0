#pragma once
#include "Platform/App/ViewController.h"
#include "Runtime/Screen/ScreenManager.h"

// App::Orientation and the engine's ScreenOrientation share their numbers. Anything but the four orientations converts
// to portrait.

int ScreenOrientationFromInterfaceOrientation(App::Orientation orientation);
App::Orientation InterfaceOrientationFromScreenOrientation(int orientation);

// The rotation that shows in one orientation what was drawn for portrait, or for another orientation.
App::AffineTransform TransformForOrientation(int orientation);
App::AffineTransform TransformBetweenOrientations(int from, int to);

/// Rotates a controller's view to the given orientation, and leaves the controller's own as it is.
void OrientView(const App::ViewController& controller, App::View& view, int orientation);
