#include "Platform/Physics/Cloth/ClothContacts.h"
#include "Platform/Physics/Actor.h"
#include "Platform/Physics/Cloth/ClothAttachments.h"
#include "Platform/Physics/Scene.h"
#include "Platform/Physics/Shape.h"

namespace PhysicsKit {

static constexpr float kReachMargin = 0.05f;     // m: allows for motion by forces and constraints within a step
static constexpr float kMaxSeparationSpeed = 4;  // m/s: limits how fast a particle that starts inside a shape leaves it
static constexpr float kTeleportDistance = 0.5f; // m: a shape that moves farther in a step doesn't drag cloth along
static constexpr float kFastMotion = 0.03f;      // m in a step: slower shapes can't pass a particle unnoticed
static constexpr float kMaxShapeSpeed = 50;      // m/s: faster bodies may fly through cloth without touching it
static constexpr float kRollingDamping = 5;      // 1/s: on cloth that carries it, a body's spin decays at this rate
static constexpr size_t kMinShapeCapacity = 16;

static float GetReach(const Vec3& velocity, float radius, float seconds) {
    return radius + kReachMargin + Length(velocity) * seconds;
}

/// Whether a shape was in the box at any time in this step, in which it has made this motion.
static bool HasCrossed(const Bounds& box, const Bounds& shape, const Vec3& motion) {
    for (float Vec3::*axis : {&Vec3::x, &Vec3::y, &Vec3::z})
        if (shape.min.*axis - std::max(motion.*axis, 0.0f) > box.max.*axis ||
            shape.max.*axis - std::min(motion.*axis, 0.0f) < box.min.*axis)
            return false;
    return true;
}

bool ClothContacts::FindShapes(const Scene& scene, int group, const Fabric& fabric, float radius, float seconds) {
    Bounds bounds{fabric.particles[0].position, fabric.particles[0].position};
    for (const ClothParticle& particle : fabric.particles)
        Enclose(bounds, particle.position, GetReach(particle.velocity, radius, seconds));
    QueryFilter filter{.groups = 0, .skipTriggers = true};
    for (int other = 0; other < kCollisionGroupCount; ++other)
        filter.groups |= uint32_t(scene.GetGroupCollisionFlag(group, other)) << other;

    Bounds surroundings = bounds;
    for (const Vec3& corner : {bounds.min, bounds.max}) Enclose(surroundings, corner, kMaxShapeSpeed * seconds);
    size_t count = scene.OverlapBounds(surroundings, filter, m_Found);
    while (count == m_Found.size()) { // there may be more than fit
        m_Found.resize(std::max(2 * count, kMinShapeCapacity));
        count = scene.OverlapBounds(surroundings, filter, m_Found);
    }

    std::swap(m_Neighbours, m_LastNeighbours);
    m_Neighbours.clear();
    bool hasChanged = false;
    for (Shape* shape : std::span(m_Found).first(count)) {
        const Pose pose = shape->GetGlobalPose();
        if (!HasCrossed(bounds, shape->GetWorldBounds(), shape->GetActor().GetPointVelocity(pose.position) * seconds))
            continue;
        const auto last = std::ranges::find(m_LastNeighbours, shape, &Neighbour::shape);
        const Pose lastPose = last == m_LastNeighbours.end() ? pose : last->pose;
        hasChanged |= last == m_LastNeighbours.end() || pose != lastPose;
        Actor& actor = shape->GetActor();
        m_Neighbours.insert(std::ranges::find(m_Neighbours, &actor, &Neighbour::actor),
                            {shape, &actor, pose, lastPose});
    }
    return hasChanged || m_Neighbours.size() != m_LastNeighbours.size();
}

// Character controllers, and colliders that follow their transforms, move without a velocity of their own.
Vec3 ClothContacts::GetSurfaceVelocity(const Neighbour& neighbour, const Vec3& point, float seconds) {
    const Vec3 velocity = neighbour.shape->GetActor().GetPointVelocity(point);
    const Vec3 motion = point - ToWorld(neighbour.lastPose, ToLocal(neighbour.pose, point));
    return velocity == Vec3{} && Length(motion) < kTeleportDistance ? motion * (1 / seconds) : velocity;
}

/// Finds the surface that a particle touches or may reach. A shape with `fastMotion` may have passed the particle in
/// this step, which then belongs in front of it. The depth is below 0 for one that it doesn't touch yet.
static bool FindSurface(const Shape& shape, const Vec3& position, float radius, float reach, const Vec3& fastMotion,
                        Penetration& nearest) {
    if (fastMotion != Vec3{}) {
        const Vec3 start = position + fastMotion; // as the shape saw the particle before it moved
        const float distance = Length(fastMotion);
        Hit hit;
        if (shape.Sweep({start, start, radius}, fastMotion * (-1 / distance), distance, hit)) {
            const Vec3 touching = start - fastMotion * (hit.distance / distance);
            nearest = {.point = hit.point, .normal = hit.normal, .depth = Dot(touching - position, hit.normal)};
            return true;
        }
    }
    if (!shape.FindPenetration({position, position, reach}, nearest)) return false;
    nearest.depth -= reach - radius;
    return true;
}

void ClothContacts::FindPlanes(const Fabric& fabric, const ClothAttachments& attachments, float radius, float seconds) {
    m_Contacts.clear();
    m_HolderVelocity = attachments.GetVelocity(fabric, seconds);
    const Vec3 carrierVelocity = attachments.HoldAny() ? m_HolderVelocity : fabric.GetAverageVelocity();
    for (Neighbour& neighbour : m_Neighbours) {
        const Shape& shape = *neighbour.shape;
        const Bounds bounds = shape.GetWorldBounds();
        const Vec3 velocity = GetSurfaceVelocity(neighbour, neighbour.pose.position, seconds);
        // A shape that moves along with the cloth, like the mast of a boat or what lies under a tarpaulin on a truck,
        // doesn't run into it.
        const Vec3 shared = Length(velocity - carrierVelocity) < Length(velocity) ? carrierVelocity : Vec3{};
        const Vec3 motion = (velocity - shared) * seconds;
        const Vec3 fastMotion = Length(motion) > kFastMotion ? motion : Vec3{};
        const float fastDistance = Length(fastMotion);
        neighbour.firstContact = m_Contacts.size();
        for (size_t i = 0; i < fabric.particles.size(); ++i) {
            const Vec3 position = fabric.particles[i].position + shared * seconds;
            const float reach = GetReach(fabric.particles[i].velocity - shared, radius, seconds);
            Penetration nearest;
            if (attachments.Holds(i) || !IsWithin(bounds, position, reach + fastDistance)) continue;
            if (!FindSurface(shape, position, radius, reach, fastMotion, nearest)) continue;

            // The shape has already moved. Its plane follows over the step, starting where the particle is now.
            const Vec3 surfaceVelocity = GetSurfaceVelocity(neighbour, nearest.point, seconds);
            const float maxSpeed = kMaxSeparationSpeed + std::max(Dot(surfaceVelocity - shared, nearest.normal), 0.0f);
            const float depth = std::min(nearest.depth, maxSpeed * seconds);
            m_Contacts.push_back({.particle = uint16_t(i),
                                  .point = position + nearest.normal * depth,
                                  .normal = nearest.normal,
                                  .approachSpeed = std::max(depth, 0.0f) / seconds + Dot(shared, nearest.normal),
                                  .surfaceVelocity = surfaceVelocity,
                                  .particleVelocity = fabric.particles[i].velocity});
        }
        neighbour.endContact = m_Contacts.size();
    }
}

void ClothContacts::Project(Fabric& fabric, float friction, float substep, float secondsLeft) {
    for (Contact& contact : m_Contacts) {
        ClothParticle& particle = fabric.particles[contact.particle];
        const float depth = Dot(contact.point - fabric.origin - particle.position, contact.normal) -
                            contact.approachSpeed * secondsLeft;
        if (depth <= 0) continue;
        const Vec3 motion = particle.position - particle.previous - contact.surfaceVelocity * substep;
        const Vec3 slip = WithoutPartAlong(motion, contact.normal);
        const float slipLength = Length(slip);
        const float grip = slipLength > friction * depth ? friction * depth / slipLength : 1;
        const Vec3 displacement = contact.normal * depth - slip * grip;
        particle.position += displacement;
        contact.displacement += displacement;
    }
}

bool ClothContacts::Contact::HasPushed() const { return displacement != Vec3{} && IsUsable(displacement); }

ClothContacts::Push ClothContacts::SumPush(std::span<const Contact> contacts, const Fabric& fabric,
                                           float substep) const {
    Push push;
    for (const Contact& contact : contacts) {
        if (!contact.HasPushed()) continue;
        const float mass = fabric.particles[contact.particle].mass;
        push.clothMass += mass;
        push.clothMomentum += contact.particleVelocity * mass;
        push.impulse += contact.displacement * (mass / substep);
        const Vec3 byOthers = m_Displacements[contact.particle] - contact.displacement;
        push.isSqueezing |= Dot(contact.displacement, byOthers) < 0;
    }
    return push;
}

/// Returns the part of the cloth's push that moves the body. The contacts treated it as immovable, and the reduced mass
/// keeps a light one from being flung away. Cloth that is taut, or squeezed against something else, is pushed back into
/// the body in each substep. The sum would move the body by as many overlaps, for as many substeps.
float ClothContacts::GetShareOfBody(const Push& push, const Actor& body, float response, float fallSpeed,
                                    int substeps) const {
    const float bodyMass = body.GetMass();
    auto getShare = [&](float clothMass) { return response * bodyMass / (bodyMass + response * clothMass); };
    const float share = getShare(push.clothMass * float(substeps * substeps));
    if (push.isSqueezing) return share;
    // The cloth may also stop the body and carry its weight, but not fling it away.
    const Vec3 direction = DirectionOrZero(push.impulse);
    const Vec3 clothVelocity = push.clothMomentum * (1 / push.clothMass);
    const float impactSpeed = std::max(Dot(body.GetLinearVelocity() - m_HolderVelocity, direction), 0.0f) +
                              std::max(Dot(m_HolderVelocity - clothVelocity, direction), 0.0f);
    const float carryingShare = bodyMass * (impactSpeed + fallSpeed) / Length(push.impulse);
    return std::min(getShare(push.clothMass), std::max(share, carryingShare));
}

void ClothContacts::PushBodies(const Fabric& fabric, float response, const Vec3& gravity, float substep, int substeps) {
    const float seconds = substep * float(substeps);
    const float fallSpeed = Length(gravity) * seconds; // gained in a step
    m_Displacements.assign(fabric.particles.size(), {});
    for (const Contact& contact : m_Contacts) m_Displacements[contact.particle] += contact.displacement;

    for (auto first = m_Neighbours.begin(), end = first; first != m_Neighbours.end(); first = end) {
        Actor& actor = *first->actor;
        end = std::find_if(first, m_Neighbours.end(), [&](const Neighbour& other) { return other.actor != &actor; });
        if (!actor.IsDynamic() || actor.IsKinematic()) continue;
        const std::span<const Contact> contacts = GetContacts(*first, end[-1]);
        const Push push = SumPush(contacts, fabric, substep);
        if (push.clothMass == 0) continue;
        const float share = GetShareOfBody(push, actor, response, fallSpeed, substeps);

        // The body answers the cloth's friction a step late, which would keep it rolling about for ever.
        const float carriedPart = std::min(1.0f, share * Length(push.impulse) / (actor.GetMass() * fallSpeed));
        const float kept = 1 / (1 + kRollingDamping * seconds * carriedPart);
        actor.SetAngularVelocity(actor.GetAngularVelocity() * kept);

        for (const Contact& contact : contacts) {
            if (!contact.HasPushed()) continue;
            const float mass = fabric.particles[contact.particle].mass;
            actor.AddForceAtPoint(contact.displacement * (-share * mass / substep), contact.point, ForceMode::Impulse);
        }
    }
}

} // namespace PhysicsKit
