#pragma once

class Mesh;
class Object;

/// Returns a mesh that no other object draws, so the owner may change it: the shared one if it was made for this owner,
/// else a copy. Without vertices to copy it is an empty mesh, named after the owner.
Mesh& InstantiateMeshForOwner(Mesh* shared, Object& owner);
