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

    /// The particle's way in this step, which it may have lived through only in part.
    Vector3f GetMove(size_t i) const {
        return particles.GetTotalVelocity(i) * std::min(dt, particles.GetSecondsLived(i));
    }
    Vector3f GetStart(size_t i) const { return particles.position[i] - GetMove(i); }
    IRaycast::Segment GetMoveInWorld(size_t i) const {
        return {uint32_t(i), toWorld.MovePoint(GetStart(i)), toWorld.MovePoint(particles.position[i])};
    }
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
}

/// Bounces a particle off a surface. Returns false if it dies.
bool CollisionModule::Respond(const Step& step, size_t i, const Vector3f& contact, const VoxelCollision& hit) const {
    ParticleStorage& particles = step.particles;
    const Vector3f normal = hit.surface.normal, velocity = particles.GetTotalVelocity(i);
    const auto deflect = [&](const Vector3f& vector) {
        const Vector3f mirrored = MirrorAbout(vector, normal) * (1 - dampen);
        return mirrored - normal * ((1 - bounce) * Dot(normal, mirrored));
    };
    const Vector3f wayOnward = deflect(particles.position[i] - contact);
    particles.position[i] = contact; // where its sub-emitters burst, even if it dies
    particles.velocity[i] = deflect(velocity) - particles.animatedVelocity[i];

    TriggerSubEmittersOnce(step.settings, step.state, particles, kSubEmitterCollision, i);
    particles.lifetime[i] -= energyLossOnCollision * particles.startLifetime[i];
    if (particles.UsesCollisionEvents() && hit.colliderID) {
        particles.collisionEvents.Add({.intersection = step.toWorld.MovePoint(contact),
                                       .normal = step.toWorld(normal),
                                       .velocity = step.toWorld(velocity),
                                       .colliderInstanceID = hit.colliderID,
                                       .rigidbodyInstanceID = hit.rigidbodyID});
    }
    if (particles.lifetime[i] < 0 || SqrMagnitude(particles.GetTotalVelocity(i)) < minKillSpeed * minKillSpeed)
        return false;
    particles.position[i] += wayOnward;
    return true;
}

/// Where a particle came as near to a surface as it may. It is looked for on the particle's last move alone: what
/// slides along the surface hardly approaches it, so rounding could put the place miles back.
static Vector3f FindContact(const Vector3f& position, const Vector3f& move, const Plane& surface, float clearance) {
    const float fractionBehind = (surface.GetDistance(position) - clearance) / Dot(surface.normal, move);
    const Vector3f contact = position - move * std::clamp(fractionBehind, 0.f, 1.f);
    return contact + surface.normal * (clearance - surface.GetDistance(contact));
}

// ---- Planes

void CollisionModule::CollideWithPlanes(const Step& step) const {
    ParticleStorage& particles = step.particles;
    const auto survives = [&](size_t i) {
        const Vector3f position = particles.position[i], move = particles.GetTotalVelocity(i) * step.dt;
        for (const Plane& plane : step.state.collisionPlanes)
            if (plane.GetDistance(position) <= particleRadius && Dot(plane.normal, move) < 0)
                return Respond(step, i, FindContact(position, move, plane, particleRadius), {plane});
        return true;
    };
    size_t count = particles.GetCount();
    for (size_t i = step.first; i < count;) {
        if (survives(i))
            ++i;
        else
            KillParticleWithDeathSubEmitters(step.settings, step.state, particles, i, count);
    }
    particles.Resize(count);
}

// ---- The world

/// At high quality all particles cast rays. Below that, a window does that begins where the last one ended.
CollisionModule::ParticleRange CollisionModule::ChooseRaycastingParticles(const Step& step) const {
    const size_t count = step.particles.GetCount(), next = step.state.nextRaycastIndex;
    if (!UsesCache()) return {step.first, count};
    const size_t first = next < count ? std::max(next, step.first) : step.first;
    return {first, std::min(first + step.state.raycastBudget, count)};
}

void CollisionModule::CastRays(const Step& step, size_t first, size_t end) {
    constexpr float kVoxelsAhead = 4;
    if (first == end) return;
    TempVector<IRaycast::Segment> segments(end - first);
    for (size_t i = first; i < end; ++i) {
        IRaycast::Segment& segment = segments[i - first];
        segment = step.GetMoveInWorld(i);
        const Vector3f move = segment.end - segment.start;
        if (UsesCache() && Magnitude(move) < kVoxelsAhead * voxelSize)
            segment.end = segment.start + GetDirectionOr(move) * (kVoxelsAhead * voxelSize);
    }
    TempVector<IRaycast::SegmentHit> hits(segments.size());
    hits.resize(GetIRaycast()->BatchIntersect(segments, hits.data(), collidesWith.m_Bits, UsesCache()));

    for (const auto& [segmentIndex, hit] : hits) {
        const IRaycast::Segment& segment = segments[segmentIndex];
        VoxelCollision found = {MakePlane(hit.point, hit.normal), hit.colliderInstanceID, hit.bodyInstanceID};
        if (UsesCache()) m_PlaneCache.Insert(segment.start, segment.end - segment.start, voxelSize, found);
        found.surface = MakePlane(step.toSystem.MovePoint(hit.point), step.toSystem(hit.normal));
        m_Candidates[segment.particleIndex] = {found, true};
    }
    if (!UsesCache()) return;
    for (const IRaycast::Segment& segment : segments)
        if (!m_Candidates[segment.particleIndex].exists) ForgetPassedPlane(segment.start, segment.end);
}

/// A ray that goes through a cached plane and hits nothing shows that the collider has moved away.
void CollisionModule::ForgetPassedPlane(const Vector3f& start, const Vector3f& end) {
    VoxelCollision cached;
    if (!m_PlaneCache.Find(start, end - start, voxelSize, cached)) return;
    const bool isPassed = cached.surface.GetDistance(start) > 0 && cached.surface.GetDistance(end) < 0;
    if (isPassed) m_PlaneCache.Insert(start, end - start, voxelSize, {}); // a plane without a normal stops nothing
}

void CollisionModule::LookUpPlanes(const Step& step, size_t first, size_t end) {
    for (size_t i = first; i < end; ++i) {
        const IRaycast::Segment move = step.GetMoveInWorld(i);
        auto& [hit, exists] = m_Candidates[i];
        exists = m_PlaneCache.Find(move.start, move.end - move.start, voxelSize, hit);
        if (exists) hit.surface = MovePlane(hit.surface, step.toSystem);
    }
}

void CollisionModule::FindCandidates(const Step& step) {
    const size_t count = step.particles.GetCount();
    m_Candidates.resize(count);
    std::fill(m_Candidates.begin() + ptrdiff_t(step.first), m_Candidates.end(), Candidate());

    const ParticleRange casting = ChooseRaycastingParticles(step);
    CastRays(step, casting.first, casting.end);
    LookUpPlanes(step, step.first, casting.first);
    LookUpPlanes(step, casting.end, count);
    step.state.nextRaycastIndex = casting.first + step.state.raycastBudget;
}

/// How far a particle is kept from a surface, so that its next ray doesn't start inside the collider. Far from the
/// world's origin, that is several rounding errors of a position.
static float GetClearance(const ParticleSystemState& state, const Vector3f& position) {
    constexpr float kLeast = 1e-5f, kPerUnit = 0x1p-20f;
    return std::max(kLeast, kPerUnit * (Magnitude(state.localToWorld.GetPosition()) + Magnitude(position)));
}

/// Cached planes outlive their colliders. No script runs during the jobs that cast rays, so the answer holds.
static bool IsColliderActive(InstanceID id) {
    const InstanceIDMap::Lock lock;
    const Component* collider = DynamicCast<Component>(InstanceIDMap::Find(id));
    return collider && collider->IsActive();
}

/// Returns false if the particle dies. If it bounces, the way that it flies on is added to `onward`.
bool CollisionModule::CollideWithCandidate(const Step& step, size_t i, Segments& onward) const {
    const auto& [hit, exists] = m_Candidates[i];
    if (!exists) return true;
    const Vector3f move = step.GetMove(i), start = step.particles.position[i] - move;
    const float approach = Dot(hit.surface.normal, move);
    if (approach >= 0) return true;
    const float fraction = -hit.surface.GetDistance(start) / approach;
    if (UsesCache() && (fraction < 0 || fraction > 1)) return true; // the move doesn't cross the plane
    if (UsesCache() && !IsColliderActive(hit.colliderID)) return true;
    const float clearance = GetClearance(step.state, start);
    const Vector3f contact = FindContact(step.particles.position[i], move, hit.surface, clearance);
    if (!Respond(step, i, contact, hit)) return false;
    onward.push_back(
        {uint32_t(i), step.toWorld.MovePoint(contact), step.toWorld.MovePoint(step.particles.position[i])});
    return true;
}

/// Lets ways through the world end right before the first surface in between. Particles that are carried along by their
/// emitter pass surfaces that face away from it, as a gun may be inside its hero's own collider.
void CollisionModule::EndAtSurfaces(const Step& step, Segments& ways, bool isCarried) const {
    if (ways.empty()) return;
    TempVector<IRaycast::SegmentHit> hits(ways.size());
    hits.resize(GetIRaycast()->BatchIntersect(ways, hits.data(), collidesWith.m_Bits, isCarried || UsesCache()));
    const Vector3f emitter = step.state.localToWorld.GetPosition();
    for (const auto& [index, hit] : hits) {
        if (isCarried && Dot(hit.normal, emitter - hit.point) < 0) continue;
        const Vector3f wayBack = ways[index].start - hit.point;
        const float clearance = GetClearance(step.state, hit.point), height = Dot(wayBack, hit.normal);
        ways[index].end = hit.point + wayBack * std::min(clearance / height, 1.f);
        // Without this lift, rounding would sink it into the wall over many short steps, as in slow motion.
        if (isCarried && height < clearance) ways[index].end += hit.normal * (clearance - height);
    }
}

/// Stops particles at the first surface on their ways to where they are.
void CollisionModule::StopAtSurfaces(const Step& step, Segments& ways) const {
    EndAtSurfaces(step, ways, false);
    for (const auto& [i, start, end] : ways) {
        Vector3f& position = step.particles.position[i];
        if (end != step.toWorld.MovePoint(position)) position = step.toSystem.MovePoint(end);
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

/// A ray misses the solid that it starts in. So before the rays, walls stop the particles of a local space that a
/// moving emitter carries along, as from a hose that is turned, and bodies push ahead what they have run over.
void CollisionModule::KeepOutOfSolids(const Step& step) {
    constexpr float kFarthest = 2; // metres in a step. Beyond that, the emitter was put elsewhere.
    const Matrix4x4f& now = step.state.localToWorld;
    const Matrix4x4f before = std::exchange(m_LastToWorld, now).value_or(now);
    const float distance = Magnitude(now.GetPosition() - before.GetPosition());
    const bool isCarried = step.settings.moveWithTransform && before != now && distance <= kFarthest;

    auto& positions = step.particles.position;
    Segments ways(positions.size()); // to where the particles were before they moved by themselves
    for (size_t i = 0; i < ways.size(); ++i) {
        const Vector3f start = step.GetStart(i), end = step.toWorld.MovePoint(start);
        ways[i] = {uint32_t(i), isCarried ? before.TransformPoint(start) : end, end};
    }
    if (isCarried) EndAtSurfaces(step, ways, true);
    GetIRaycast()->PushAhead(ways, collidesWith.m_Bits, m_BodyPoses);
    for (size_t i = 0; i < ways.size(); ++i)
        if (ways[i].end != step.toWorld.MovePoint(step.GetStart(i)))
            positions[i] = step.toSystem.MovePoint(ways[i].end) + step.GetMove(i);
}

void CollisionModule::CollideWithWorld(const Step& step) {
    if (!UsesCache() && step.first == 0) KeepOutOfSolids(step);
    FindCandidates(step);
    ParticleStorage& particles = step.particles;
    Segments onward;
    size_t count = particles.GetCount();
    for (size_t i = step.first; i < count;) {
        if (CollideWithCandidate(step, i, onward)) {
            ++i;
            continue;
        }
        m_Candidates[i] = m_Candidates[count - 1];
        KillParticleWithDeathSubEmitters(step.settings, step.state, particles, i, count);
    }
    particles.Resize(count);
    // In a corner, the way onward leads through the next surface. The particle waits there for its next step.
    if (UsesCache()) onward.resize(std::min(onward.size(), step.state.raycastBudget));
    StopAtSurfaces(step, onward);
}
