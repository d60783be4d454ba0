#pragma once

/// Lights, light probes, the render and lightmap settings, and what shadows and the forward and vertex-lit loops keep
/// between frames. A part of RegisterCameras.
void RegisterLighting();
