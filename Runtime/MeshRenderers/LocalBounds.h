#pragma once

struct AABB;
class GameObject;

/// The box to which colliders and joints are fitted: that of the game object's renderer in the game object's own space,
/// else that of its mesh filter's mesh. Returns false, with a zero box, if it has neither.
bool CalculateLocalBoundsFromRendererOrMesh(GameObject& gameObject, AABB& bounds);
