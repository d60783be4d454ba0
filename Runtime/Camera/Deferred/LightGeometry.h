#pragma once

class Camera;
struct ActiveLight;

/// A light without a volume, or one whose volume spans the view's whole depth, covers its rectangle of the screen.
bool IsDrawnAsQuad(const ActiveLight& light);

/// Covers the pixels that the light can reach, with the pass and states that are set: its volume, or that quad.
void DrawLightGeometry(const Camera& camera, const ActiveLight& light);
