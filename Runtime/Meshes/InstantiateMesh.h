#pragma once

class Mesh;
class Object;

/// A mesh that the owner may change without changing anybody else's: the shared one if it was made for this owner, else
/// a copy. Where there is nothing to copy it is an empty mesh, named after the owner.
Mesh& InstantiateMeshForOwner(Mesh* shared, Object& owner);
