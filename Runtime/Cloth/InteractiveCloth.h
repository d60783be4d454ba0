#pragma once
#include "Runtime/Cloth/Cloth.h"
#include "Runtime/Math/Matrix4x4.h"

class Collider;

/// The stored form of an attachment to a collider.
struct ClothAttachment {
    static constexpr const char* kTypeName = "ClothAttachment";
    PPtr<Collider> m_Collider{0};
    bool m_TwoWayInteraction = false; // the cloth pulls on the collider's body
    bool m_Tearable = false;

    template <class Kind> void Transfer(Kind& transfer) {
        transfer.Transfer(m_Collider, "m_Collider");
        transfer.Transfer(m_TwoWayInteraction, "m_TwoWayInteraction");
        transfer.Transfer(m_Tearable, "m_Tearable");
    }
};

namespace Ulmar {

/// A free cloth in the main scene, which a ClothRenderer draws. It collides, hangs on colliders, tears and inflates.
/// Its particles are in world space; the transform only sets where they are when it starts.
class InteractiveCloth : public Cloth {
    ENGINE_CLASS(InteractiveCloth, Cloth, 160)
public:
    void SetFriction(float friction) { SetParameter(m_Friction, RequireFraction(friction)); }
    void SetDensity(float density); // a change creates the cloth again
    void SetPressure(float pressure) { SetParameter(m_Pressure, RequireNotNegative(pressure)); }
    void SetCollisionResponse(float response) { SetParameter(m_CollisionResponse, RequireNotNegative(response)); }
    void SetTearFactor(float factor); // a change from or to 0 creates the cloth again
    void SetAttachmentTearFactor(float factor) { SetParameter(m_AttachmentTearFactor, RequireNotNegative(factor)); }
    void SetAttachmentResponse(float response) { SetParameter(m_AttachmentResponse, RequireFraction(response)); }

    /// Pins the particles that touch the collider at this moment.
    void AttachToCollider(Collider* collider, bool tearable, bool twoWay);
    bool IsTorn() const { return m_IsTorn; }

    void UpdateMeshFromSimulation() override;
    void FixedUpdate() override;
    void ResetToDefaults() override;
    void AwakeAfterLoad(AwakeMode mode) override;

private:
    static constexpr float kDefaultFriction = 0.5f;
    static constexpr float kDefaultAttachmentTearFactor = 0.5f;
    static constexpr float kDefaultAttachmentResponse = 0.2f;

    void Create() override;
    PhysicsKit::ClothSettings GetKitSettings() const override;
    bool NeedsRecreation() const;
    void NoticeTears();
    void StartWherePlaced();

    float m_Friction = kDefaultFriction;
    float m_Density = 1;
    float m_Pressure = 0;
    float m_CollisionResponse = 0;
    float m_TearFactor = 0; // strain at which an edge tears; with 0, none does
    float m_AttachmentTearFactor = kDefaultAttachmentTearFactor;
    float m_AttachmentResponse = kDefaultAttachmentResponse;
    Vector<ClothAttachment, MemLabel::Physics> m_AttachedColliders;

    // The state of the kit's cloth.
    InstanceID m_MeshAtCreation = 0;
    Matrix4x4f m_PlaceAtCreation;
    bool m_HasStarted = false; // true from the first fixed step on
    bool m_IsTearable = false;
    bool m_IsTorn = false;                       // a torn cloth holds no pressure
    mutable float m_KitAttachmentTearFactor = 1; // keeps its value if an existing cloth gets a factor of 0
};

} // namespace Ulmar
