// The box around a system's particles, by which its renderer is culled.
#include "Runtime/Math/Geometry/Bounds.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Particles/ParticleSystem.h"
#include "Runtime/Particles/Rendering/ParticleSystemRenderer.h"

/// Makes the bounds finite, as culling and sorting need them, also when particles have infinite or NaN positions.
static MinMaxAABB LimitToWorld(const MinMaxAABB& box) {
    constexpr float kFarthest = 1e15f;
    return {Vector3f::Build([&](auto axis) { return ClampOrLowest(box.min.*axis, -kFarthest, kFarthest); }),
            Vector3f::Build([&](auto axis) { return -ClampOrLowest(-(box.max.*axis), -kFarthest, kFarthest); })};
}

void ParticleSystem::UpdateBounds() {
    m_State.bounds = {{}, {}};
    const bool hasEstimate = IsProcedural() && !m_State.isStretched, mayEmit = m_State.playing && !m_State.stopEmitting;
    // Between two bursts the estimate stands alone: culled with less, a geyser would miss its next eruption.
    if (GetParticleCount() == 0 && !(hasEstimate && mayEmit)) return;
    MinMaxAABB box = MeasureBounds();
    // Measured too, as particles that fell before their emitter turned have left the estimate.
    if (hasEstimate) box = MinMaxAABB::Combine(box, EstimateProceduralBounds());
    const Vector3f margin = Vector3f{1, 1, 1} * GetLargestReach();
    m_State.bounds = LimitToWorld({box.min - margin, box.max + margin});
}

/// A box around all places that a particle can reach while its emitter doesn't turn, which stays valid while the system
/// is culled.
MinMaxAABB ParticleSystem::EstimateProceduralBounds() const {
    const ParticleModules& m = m_Modules;
    const float lifetime = m.initial.startLifetime.GetScalarRange().max;
    const ValueRange speeds = m.initial.startSpeed.GetScalarRange();
    MinMaxAABB box = {{}, {}};
    box.Encapsulate({0, 0, lifetime * speeds.min});
    box.Encapsulate({0, 0, lifetime * speeds.max});
    if (m.shape.enabled)
        box = m.shape.CalculateProceduralBounds(m_State.emitterScale, lifetime * speeds.min, lifetime * speeds.max);

    const auto widen = [&box](const MinMaxAABB& offsets) { box = {box.min + offsets.min, box.max + offsets.max}; };
    const Vector3f fall = m.initial.GetGravity(m_Settings, m_State) * (lifetime * lifetime / 2);
    widen({Min(fall, {}), Max(fall, {})});
    if (m.velocity.enabled) widen(m.velocity.CalculateProceduralBounds(m_State, lifetime));
    if (m.force.enabled) widen(m.force.GetBounds(m_State, lifetime));
    return box;
}

MinMaxAABB ParticleSystem::MeasureBounds() const {
    MinMaxAABB box = GetBoxAroundPoints(m_Particles.position);
    if (!m_State.isStretched) return box;
    for (size_t i = 0; i < GetParticleCount(); ++i) {
        const Vector3f tail = GetStreakTail(m_Particles.GetTotalVelocity(i), m_Particles.size[i],
                                            m_State.stretchVelocityScale, m_State.stretchLengthScale);
        box.Encapsulate(m_Particles.position[i] + tail);
    }
    return box;
}

/// How far a particle extends from its position, at most.
float ParticleSystem::GetLargestReach() const {
    constexpr float kHalfDiagonalOfUnitSquare = 0.71f;
    float size = m_Modules.initial.startSize.GetScalarRange().max;
    if (m_Modules.size.enabled) size *= m_Modules.size.curve.GetScalarRange().max;
    if (m_Modules.sizeBySpeed.enabled) size *= m_Modules.sizeBySpeed.curve.GetScalarRange().max;
    return ClampOrLowest(std::max(kHalfDiagonalOfUnitSquare, m_State.meshReach) * size, 0);
}

static ParticleSystem* FindSystem(const Transform* transform) {
    const GameObject* gameObject = transform ? transform->GetGameObject() : nullptr;
    return gameObject ? gameObject->FindComponent<ParticleSystem>() : nullptr;
}

void ParticleSystem::CollectDrawnSystems(TempVector<ParticleSystem*>& systems) {
    systems.push_back(this);
    const Transform& transform = *GetGameObject()->GetTransform();
    for (size_t i = 0; i < transform.GetChildCount(); ++i)
        if (ParticleSystem* child = FindSystem(transform.GetChild(i)); child && !child->FindRenderer())
            child->CollectDrawnSystems(systems);
}

void ParticleSystem::HandBoundsToRenderer() {
    if (!IsActive() || GetGameObject()->IsBeingDestroyed()) return;
    const Transform& transform = *GetGameObject()->GetTransform();
    ParticleSystemRenderer* renderer = FindRenderer();
    if (!renderer) { // an ancestor draws this system, and may have ended before it
        ParticleSystem* parent = FindSystem(transform.GetParent());
        if (parent && parent->m_ActiveIndex == kNotActive) parent->HandBoundsToRenderer();
        return;
    }
    const Matrix4x4f worldToRenderer = transform.GetInverseWorldRotationTranslationMatrix();
    TempVector<ParticleSystem*> drawn;
    CollectDrawnSystems(drawn);
    MinMaxAABB all;
    for (const ParticleSystem* system : drawn) {
        AABB box(system->m_State.bounds);
        if (!system->m_Settings.moveWithTransform) {
            box = TransformAABB(box, worldToRenderer);
        } else if (system != this) {
            const Transform& own = *system->GetGameObject()->GetTransform();
            box = TransformAABB(box, worldToRenderer * own.GetWorldRotationTranslationMatrix());
        }
        all = MinMaxAABB::Combine(all, MinMaxAABB(box));
    }
    renderer->SetLocalBounds(AABB(all));
}
