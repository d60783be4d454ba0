#include "Runtime/Particles/Modules/CollisionModule.h"
#include "Runtime/Modules/IRaycast.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Particles/SimulationSpace.h"

struct CollisionModule::Step {
    const ParticleSystemSettings& settings;
    ParticleSystemState& state;
    ParticleStorage& particles;
    size_t first;
    float dt;
    SpaceChange toWorld = GetSystemToWorldTransform(settings, state);
    SpaceChange toSystem = GetWorldToSystemTransform(settings, state);

    /// New particles have lived through only a part of the step.
    float GetSeconds(size_t i) const { return std::min(dt, particles.GetSecondsLived(i)); }
    Vector3f GetStart(size_t i) const { return particles.position[i] - particles.GetTotalVelocity(i) * GetSeconds(i); }
};

CollisionModule::CollisionModule() = default; // defined here, as references need the complete Transform

void CollisionModule::Validate() {
    constexpr float kLeastRadius = 0.01f;
    dampen = ClampOrLowest(dampen, 0, 1);
    bounce = ClampOrLowest(bounce, 0, 2);
    energyLossOnCollision = ClampOrLowest(energyLossOnCollision, 0, 1);
    particleRadius = ClampOrLowest(particleRadius, kLeastRadius);
}

static Plane MakePlane(const Vector3f& point, const Vector3f& normal) { return {normal, -Dot(point, normal)}; }

static Plane MovePlane(const Plane& plane, SpaceChange change) {
    if (!change.matrix) return plane;
    return MakePlane(change.MovePoint(plane.normal * -plane.distance), change(plane.normal));
}

void CollisionModule::PrepareWorldPlanes(const ParticleSystemSettings& settings, ParticleSystemState& state) const {
    const SpaceChange toSystem = GetWorldToSystemTransform(settings, state);
    state.collisionPlanes.clear();
    for (const Transform* plane : planes) {
        if (!plane) continue;
        const Vector3f normal = GetDirectionOr(toSystem(plane->TransformDirection({0, 1, 0})));
        state.collisionPlanes.push_back(MakePlane(toSystem.MovePoint(plane->GetPosition()), normal));
    }
}

void CollisionModule::ReleaseWorldPlanes(ParticleSystemState& state) { state.collisionPlanes.clear(); }

void CollisionModule::Update(const ParticleSystemSettings& settings, ParticleSystemState& state,
                             ParticleStorage& particles, size_t first, float dt) {
    particles.SetUsesCollisionEvents(collisionMessages);
    const Step step = {settings, state, particles, first, dt};
    if (type == kPlanes)
        CollideWithPlanes(step);
    else if (GetIRaycast())
        CollideWithWorld(step);
    KillExpiredParticles(settings, state, particles, first);
}

/// Takes a particle back to where it came as near to a surface as `clearance`, and lets it bounce off and fly on from
/// there. Returns that place.
Vector3f CollisionModule::Bounce(const Step& step, size_t i, const VoxelCollision& hit, float clearance) const {
    ParticleStorage& particles = step.particles;
    Vector3f& position = particles.position[i];
    const Vector3f normal = hit.surface.normal, velocity = particles.GetTotalVelocity(i);
    // They met within this step. What slides along a surface hardly approaches it, so rounding could say hours ago.
    const float secondsSince =
        std::clamp((hit.surface.GetDistance(position) - clearance) / Dot(normal, velocity), 0.f, step.GetSeconds(i));
    position -= velocity * secondsSince;
    position += normal * (clearance - hit.surface.GetDistance(position));
    const Vector3f contact = position; // where its sub-emitters burst, even if it dies

    const Vector3f mirrored = MirrorAbout(velocity, normal) * (1 - dampen);
    const Vector3f deflected = mirrored - normal * ((1 - bounce) * Dot(normal, mirrored));
    particles.velocity[i] = deflected - particles.animatedVelocity[i];
    TriggerSubEmittersOnce(step.settings, step.state, particles, kSubEmitterCollision, i);
    if (particles.UsesCollisionEvents() && hit.colliderID) {
        particles.collisionEvents.Add({.intersection = step.toWorld.MovePoint(contact),
                                       .normal = step.toWorld(normal),
                                       .velocity = step.toWorld(velocity),
                                       .colliderInstanceID = hit.colliderID,
                                       .rigidbodyInstanceID = hit.rigidbodyID});
    }
    particles.lifetime[i] -= energyLossOnCollision * particles.startLifetime[i];
    if (SqrMagnitude(deflected) < minKillSpeed * minKillSpeed) particles.lifetime[i] = -1;
    if (particles.lifetime[i] >= 0) position += deflected * secondsSince;
    return contact;
}

/// A particle bounces off the plane that it is deepest behind. If it were the first one, what slides down a slope would
/// never meet the floor.
void CollisionModule::CollideWithPlanes(const Step& step) const {
    const ParticleStorage& particles = step.particles;
    for (size_t i = step.first; i < particles.GetCount(); ++i) {
        const Plane* deepest = nullptr;
        float leastDistance = particleRadius;
        for (const Plane& plane : step.state.collisionPlanes) {
            const float distance = plane.GetDistance(particles.position[i]);
            if (distance > leastDistance || Dot(plane.normal, particles.GetTotalVelocity(i)) >= 0) continue;
            deepest = &plane;
            leastDistance = distance;
        }
        if (deepest) Bounce(step, i, {*deepest}, particleRadius);
    }
}

// ---- The world

/// How far a particle is kept from a surface, so that its next ray doesn't start inside the collider. Far from the
/// world's origin, that is several rounding errors of a position.
static float GetClearance(const ParticleSystemState& state, const Vector3f& position) {
    constexpr float kLeast = 1e-4f, kPerUnit = 0x1p-20f;
    return std::max(kLeast, kPerUnit * (Magnitude(state.localToWorld.GetPosition()) + Magnitude(position)));
}

void CollisionModule::CollideWithWorld(const Step& step) {
    const ParticleStorage& particles = step.particles;
    Segments ways;
    ways.reserve(particles.GetCount() - step.first);
    for (size_t i = step.first; i < particles.GetCount(); ++i)
        ways.push_back(
            {uint32_t(i), step.toWorld.MovePoint(step.GetStart(i)), step.toWorld.MovePoint(particles.position[i])});

    Segments onward;
    for (auto& [i, hit] : UsesCache() ? RecallSurfaces(step, ways) : FindSurfaces(step, ways)) {
        hit.surface = MovePlane(hit.surface, step.toSystem);
        if (Dot(hit.surface.normal, particles.GetTotalVelocity(i)) >= 0) continue; // only rounding made it a hit
        const Vector3f contact = Bounce(step, i, hit, GetClearance(step.state, particles.position[i]));
        onward.push_back({i, step.toWorld.MovePoint(contact), step.toWorld.MovePoint(particles.position[i])});
    }
    // In a corner, the way onward leads through the next surface. The particle waits there for its next step.
    StopAtSurfaces(step, WithinBudget(step, onward));
}

TempVector<IRaycast::SegmentHit> CollisionModule::CastRays(std::span<const IRaycast::Segment> rays) const {
    TempVector<IRaycast::SegmentHit> hits(rays.size());
    if (!rays.empty()) hits.resize(GetIRaycast()->BatchIntersect(rays, hits.data(), collidesWith.m_Bits, UsesCache()));
    return hits;
}

std::span<const IRaycast::Segment> CollisionModule::WithinBudget(const Step& step, const Segments& rays) const {
    return {rays.data(), UsesCache() ? std::min(rays.size(), step.state.raycastBudget) : rays.size()};
}

static VoxelCollision MakeCollision(const RaycastInstanceHit& hit) {
    return {MakePlane(hit.point, hit.normal), hit.colliderInstanceID, hit.bodyInstanceID};
}

/// Whether a way leads through a surface, or ends so near before it that rounding could put the next one behind it.
static bool Meets(const IRaycast::Segment& way, const Plane& surface, float clearance) {
    const float before = surface.GetDistance(way.start), now = surface.GetDistance(way.end);
    return now < before && now < clearance / 2 && before > -clearance;
}

CollisionModule::Encounters CollisionModule::FindSurfaces(const Step& step, const Segments& ways) const {
    Segments rays(ways.begin(), ways.end());
    for (IRaycast::Segment& ray : rays) ray.end += ray.end - ray.start; // also finds what lies right behind the end
    Encounters found;
    for (const auto& [index, hit] : CastRays(rays)) {
        const VoxelCollision collision = MakeCollision(hit);
        if (Meets(ways[index], collision.surface, GetClearance(step.state, hit.point)))
            found.push_back({ways[index].particleIndex, collision});
    }
    return found;
}

/// Where a particle stops right before the surface that its way leads through.
static Vector3f GetStop(const IRaycast::Segment& way, const RaycastInstanceHit& hit, float clearance) {
    const Vector3f wayBack = way.start - hit.point;
    const float height = Dot(wayBack, hit.normal);
    if (height < clearance) return way.start + hit.normal * (clearance - height);
    return hit.point + wayBack * (clearance / height);
}

void CollisionModule::StopAtSurfaces(const Step& step, std::span<const IRaycast::Segment> ways) const {
    for (const auto& [index, hit] : CastRays(ways)) {
        const Vector3f stop = GetStop(ways[index], hit, GetClearance(step.state, hit.point));
        step.particles.position[ways[index].particleIndex] = step.toSystem.MovePoint(stop);
    }
}

void CollisionModule::StartBeforeSurfaces(const ParticleSystemSettings& settings, ParticleSystemState& state,
                                          ParticleStorage& particles, size_t first, const Vector3f& centre) const {
    if (!CastsRays() || !GetIRaycast()) return;
    const Step step = {settings, state, particles, first, 0};
    Segments ways;
    for (size_t i = first; i < particles.GetCount(); ++i)
        ways.push_back({uint32_t(i), centre, step.toWorld.MovePoint(particles.position[i])});
    StopAtSurfaces(step, ways);
}

// ---- The plane cache, at the lower qualities

/// Cached planes outlive their colliders. No script runs during the jobs that cast rays, so the answer holds.
static bool IsColliderActive(InstanceID id) {
    const InstanceIDMap::Lock lock;
    const Component* collider = DynamicCast<Component>(InstanceIDMap::Find(id));
    return collider && collider->IsActive();
}

/// A window of the particles casts rays, and begins where the last one ended. The others use the planes that were found
/// earlier in their voxel.
CollisionModule::Encounters CollisionModule::RecallSurfaces(const Step& step, const Segments& ways) {
    const size_t count = step.particles.GetCount(), next = step.state.nextRaycastIndex;
    const size_t first = next < count ? std::max(next, step.first) : step.first;
    const size_t end = std::min(first + step.state.raycastBudget, count);
    step.state.nextRaycastIndex = first + step.state.raycastBudget;
    const TempVector<VoxelCollision> ahead = CastRaysAhead({ways.data() + (first - step.first), end - first});

    Encounters found;
    for (const IRaycast::Segment& way : ways) {
        const size_t i = way.particleIndex;
        VoxelCollision hit;
        if (i >= first && i < end)
            hit = ahead[i - first];
        else if (!m_PlaneCache.Find(way.start, way.end - way.start, voxelSize, hit))
            continue;
        const float clearance = GetClearance(step.state, step.particles.position[i]);
        if (Meets(way, hit.surface, clearance) && IsColliderActive(hit.colliderID))
            found.push_back({way.particleIndex, hit});
    }
    return found;
}

/// Finds what lies ahead on each way, and remembers it. Where nothing does, the result has no collider.
TempVector<VoxelCollision> CollisionModule::CastRaysAhead(std::span<const IRaycast::Segment> ways) {
    constexpr float kVoxelsAhead = 4;
    // At low quality, a particle's next ray is five frames away, and a frame may have two steps.
    const float movesAhead = quality == kLow ? 11 : 1;
    Segments rays(ways.begin(), ways.end());
    for (IRaycast::Segment& ray : rays) {
        const Vector3f move = ray.end - ray.start;
        ray.end = ray.start + GetDirectionOr(move) * std::max(kVoxelsAhead * voxelSize, movesAhead * Magnitude(move));
    }
    TempVector<VoxelCollision> found(rays.size());
    for (const auto& [index, hit] : CastRays(rays)) found[index] = MakeCollision(hit);
    for (size_t i = 0; i < rays.size(); ++i) Remember(rays[i], found[i]);
    return found;
}

/// Keeps what a ray hit in each voxel on its way, as particles may be there before they cast rays. A ray that hits
/// nothing clears them if it goes through the plane that was known at its start: the collider has moved away.
void CollisionModule::Remember(const IRaycast::Segment& ray, const VoxelCollision& hit) {
    constexpr int kMostVoxels = 64; // for each ray, however small they are
    const Vector3f direction = GetDirectionOr(ray.end - ray.start);
    if (!hit.colliderID) {
        VoxelCollision known;
        const bool isKnown = m_PlaneCache.Find(ray.start, direction, voxelSize, known);
        if (!isKnown || !Meets(ray, known.surface, 0)) return;
    }
    Vector3f place = ray.start;
    for (int i = 0; i < kMostVoxels && Dot(ray.end - place, direction) > 0; ++i) {
        m_PlaneCache.Insert(place, direction, voxelSize, hit);
        place += direction * VoxelCollisionCache::GetDistanceToNextCell(place, direction, voxelSize);
        if (hit.surface.GetDistance(place) < 0) return;
    }
}
