#include "Runtime/Particles/Legacy/WorldParticleCollider.h"
#include "Runtime/Modules/IRaycast.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Particles/ParticleCollisionEventQueue.h"
#include "Runtime/Particles/Values/ParticleMath.h"

void WorldParticleCollider::UpdateParticleCollider(LegacyParticles& particles, LegacyParticleInfo& info, float dt) {
    constexpr float kRadius = 0.5f, kClearance = 0.51f; // as fractions of a particle's size
    IRaycast* physics = GetIRaycast();
    if (!physics) return;
    const Transform& transform = *GetGameObject()->GetTransform();
    const Matrix4x4f toWorld = info.useWorldSpace ? Matrix4x4f() : transform.GetWorldRotationTranslationMatrix();
    const Matrix4x4f toOwn = info.useWorldSpace ? Matrix4x4f() : transform.GetInverseWorldRotationTranslationMatrix();

    TempVector<InstanceID> hitColliders; // their messages are sent after the loop, as receivers may destroy anything
    for (size_t i = 0; i < particles.size();) {
        LegacyParticle& particle = particles[i];
        const Vector3f velocity = toWorld.TransformVector(particle.velocity), move = velocity * dt;
        const float distance = Magnitude(move);
        RaycastInstanceHit hit;
        if (distance < kNegligibleLength ||
            !physics->Raycast({toWorld.TransformPoint(particle.position) - move, move / distance}, layerMask, hit,
                              kRadius * particle.size + distance)) {
            ++i;
            continue;
        }
        particle.velocity = toOwn.TransformVector(MirrorAbout(velocity * bounceFactor, hit.normal));
        particle.position = toOwn.TransformPoint(hit.point + hit.normal * (kClearance * particle.size));
        particle.energy -= energyLoss;
        if (sendCollisionMessages) hitColliders.push_back(hit.colliderInstanceID);
        if (particle.energy > 0 && SqrMagnitude(particle.velocity) >= minSpeed * minSpeed) {
            info.bounds.Encapsulate(particle.position);
            ++i;
        } else {
            RemoveLegacyParticle(particles, i);
        }
    }
    SendParticleCollisionMessages(*this, hitColliders);
}
