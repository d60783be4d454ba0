#pragma once
#include "Samples/Workshop/Materials.h"

/// Draws the mesh there. Returns the renderer, whose stored fields may be given: {{"m_CastShadows", false}}.
PackedObject AddMesh(const Ref<Transform>& to, PackedObject mesh, const Ref<Material>& material,
                     const StoredFields& fields = {});

// The built-in meshes, scaled by their transforms: a collider of the same shape fits with its default size.

Ref<Transform> PlaceBox(const Ref<Transform>& parent, const char* name, const Vector3& center, const Vector3& size,
                        const Ref<Material>& material);
Ref<Transform> PlaceBall(const Ref<Transform>& parent, const char* name, const Vector3& center, float radius,
                         const Ref<Material>& material);
Ref<Transform> PlaceCylinder(const Ref<Transform>& parent, const char* name, const Vector3& center, float radius,
                             float height, const Ref<Material>& material); // upright

/// A game object whose z axis points at the target.
Ref<Transform> PlaceAimed(const Ref<Transform>& parent, const char* name, const Vector3& position,
                          const Vector3& target);

constexpr float kFieldOfView = 36; // vertical

/// Returns the camera's transform. More of its stored fields may be given.
Ref<Transform> PlaceCamera(const Ref<Transform>& parent, const Vector3& position, const Vector3& target,
                           const StoredFields& fields = {});
