#pragma once
// The two ways in which the batches of a prepared canvas, and of the canvases nested in it, reach the screen.
#include "Runtime/GfxDevice/RenderStates.h"

class Camera;

namespace UI {

class BatchProperties;
class Canvas;

/// Draws the batches immediately, with world x and y as screen pixels.
void RenderOverlay(const Canvas& canvas, BatchProperties& properties);

/// Submits an intermediate renderer for each batch to the camera, or to all cameras if it is null. All have the bounds
/// of the whole canvas, so that they sort as equally far away; `counter`, which numbers them, then decides.
void SubmitToCamera(const Canvas& canvas, Camera* camera, uint16_t& counter, BatchProperties& properties);

/// The camera's sort key among canvases of the same sorting layer and order. Larger is nearer.
float GetNearness(const Canvas& canvas, const Camera& camera);

void SetGUIZTestMode(CompareFunction test); // the depth test of the UI's shaders

} // namespace UI
