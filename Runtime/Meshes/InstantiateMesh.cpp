#include "Runtime/Meshes/InstantiateMesh.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Serialize/Stream/CopySerializedObject.h"

Mesh& InstantiateMeshForOwner(Mesh* shared, Object& owner) {
    if (shared && shared->GetOwnerInstanceID() == owner.GetInstanceID()) return *shared;

    if (shared && shared->HasDroppedVertices())
        ReportErrorAbout(shared->GetInstanceID(),
                         "The mesh '%s' is not readable, so '%s' gets an empty one in place of its own copy. Pack the "
                         "mesh with m_IsReadable.",
                         shared->GetName(), owner.GetName());
    // A mesh that never had vertices is taken over, not copied.
    const bool adopts = shared && !shared->HasVertexData() && !shared->HasDroppedVertices();
    Mesh& mesh = adopts ? *shared : *CreateObjectAsleep<Mesh>();
    mesh.SetOwnerInstanceID(owner.GetInstanceID());
    if (shared && shared->HasVertexData()) {
        CopySerializedObject(*shared, mesh);
        if (shared->HasAddedColors()) mesh.SetColors32({});
        mesh.SetName((std::string(shared->GetName()) + " Instance").c_str());
    } else {
        mesh.SetName(owner.GetName());
        mesh.AwakeAfterLoad(kAwakeCreated);
    }
    return mesh;
}
