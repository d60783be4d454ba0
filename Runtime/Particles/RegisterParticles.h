#pragma once

/// Registers particle systems, their renderers and their frame callbacks. Call it after RegisterMeshes and
/// RegisterCameras.
void RegisterParticles();
