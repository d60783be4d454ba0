#include "Runtime/Physics/PhysicsModule.h"
#include "Platform/Physics/HeightField.h"
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Modules/IPhysics.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Physics/Colliders/CapsuleCollider.h"
#include "Runtime/Physics/Colliders/MeshCollider.h"
#include "Runtime/Physics/Cooking/CollisionMesh.h"
#include "Runtime/Physics/Cooking/MemoryStream.h"
#include "Runtime/Physics/PhysicsManager.h"
#include "Runtime/Physics/Rigidbody.h"

namespace {
using PhysicsKit::CookedMesh;
using PhysicsKit::HeightField;

class PhysicsModule final : public IPhysics, public Labeled<MemLabel::Physics> {
public:
    void SetRigidbodyState(Rigidbody& body, const RigidbodyState& state) override {
        body.SetPosition(state.position);
        body.SetRotation(state.rotation);
        body.SetVelocity(state.velocity);
        body.SetAngularVelocity(state.angularVelocity);
    }
    void GetRigidbodyState(const Rigidbody& body, RigidbodyState& state) override {
        state = {body.GetPosition(), body.GetRotation(), body.GetVelocity(), body.GetAngularVelocity()};
    }
    Vector3f GetRigidbodyVelocity(const Rigidbody& body) override { return body.GetVelocity(); }
    Vector3f GetGravity() override { return GetPhysicsManager().GetGravity(); }

    void SetCapsuleHeight(CapsuleCollider& collider, float height) override { collider.SetHeight(height); }
    PPtr<PhysicMaterial> GetColliderMaterial(const Collider& collider) override { return collider.GetMaterial(); }
    PPtr<Mesh> GetMeshColliderSharedMesh(const MeshCollider& collider) override { return collider.GetSharedMesh(); }

    CookedMesh* CreateNxMeshFromMesh(const Mesh& mesh, bool convex, const Matrix4x4f& transform, int flags) override {
        return ::CreateNxMeshFromMesh(mesh, convex, transform, flags);
    }
    bool CookCollisionMesh(const Mesh& mesh, bool convex, const Matrix4x4f& transform, int flags,
                           MemoryStream& stream) override {
        return ::CookCollisionMesh(mesh, convex, transform, flags, stream);
    }
    MemoryStream* CreateCookedStreamFromMesh(const Mesh& mesh, bool convex) override {
        auto* stream = new MemoryStream;
        ::CookCollisionMesh(mesh, convex, Matrix4x4f(), 0, *stream);
        return stream;
    }
    CookedMesh* CreateNxMeshFromNxStream(bool convex, MemoryStream& stream) override {
        return CookedMesh::Create(stream, convex);
    }
    void ReleaseCookedStream(MemoryStream* stream) override { delete stream; }
    void ReleaseNxTriangleMesh(CookedMesh* mesh) override { mesh->Release(); }
    void ReleaseNxConvexMesh(CookedMesh* mesh) override { mesh->Release(); }

    HeightField* CreateHeightField(const PhysicsKit::HeightFieldDesc& desc) override {
        return HeightField::Create(desc);
    }
    void ReleaseHeightField(HeightField* field) override { field->Release(); }

    void SetSkinnedClothBuffers(Ulmar::SkinnedCloth& cloth, void* positions, void* normals, void* tangents,
                                size_t stride) override {
        if (gSetSkinnedClothBuffers) gSetSkinnedClothBuffers(cloth, positions, normals, tangents, stride);
    }
};
} // namespace

void CreatePhysicsModule() { SetIPhysics(new PhysicsModule); }

void DestroyPhysicsModule() {
    delete GetIPhysics();
    SetIPhysics(nullptr);
}
