#pragma once
#include "Runtime/Cloth/Cloth.h"

class Collider;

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

/// A free cloth in the main scene, which a ClothRenderer draws. It collides, hangs on colliders, tears and inflates. It
/// lives in world space: its transform only says where it starts.
class InteractiveCloth : public Cloth {
    ENGINE_CLASS(InteractiveCloth, Cloth, 160)
public:
    void SetFriction(float friction) { SetParameter(m_Friction, RequireFraction(friction)); }
    void SetDensity(float density); // another one re-creates the cloth
    void SetPressure(float pressure) { SetParameter(m_Pressure, RequireNotNegative(pressure)); }
    void SetCollisionResponse(float response) { SetParameter(m_CollisionResponse, RequireNotNegative(response)); }
    void SetTearFactor(float factor); // from or to 0 re-creates the cloth
    void SetAttachmentTearFactor(float factor) { SetParameter(m_AttachmentTearFactor, RequireNotNegative(factor)); }
    void SetAttachmentResponse(float response) { SetParameter(m_AttachmentResponse, RequireFraction(response)); }

    /// Pins the cloth where it touches the collider now.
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

    float m_Friction = kDefaultFriction;
    float m_Density = 1;
    float m_Pressure = 0;
    float m_CollisionResponse = 0;
    float m_TearFactor = 0; // the strain at which an edge tears; 0 for never
    float m_AttachmentTearFactor = kDefaultAttachmentTearFactor;
    float m_AttachmentResponse = kDefaultAttachmentResponse;
    Vector<ClothAttachment, MemLabel::Physics> m_AttachedColliders;

    // Of the kit's cloth.
    InstanceID m_MeshAtCreation = 0;
    bool m_IsTearable = false;
    bool m_IsTorn = false;                       // it holds no pressure any more
    mutable float m_KitAttachmentTearFactor = 1; // a 0 written to a live cloth leaves it as it is
};

} // namespace Ulmar
