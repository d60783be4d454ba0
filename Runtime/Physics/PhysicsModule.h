#pragma once
#include <cstddef>

namespace Ulmar {
class SkinnedCloth;
}

// Installs and removes the IPhysics of 3D physics.
void CreatePhysicsModule();
void DestroyPhysicsModule();

/// Implements IPhysics::SetSkinnedClothBuffers. The cloth area, on which physics can't depend, fills it while it runs.
using SkinnedClothBuffersSetter = void (*)(Ulmar::SkinnedCloth& cloth, void* positions, void* normals, void* tangents,
                                           size_t stride);
inline constinit SkinnedClothBuffersSetter gSetSkinnedClothBuffers = nullptr;
