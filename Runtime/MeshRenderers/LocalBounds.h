#pragma once

struct AABB;
class GameObject;

/// What colliders and joints fit themselves to: the box of the game object's renderer in the game object's own space,
/// else that of its mesh filter's mesh. False, with a zero box, when it has neither.
bool CalculateLocalBoundsFromRendererOrMesh(GameObject& gameObject, AABB& bounds);
