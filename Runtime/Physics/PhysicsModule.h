#pragma once
#include <cstddef>

namespace Ulmar {
class SkinnedCloth;
}

// Installs and removes the IPhysics of 3D physics.
void CreatePhysicsModule();
void DestroyPhysicsModule();

/// Cloth stands above physics: while it runs, it answers IPhysics::SetSkinnedClothBuffers through this slot.
using SkinnedClothBuffersSetter = void (*)(Ulmar::SkinnedCloth& cloth, void* positions, void* normals, void* tangents,
                                           size_t stride);
inline constinit SkinnedClothBuffersSetter gSetSkinnedClothBuffers = nullptr;
