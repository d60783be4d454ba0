#pragma once
#include "Runtime/Core/MemberList.h"
#include "Runtime/Math/Matrix3x3.h"
#include "Runtime/Objects/Component.h"
#include "Runtime/Particles/Legacy/LegacyParticle.h"

/// Base of the legacy emitters. It decides how many particles are due; a subclass says what they are like.
/// It is updated while its node is in GetParticleEmitterList(). Main thread only.
class ParticleEmitter : public Component {
public:
    static constexpr size_t kMaxParticles = 16250;

    float maxSize = 0.1f;
    float maxEnergy = 3;                      // seconds
    float minEmission = 50, maxEmission = 50; // per second, or for each shot
    float emitterVelocityScale = 0.05f;       // fraction of the emitter's own velocity that new particles get
    Vector3f worldVelocity, localVelocity;
    bool useWorldSpace = true;
    bool enabled = true;
    bool emit = true;
    bool oneShot = false; // a burst whenever no particle is left, in place of a rate

    LegacyParticles particles;
    LegacyParticleInfo info;
    MemberList<ParticleEmitter>::Node node{this};

    static void UpdateAllEmitters();
    void UpdateParticleSystem(float dt);
    void TimedEmit(float dt);
    void Emit(size_t count, float inverseDeltaTime);
    void ResetEmitterPosition();

    void ReleaseMainThreadResources() override;
    static void CleanupClass();

protected:
    /// Initialises the particles from `first` on, whose fields are all zero.
    virtual void SetupParticles(LegacyParticles& particles, const Vector3f& velocity, const Matrix3x3f& rotation,
                                size_t first) = 0;

    Vector3f m_EmitterPosition, m_PreviousEmitterPosition; // in the particles' space

private:
    size_t GetCapacityTarget() const;
    Vector3f FindEmitterPosition() const;
    void GetEmitterVelocityAndRotation(Vector3f& velocity, Matrix3x3f& rotation, float inverseDeltaTime);

    float m_EmissionAccumulator = 0;
    bool m_IsFirstEmissionPending = true;
};

using ParticleEmitterList = MemberList<ParticleEmitter>;
ParticleEmitterList& GetParticleEmitterList();
