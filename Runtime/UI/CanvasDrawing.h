#pragma once
// The two ways in which the batches of a prepared canvas, and of the canvases nested in it, reach the screen.
#include "Runtime/GfxDevice/RenderStates.h"

class Camera;

namespace UI {

class BatchProperties;
class Canvas;

/// Draws them at once, with world x and y as screen pixels.
void RenderOverlay(const Canvas& canvas, BatchProperties& properties);

/// Makes an intermediate renderer of each, for the camera or, for null, for all cameras. They all have the bounds of
/// the whole, so that they sort as equally far away; then the counter, which numbers them, decides.
void SubmitToCamera(const Canvas& canvas, Camera* camera, uint16_t& counter, BatchProperties& properties);

/// By which the camera ordered it among others of its sorting layer and order. Larger is nearer.
float GetNearness(const Canvas& canvas, const Camera& camera);

void SetGUIZTestMode(CompareFunction test); // the depth test of the UI's shaders

} // namespace UI
