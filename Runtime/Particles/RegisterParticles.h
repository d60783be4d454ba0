#pragma once

/// Particle systems, their renderers, and their turns in the frame. After RegisterMeshes and RegisterCameras.
void RegisterParticles();
