#pragma once
#include "Platform/App/ViewController.h"
#include "Runtime/Screen/ScreenManager.h"

// Orientations have the same numbers everywhere. What is none of the four counts as portrait.

int ScreenOrientationFromInterfaceOrientation(App::Orientation orientation);
App::Orientation InterfaceOrientationFromScreenOrientation(int orientation);

// How a picture is turned that is drawn for portrait, or for another orientation.
App::AffineTransform TransformForOrientation(int orientation);
App::AffineTransform TransformBetweenOrientations(int from, int to);

/// Turns a view of the controller by hand, whatever the controller's own orientation.
void OrientView(const App::ViewController& controller, App::View& view, int orientation);
