#pragma once
#include "Runtime/Cloth/ClothBuffers.h"
#include "Runtime/Math/Vector3.h"
#include "Runtime/Objects/Managers/BehaviourManager.h"
#include "Runtime/Objects/PPtr.h"

namespace Ulmar {

/// The base of interactive and skinned cloth: a mesh whose vertices are particles of the physics kit, its parameters,
/// and wind. The kit's cloth exists while the game object is active, and stands still while the component is disabled
/// or suspended. If it has to be created again, it starts from the mesh.
///
/// Setters report values that are out of range, and store the nearest bound instead.
class Cloth : public Behaviour {
    ENGINE_CLASS(Cloth, Behaviour, 183)
public:
    static void InitializeClass();
    static void CleanupClass();

    void SetThickness(float metres) { SetParameter(m_Thickness, RequirePositive(metres)); }
    void SetBendingStiffness(float stiffness) { SetParameter(m_BendingStiffness, RequireFraction(stiffness)); }
    void SetStretchingStiffness(float stiffness) {
        SetParameter(m_StretchingStiffness, RequireFraction(RequirePositive(stiffness)));
    }
    void SetDamping(float damping) { SetParameter(m_Damping, RequireFraction(damping)); }
    void SetUseGravity(bool useGravity) { SetParameter(m_UseGravity, useGravity); }
    void SetSelfCollision(bool selfCollision) { SetParameter(m_SelfCollision, selfCollision); }

    void SetSuspended(bool suspended);                               // counted: calls with true need as many with false
    PhysicsKit::Cloth* GetKitCloth() const { return m_Cloth.get(); } // null while there is none

    /// Brings the buffers' vertices up to date with the particles. The buffers change only here and in steps.
    virtual void UpdateMeshFromSimulation();
    const ClothBuffers& GetBuffers() const { return m_Buffers; }
    bool HasNewSimulationData() const { return m_Buffers.writtenParticleCount != 0; }

    void FixedUpdate() override;
    void ResetToDefaults() override;
    void AwakeAfterLoad(AwakeMode mode) override;
    void Deactivate(DeactivateMode mode) override;
    void ReleaseMainThreadResources() override { Cleanup(); }

protected:
    static constexpr int kBeforeScripts = -1; // execution order

    virtual void Create() = 0;
    virtual void Cleanup();
    bool SetupMeshData(bool transformToWorld, bool keepMeshLayout, unsigned tearMultiplier);
    /// The second half of Create. False if the kit refuses the mesh or the parameters.
    bool CreateKitCloth(PhysicsKit::Scene& scene, float density);
    virtual PhysicsKit::ClothSettings GetKitSettings() const;
    void ApplyKitSettings();
    Vector3f DrawAcceleration() const; // the external acceleration plus a new random one

    void JoinManager() override;
    void LeaveManager() override;
    virtual BehaviourManager& GetManager() const { return GetFixedBehaviourManager(); }
    bool IsPaused() const { return !IsEnabled() || m_SuspendCount > 0; }

    static float RequirePositive(float value);
    static float RequireNotNegative(float value);
    static float RequireFraction(float value);
    template <class T> void SetParameter(T& parameter, T value) {
        m_ParametersChanged |= parameter != value;
        parameter = value;
        ApplyKitSettings();
    }

    PPtr<Mesh> m_Mesh{0};
    ClothBuffers m_Buffers;
    std::unique_ptr<PhysicsKit::Cloth> m_Cloth;
    bool m_ParametersChanged = false; // the next fixed step wakes the cloth

private:
    static constexpr float kDefaultThickness = 0.2f;
    void PauseOrResume();
    void PauseSimulation();
    void ResumeSimulation();

    float m_BendingStiffness = 0;
    float m_StretchingStiffness = 1;
    float m_Damping = 0;
    float m_Thickness = kDefaultThickness;
    bool m_UseGravity = true;
    bool m_SelfCollision = false;
    Vector3f m_ExternalAcceleration;
    Vector3f m_RandomAcceleration; // the amplitude along each axis

    int m_SuspendCount = 0;
    bool m_PausedByComponent = false;            // true if a pause, and not rest, put the kit's cloth to sleep
    PhysicsKit::ClothSettings m_OfferedSettings; // the last ones given to the kit, which it may have refused
    BehaviourManager::Node m_Node{this};
};

} // namespace Ulmar
