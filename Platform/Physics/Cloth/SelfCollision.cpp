/*
 * Finds pairs of cloth particles that may touch during a step, and moves those apart that have
 * come too near. FindPairs rebuilds the list that Project walks, so it has to run first. The list
 * holds indices, and Project reads the positions afresh each time.
 */
#include "Platform/Physics/Cloth/SelfCollision.h"

namespace PhysicsKit {

static constexpr size_t kMaxPairsPerParticle = 32; // bounds the time for cloth that is much thicker than its cells

static float Vec3::*FindLongestAxis(std::span<const ClothParticle> particles) {
    Bounds bounds{particles[0].position, particles[0].position};
    for (const ClothParticle& particle : particles) Enclose(bounds, particle.position, 0);
    const Vec3 size = bounds.max - bounds.min;
    return std::max({&Vec3::x, &Vec3::y, &Vec3::z}, [&](auto a, auto b) { return size.*a < size.*b; });
}

void SelfCollision::FindPairs(const Fabric& fabric, float thickness, float seconds) {
    const std::vector<ClothParticle>& particles = fabric.particles;
    const Vec3 drift = fabric.GetAverageVelocity(); // brings no two particles closer
    float Vec3::*axis = FindLongestAxis(particles);
    m_Intervals.clear();
    for (size_t i = 0; i < particles.size(); ++i) {
        // Half the thickness, plus the particle's own motion up to one thickness: 0.02 m thick at
        // 1 m/s for 0.02 s gives 0.01 + 0.02 = 0.03 m.
        const float radius = thickness / 2 + std::min(Length(particles[i].velocity - drift) * seconds, thickness);
        m_Intervals.push_back({particles[i].position.*axis - radius, radius, uint16_t(i)});
    }
    std::ranges::sort(m_Intervals);

    m_Pairs.clear();
    for (auto first = m_Intervals.begin(); first != m_Intervals.end(); ++first) {
        const ClothParticle& a = particles[first->particle];
        // The intervals are sorted by their start, so the first that begins beyond this end rules
        // out all later ones.
        const float end = first->start + 2 * first->radius;
        const size_t limit = m_Pairs.size() + kMaxPairsPerParticle;
        for (auto second = first + 1; second != m_Intervals.end() && second->start <= end; ++second) {
            const ClothParticle& b = particles[second->particle];
            const Vec3 span = b.position - a.position;
            const float reach = first->radius + second->radius;
            if (Dot(span, span) > reach * reach) continue;
            // Without the rest distance, neighbours in a fine mesh would be pushed against the
            // edges that join them.
            m_Pairs.push_back({first->particle, second->particle, std::min(thickness, Length(b.rest - a.rest))});
            if (m_Pairs.size() == limit) break;
        }
    }
}

void SelfCollision::Project(Fabric& fabric) const {
    for (const Pair& pair : m_Pairs) {
        ClothParticle& a = fabric.particles[pair.a];
        ClothParticle& b = fabric.particles[pair.b];
        const Vec3 span = b.position - a.position;
        const float distance = Length(span);
        const float inverseMass = a.inverseMass + b.inverseMass;
        // Coinciding particles give no direction to push in, and two held ones would make the
        // divisor zero.
        if (distance >= pair.minDistance || distance < kTinyLength || inverseMass == 0) continue;
        // The lighter particle moves further and a held one stays. At 0.01 m of 0.02 m with equal
        // masses, each moves 0.005 m.
        const float push = (pair.minDistance - distance) / (distance * inverseMass);
        a.position -= span * (push * a.inverseMass);
        b.position += span * (push * b.inverseMass);
    }
}

} // namespace PhysicsKit
