#pragma once
#include "Runtime/Math/Geometry/Rect.h"

class Material;
struct Matrix4x4f;

// What the GUI asks of the graphics device; without one, nothing happens. Clipping needs no scissor test, so it follows
// a rotated GUI matrix: the shaders multiply alpha by a small texture that is opaque inside a transparent frame.

/// The viewport becomes the whole render target, in pixels from its upper left corner.
void SetUpGUIDrawing(const Matrix4x4f& localToScreen);
void SetGUIClipRect(const Rectf& localRect);

// Null when they can't be had: the caller skips its draw.
Material* GetGUITextureClipMaterial();
Material* GetGUITextClipMaterial(); // takes only alpha from its texture

void ForgetGUIMaterials(); // the engine ends
