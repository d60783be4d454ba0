#pragma once
#include "Runtime/Math/Color.h"
#include "Runtime/Math/Vector3.h"
#include "Samples/Gallery/Hour.h"
#include <functional>
#include <vector>

// What the gallery's pictures and walls are painted with: colours as functions of a place.

/// The harbour at that hour. Places run from 0 at the lower left to 1.
ColorRGBAf PaintHarbour(Hour hour, float x, float y);
ColorRGBAf PaintSky(Hour hour, float x, float y); // and no more
ColorRGBAf PaintWaves(float x, float y);          // these and the next repeat
ColorRGBAf PaintParquet(float x, float y);
ColorRGBAf PaintRoomAround(const Vector3f& direction); // as a mirror on the plinth sees it

/// A square image, the lowest row first. Each pixel is the average of four places.
std::vector<ColorRGBA32> PaintImage(int size, const std::function<ColorRGBAf(float x, float y)>& paint);
