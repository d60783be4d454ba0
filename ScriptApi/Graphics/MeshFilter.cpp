/*
 * Passes reads and writes of a filter's mesh on to two engine functions, bound by name, and
 * describes the class with a readable and writable "mesh" property over the same methods.
 */
#include "ScriptApi/Graphics/MeshFilter.h"

namespace UlmarEngine {
namespace {
Native<Ref<Mesh>(const MeshFilter*)> getMesh{"UlmarEngine.MeshFilter::get_mesh"};
Native<void(MeshFilter*, const Ref<Mesh>&)> setMesh{"UlmarEngine.MeshFilter::set_mesh"};
} // namespace

void MeshFilter::Describe(Description<MeshFilter>& type) {
    type.Class<Component>("UlmarEngine.MeshFilter");
    type.Property("mesh", &MeshFilter::mesh, &MeshFilter::SetMesh);
}

Ref<Mesh> MeshFilter::mesh() const { return getMesh(this); }
void MeshFilter::SetMesh(const Ref<Mesh>& mesh) { setMesh(this, mesh); }

} // namespace UlmarEngine
