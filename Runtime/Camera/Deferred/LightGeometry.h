#pragma once

class Camera;
struct ActiveLight;

/// True for a light without a volume, and for one whose volume reaches both clip planes: a rectangle of the screen is
/// drawn for it.
bool IsDrawnAsQuad(const ActiveLight& light);

/// Draws the light's volume or that rectangle, with the pass and the states that are set.
void DrawLightGeometry(const Camera& camera, const ActiveLight& light);
