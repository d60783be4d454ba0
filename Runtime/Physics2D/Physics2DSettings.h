#pragma once
#include "Runtime/Math/Vector2.h"
#include "Runtime/Objects/Managers/GameManager.h"
#include "Runtime/Objects/PPtr.h"
#include "Runtime/Physics2D/PhysicsMaterial2D.h"

/// The stored fields of Physics2DSettings, with their defaults. Solver2D::Tuning explains the solver's.
struct Physics2DValues {
    static constexpr Vector2f kDefaultGravity{0, -9.81f};

    Vector2f m_Gravity = kDefaultGravity;
    PPtr<PhysicsMaterial2D> m_DefaultMaterial; // for colliders without a material
    int m_VelocityIterations = 8, m_PositionIterations = 3;
    float m_VelocityThreshold = 1;
    float m_MaxLinearCorrection = 0.2f;
    float m_MaxAngularCorrection = 8;         // degrees
    float m_MaxTranslationSpeed = 100;        // per step
    float m_MaxRotationSpeed = 360;           // degrees per step
    float m_MinPenetrationForPenalty = 0.01f; // the skin of polygons, edges and chains
    float m_BaumgarteScale = 0.2f, m_BaumgarteTimeOfImpactScale = 0.75f;
    float m_TimeToSleep = 0.5f;
    float m_LinearSleepTolerance = 0.01f;
    float m_AngularSleepTolerance = 2; // degrees per second
    bool m_RaycastsHitTriggers = true;
    bool m_RaycastsStartInColliders = true; // a ray also hits the colliders that contain its start
    bool m_ChangeStopsCallbacks = false;    // a handler that changes a collider cancels the rest of its pair's messages
    Vector<uint32_t> m_LayerCollisionMatrix; // bit j of entry i: layer i collides with layer j
};

/// The game's settings of 2D physics. Gravity and the solver's values reach the world in AwakeAfterLoad; the rest is
/// read at each use.
class Physics2DSettings : public GlobalGameManager, public Physics2DValues {
    ENGINE_CLASS(Physics2DSettings, GlobalGameManager, 19)
public:
    Physics2DSettings() { ResetToDefaults(); }

    bool GetIgnoreLayerCollision(int layer1, int layer2) const; // looks only at the row of layer1
    void ApplyToWorld() const;
    void ApplySolverSettings() const;

    void ResetToDefaults() override;
    void CheckConsistency() override;
    void AwakeAfterLoad(AwakeMode mode) override;

private:
    void FillUpMatrix();
};

inline Physics2DSettings& GetPhysics2DSettings() {
    return *GetManagerInSlot<Physics2DSettings>(ManagerSlot::Physics2DSettings);
}
