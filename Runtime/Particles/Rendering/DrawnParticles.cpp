#include "Runtime/Particles/Rendering/DrawnParticles.h"
#include "Runtime/Core/ThreadID.h"
#include "Runtime/Math/VectorArrays.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Particles/ParticleSystem.h"
#include <cassert>

namespace {
struct SortEntry {
    int32_t key;
    uint32_t index;
};

struct DrawScratch {
    ParticleRenderValues values;
    Vector<std::byte, MemLabel::Renderer> gathered;
    Vector<SortEntry, MemLabel::Renderer> order;
} s_Scratch;
} // namespace

void DrawnParticles::FreeScratchMemory() { s_Scratch = {}; }

const ParticleRenderValues& DrawnParticles::GetValues() const { return s_Scratch.values; }

static size_t CountParticles(std::span<ParticleSystem* const> systems) {
    size_t count = 0;
    for (const ParticleSystem* system : systems) count += system->GetParticleCount();
    return count;
}

size_t DrawnParticles::Count(ParticleSystem& system) {
    TempVector<ParticleSystem*> systems;
    system.CollectDrawnSystems(systems);
    return CountParticles(systems);
}

static Matrix4x4f GetSimulationToWorld(ParticleSystem& system) {
    if (!system.GetSettings().moveWithTransform) return {};
    return system.GetGameObject()->GetTransform()->GetWorldRotationTranslationMatrix();
}

DrawnParticles::DrawnParticles(ParticleSystem& system, const ParticleRenderSettings& settings, const Matrix4x4f& view) {
    assert(IsMainThread());
    TempVector<ParticleSystem*> systems;
    system.CollectDrawnSystems(systems);
    const bool withAxes = settings.renderMode == ParticleSystemRenderMode::Mesh;
    if (withAxes)
        for (ParticleSystem* each : systems) each->EnableAxisOfRotation();

    s_Scratch.values.Clear();
    const size_t count = CountParticles(systems);
    if (count > system.GetParticleCount()) {
        Gather(systems, count, withAxes);
        Sort(settings.sortMode, view);
    } else {
        m_Particles = &system.GetParticles();
        m_ParticleToWorld = GetSimulationToWorld(system);
        Sort(settings.sortMode, view);
        system.ComputeRenderValues(*m_Particles, s_Scratch.values, count);
    }
}

void DrawnParticles::Gather(std::span<ParticleSystem* const> systems, size_t count, bool withAxes) {
    const size_t bytes = count * ParticleStorage::kMaxBytesPerParticle;
    if (s_Scratch.gathered.size() < bytes) s_Scratch.gathered.resize(bytes);
    if (withAxes) m_Gathered.EnableAxisOfRotation();
    m_Gathered.UseExternalBuffers(s_Scratch.gathered.data(), count);

    size_t first = 0;
    for (ParticleSystem* system : systems) {
        const auto own = int(system->GetParticleCount());
        m_Gathered.CopyFrom(system->GetParticles(), first, withAxes, false);
        if (system->GetSettings().moveWithTransform) {
            const Matrix4x4f toWorld = GetSimulationToWorld(*system);
            const auto turn = [&](Vector3f* all) { TransformDirections3x3(toWorld, all + first, all + first, own); };
            TransformPoints3x4(toWorld, m_Gathered.position.data() + first, m_Gathered.position.data() + first, own);
            turn(m_Gathered.velocity.data());
            turn(m_Gathered.animatedVelocity.data());
            if (withAxes) turn(m_Gathered.axisOfRotation.data());
        }
        first += size_t(own);
        system->ComputeRenderValues(m_Gathered, s_Scratch.values, first);
    }
}

void DrawnParticles::Sort(ParticleSystemSortMode mode, const Matrix4x4f& view) {
    using enum ParticleSystemSortMode;
    constexpr float kKeysPerUnit = 40000; // per unit of distance, or per second
    if (mode != ByDistance && mode != YoungestFirst && mode != OldestFirst) return;

    ParticleStorage& particles = *m_Particles;
    const Matrix4x4f toView = view * m_ParticleToWorld;
    const Vector3f towardsCamera = {toView.Get(2, 0), toView.Get(2, 1), toView.Get(2, 2)};
    const auto measure = [&](size_t i) {
        if (mode == ByDistance) return Dot(towardsCamera, particles.position[i]);
        return mode == YoungestFirst ? particles.GetSecondsLived(i) : -particles.GetSecondsLived(i);
    };
    auto& order = s_Scratch.order;
    order.resize(particles.GetCount());
    for (uint32_t i = 0; i < order.size(); ++i) order[i] = {FloatToInt(measure(i) * kKeysPerUnit), i};
    // Ties keep their places, or the particles of a burst would flicker.
    std::ranges::sort(order, {}, [](SortEntry entry) { return int64_t(entry.key) * (int64_t(1) << 32) + entry.index; });

    ParticleRenderValues& values = s_Scratch.values;
    const auto swap = [&](size_t a, size_t b) {
        particles.Swap(a, b);
        if (!values.colors.empty()) std::swap(values.colors[a], values.colors[b]);
        if (!values.sizes.empty()) std::swap(values.sizes[a], values.sizes[b]);
        if (!values.frames.empty()) std::swap(values.frames[a], values.frames[b]);
    };
    for (uint32_t start = 0; start < order.size(); ++start) { // follows each cycle of the permutation once
        uint32_t place = start;
        while (order[place].index != start) {
            const uint32_t source = std::exchange(order[place].index, place);
            swap(place, source);
            place = source;
        }
        order[place].index = place;
    }
}
