#pragma once

// Installs and removes the IRaycast of 3D physics.
void CreatePhysXRaycast();
void DestroyPhysXRaycast();
