#pragma once
#include "Runtime/Math/Geometry/Rect.h"

class Material;
struct Matrix4x4f;

// How the immediate-mode GUI uses the graphics device. Without a device the functions do nothing. Clipping uses no
// scissor test, so that it works with a rotated GUI matrix: the shaders multiply alpha by a small texture that is
// opaque inside a transparent frame.

/// Sets the viewport to the whole render target, and the projection to pixels from its upper left corner.
void SetUpGUIDrawing(const Matrix4x4f& localToScreen);
void SetGUIClipRect(const Rectf& localRect);

// Both return null if the material is missing: the caller then skips its draw.
Material* GetGUITextureClipMaterial();
Material* GetGUITextClipMaterial(); // takes only alpha from its texture

void ForgetGUIMaterials(); // called when the engine ends
