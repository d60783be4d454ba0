/*
 * Reads and writes the mesh of a collider and its convex flag through engine functions that are
 * bound by name, and registers both as properties.
 */
#include "ScriptApi/Physics/MeshCollider.h"

namespace UlmarEngine {
namespace {
Native<Ref<Mesh>(const MeshCollider*)> getSharedMesh{"UlmarEngine.MeshCollider::get_sharedMesh"};
Native<void(MeshCollider*, const Ref<Mesh>&)> setSharedMesh{"UlmarEngine.MeshCollider::set_sharedMesh"};
Native<bool(const MeshCollider*)> getConvex{"UlmarEngine.MeshCollider::get_convex"};
Native<void(MeshCollider*, bool)> setConvex{"UlmarEngine.MeshCollider::set_convex"};
} // namespace

void MeshCollider::Describe(Description<MeshCollider>& type) {
    type.Class<Collider>("UlmarEngine.MeshCollider");
    type.Property("sharedMesh", &MeshCollider::sharedMesh, &MeshCollider::SetSharedMesh);
    type.Property("convex", &MeshCollider::convex, &MeshCollider::SetConvex);
}

Ref<Mesh> MeshCollider::sharedMesh() const { return getSharedMesh(this); }
// Passes each call on without comparing meshes, so setting null and then the same mesh reaches the
// engine as two separate changes.
void MeshCollider::SetSharedMesh(const Ref<Mesh>& mesh) { setSharedMesh(this, mesh); }
bool MeshCollider::convex() const { return getConvex(this); }
void MeshCollider::SetConvex(bool convex) { setConvex(this, convex); }

} // namespace UlmarEngine
