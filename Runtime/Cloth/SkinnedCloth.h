#pragma once
#include "Runtime/Cloth/Cloth.h"
#include "Runtime/Math/Quaternion.h"

class SkinnedMeshRenderer;
struct SkinnedClothScene;

/// The stored form of a PhysicsKit::ClothConstraint.
struct ClothConstrainCoefficients {
    static constexpr const char* kTypeName = "ClothConstrainCoefficients";
    float maxDistance = 0.05f;
    float maxDistanceBias = 0;
    float collisionSphereRadius = 0.5f;
    float collisionSphereDistance = 0;

    template <class Kind> void Transfer(Kind& transfer) {
        transfer.Transfer(maxDistance, "maxDistance");
        transfer.Transfer(maxDistanceBias, "maxDistanceBias");
        transfer.Transfer(collisionSphereRadius, "collisionSphereRadius");
        transfer.Transfer(collisionSphereDistance, "collisionSphereDistance");
    }
};

namespace Ulmar {

/// A cape or a skirt: the vertices of its game object's SkinnedMeshRenderer may stray from their skinned positions as
/// far as their coefficients allow. It is simulated once a frame on a worker thread (SkinnedClothScenes.h), around the
/// root bone but with the world's axes; the root's motion reaches it as an acceleration.
class SkinnedCloth : public Cloth {
    ENGINE_CLASS(SkinnedCloth, Cloth, 163)
public:
    /// Takes the renderer's skinned vertices, which stay valid until this frame's WriteSimulatedVertices replaces them.
    /// Normals and tangents may be null.
    void SetSkinnedBuffers(void* positions, void* normals, void* tangents, size_t stride);
    // Called on a worker thread, before and after the step of its scene.
    void ApplyAcceleration(float scale);
    void WriteSimulatedVertices();

    void LateUpdate() override;
    void ResetToDefaults() override;
    void AwakeAfterLoad(AwakeMode mode) override;

private:
    static constexpr float kDefaultWorldVelocityScale = 0.5f;
    struct SkinnedBuffers {
        void* positions = nullptr;
        void* normals = nullptr;
        void* tangents = nullptr;
        size_t stride = 0;
    };

    void Create() override;
    void Cleanup() override;
    PhysicsKit::ClothSettings GetKitSettings() const override;
    void JoinManager() override;
    void LeaveManager() override;
    BehaviourManager& GetManager() const override { return GetLateBehaviourManager(); }

    SkinnedMeshRenderer* FindRenderer() const;
    void LinkRenderer(); // the cloth then starts from its skinned pose, at rest
    void UnlinkRenderer();
    bool HasLeapt(const Transform& root) const;
    void FollowRootMotion(const Transform& root);
    void ApplyCoefficients();

    float m_WorldVelocityScale = kDefaultWorldVelocityScale;
    float m_WorldAccelerationScale = 1;
    Vector<ClothConstrainCoefficients, MemLabel::Physics> m_Coefficients; // one for each particle

    SkinnedClothScene* m_Scene = nullptr;
    SkinnedBuffers m_Skinned; // the renderer's buffers, from SetSkinnedBuffers to WriteSimulatedVertices
    Quaternionf m_InverseRootRotation;
    float m_NormalSign = 1; // -1 below a mirroring scale: the kit's normals follow the triangles, which it turns over
    Vector3f m_LastRootPosition;
    Vector3f m_LastHeadwind; // the root's velocity, negated
    Vector3f m_Acceleration;
    float m_FadeScale = 0; // multiplies every maxDistance, so that cloth starts in its skinned pose
    bool m_ResetParticles = true;
};

} // namespace Ulmar
