#pragma once
#include "Runtime/Math/Vector2.h"

class Physics2DManager;
namespace Solver2D {
class Body;
class World;
} // namespace Solver2D

/// The one 2D world and its manager, from the engine's start to its end. Main thread only. The user data of a body is
/// its Rigidbody2D, that of a fixture its Collider2D, that of a joint its Joint2D.
namespace Physics2DGlobals {
void Initialize();
void Shutdown();
void RecreateWorldIfEmpty(); // between levels; nothing else frees the solver's memory
} // namespace Physics2DGlobals

Physics2DManager& GetPhysics2DManager();
Solver2D::World& GetPhysics2DWorld();
Solver2D::Body& GetPhysics2DGroundBody(); // static, at the origin: carries the colliders that have no rigid body
