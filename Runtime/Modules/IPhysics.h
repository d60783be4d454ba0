#pragma once
#include "Runtime/Math/Quaternion.h"
#include "Runtime/Math/Vector3.h"
#include "Runtime/Objects/PPtr.h"

class CapsuleCollider;
class Collider;
struct Matrix4x4f;
class MemoryStream;
class Mesh;
class MeshCollider;
class PhysicMaterial;
class Rigidbody;
namespace Ulmar {
class SkinnedCloth;
}
namespace PhysicsKit {
class CookedMesh;
class HeightField;
struct HeightFieldDesc; // Platform/Physics/HeightField.h
} // namespace PhysicsKit

/// A rigid body's state in world space. The angular velocity is in radians a second.
struct RigidbodyState {
    Vector3f position;
    Quaternionf rotation;
    Vector3f velocity;
    Vector3f angularVelocity;
};

/// 3D physics for meshes, terrain, particles, audio and networking. Main thread only, except for the functions that
/// only cook into a stream, which the loading thread calls too.
class IPhysics {
public:
    virtual ~IPhysics() = default;

    virtual void SetRigidbodyState(Rigidbody& body, const RigidbodyState& state) = 0;
    virtual void GetRigidbodyState(const Rigidbody& body, RigidbodyState& state) = 0;
    virtual Vector3f GetRigidbodyVelocity(const Rigidbody& body) = 0;
    virtual Vector3f GetGravity() = 0;

    virtual void SetCapsuleHeight(CapsuleCollider& collider, float height) = 0;
    virtual PPtr<PhysicMaterial> GetColliderMaterial(const Collider& collider) = 0;
    virtual PPtr<Mesh> GetMeshColliderSharedMesh(const MeshCollider& collider) = 0;

    // Cooking makes a collision mesh of a mesh's triangles, or of their convex hull. `transformFlags` is a transform's
    // kind of scale; 0 means that the matrix isn't applied. The caller owns the returned meshes and streams.

    /// Returns null if the mesh can't be cooked.
    virtual PhysicsKit::CookedMesh* CreateNxMeshFromMesh(const Mesh& mesh, bool convex, const Matrix4x4f& transform,
                                                         int transformFlags) = 0;
    virtual bool CookCollisionMesh(const Mesh& mesh, bool convex, const Matrix4x4f& transform, int transformFlags,
                                   MemoryStream& stream) = 0;
    /// Never returns null. If the mesh can't be cooked, the stream is empty and no mesh can be made of it.
    virtual MemoryStream* CreateCookedStreamFromMesh(const Mesh& mesh, bool convex) = 0;
    virtual PhysicsKit::CookedMesh* CreateNxMeshFromNxStream(bool convex, MemoryStream& stream) = 0;
    virtual void ReleaseCookedStream(MemoryStream* stream) = 0; // ignores null
    /// A mesh that shapes still use is freed with the last of them.
    virtual void ReleaseNxTriangleMesh(PhysicsKit::CookedMesh* mesh) = 0;
    virtual void ReleaseNxConvexMesh(PhysicsKit::CookedMesh* mesh) = 0;

    virtual PhysicsKit::HeightField* CreateHeightField(const PhysicsKit::HeightFieldDesc& desc) = 0; // null if invalid
    virtual void ReleaseHeightField(PhysicsKit::HeightField* field) = 0;

    /// Gives a skinned renderer's vertices to its cloth, which overwrites them with simulated ones later in the frame.
    /// `stride` is in bytes; normals and tangents may be null.
    virtual void SetSkinnedClothBuffers(Ulmar::SkinnedCloth& cloth, void* positions, void* normals, void* tangents,
                                        size_t stride) = 0;
};
