/*
 * Builds props and cameras as named transforms. Boxes, balls and cylinders go through one helper
 * that scales the transform and draws a built-in mesh on it; they differ in how a size becomes a
 * scale. Cameras stand on a transform that is first turned towards its target.
 */
#include "Samples/Workshop/Props.h"

PackedObject AddMesh(const Ref<Transform>& to, PackedObject mesh, const Ref<Material>& material,
                     const StoredFields& fields) {
    AddComponent(to, "MeshFilter", {{"m_Mesh", mesh}});
    const PackedObject renderer = AddComponent(to, "MeshRenderer", {{"m_Materials", {material}}});
    // Set after the material, so that the caller's fields have the last word.
    SetFields(renderer, fields);
    return renderer;
}

static Ref<Transform> Show(const Ref<Transform>& prop, const char* meshName, const Vector3& scale,
                           const Ref<Material>& material) {
    prop->SetLocalScale(scale);
    AddMesh(prop, GetBuiltin("Mesh", meshName), material);
    return prop;
}

Ref<Transform> PlaceBox(const Ref<Transform>& parent, const char* name, const Vector3& center, const Vector3& size,
                        const Ref<Material>& material) {
    return Show(Place(parent, name, center), "Cube.fbx", size, material);
}

Ref<Transform> PlaceBall(const Ref<Transform>& parent, const char* name, const Vector3& center, float radius,
                         const Ref<Material>& material) {
    // The built-in sphere is 1 unit across, so the scale is the diameter.
    return Show(Place(parent, name, center), "Sphere.fbx", Vector3::one() * (2 * radius), material);
}

Ref<Transform> PlaceCylinder(const Ref<Transform>& parent, const char* name, const Vector3& center, float radius,
                             float height, const Ref<Material>& material) {
    // The built-in cylinder is 1 unit across but 2 tall: radius 0.3 and height 3 give the scale
    // (0.6, 1.5, 0.6).
    return Show(Place(parent, name, center), "Cylinder.fbx", {2 * radius, height / 2, 2 * radius}, material);
}

Ref<Transform> PlaceAimed(const Ref<Transform>& parent, const char* name, const Vector3& position,
                          const Vector3& target) {
    Ref<Transform> placed = Place(parent, name, position);
    // The rotation is local, so the target counts in the parent's space, like the position. The
    // two must differ, or there is no direction to look in.
    placed->SetLocalRotation(Quaternion::LookRotation(target - position));
    return placed;
}

Ref<Transform> PlaceCamera(const Ref<Transform>& parent, const Vector3& position, const Vector3& target,
                           const StoredFields& fields) {
    Ref<Transform> eye = PlaceAimed(parent, "Camera", position, target);
    SetFields(AddComponent(eye, "Camera", {{"field of view", kFieldOfView}}), fields);
    return eye;
}
