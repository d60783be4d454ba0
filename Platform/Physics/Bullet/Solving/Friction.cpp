#include "Platform/Physics/Bullet/Solving/Friction.h"
#include "Platform/Physics/Bullet/BulletScene.h"
#include "Platform/Physics/Bullet/Shapes/BulletShape.h"

namespace PhysicsKit {

/// Above this speed, dynamic friction applies, in m/s. If it is too small, heaps of dice never come to rest.
static constexpr float kSlidingSpeed = 0.05f;

static float Combine(float a, float b, CombineMode mode) {
    switch (mode) {
    case CombineMode::Minimum: return std::min(a, b);
    case CombineMode::Multiply: return a * b;
    case CombineMode::Maximum: return std::max(a, b);
    default: return (a + b) / 2;
    }
}

static bool IsAnisotropic(const MaterialDesc& material) { return material.anisotropyDirection != Vec3{}; }

static float GetFriction(const MaterialDesc& material, bool slides, bool alongAnisotropy) {
    if (alongAnisotropy && IsAnisotropic(material))
        return slides ? material.dynamicFrictionV : std::max(material.staticFrictionV, material.dynamicFrictionV);
    return slides ? material.dynamicFriction : std::max(material.staticFriction, material.dynamicFriction);
}

Grip FindGrip(const BulletScene& scene, const ShapePair& pair, const btManifoldPoint& point,
              const btVector3& velocity) {
    const MaterialDesc& a = scene.GetMaterial(pair.a->GetDesc().material);
    const MaterialDesc& b = scene.GetMaterial(pair.b->GetMaterialAt(point.m_index1));
    const btVector3& normal = point.m_normalWorldOnB;
    auto inPlane = [&](const btVector3& v) { return v - normal * normal.dot(v); };
    btVector3 slip = inPlane(velocity);
    bool slides = slip.length2() > kSlidingSpeed * kSlidingSpeed;

    // With the first axis along the slip, friction opposes it exactly although the two rows have different masses.
    btVector3 direction = slides ? slip : ZeroVector();
    if (IsAnisotropic(a))
        direction = inPlane(pair.a->GetTransform().getBasis() * ToBullet(a.anisotropyDirection));
    else if (IsAnisotropic(b))
        direction = inPlane(pair.b->GetTransform().getBasis() * ToBullet(b.anisotropyDirection));
    bool hasDirection = direction.length2() > kTinyLength * kTinyLength;

    Grip grip;
    if (hasDirection) {
        grip.sideways[0] = direction.normalized();
        grip.sideways[1] = normal.cross(grip.sideways[0]);
    } else
        btPlaneSpace1(normal, grip.sideways[0], grip.sideways[1]);

    auto friction = [&](bool alongAnisotropy) {
        if (a.disableFriction || b.disableFriction) return 0.0f;
        return Combine(GetFriction(a, slides, alongAnisotropy), GetFriction(b, slides, alongAnisotropy),
                       std::max(a.frictionCombine, b.frictionCombine));
    };
    grip.friction[0] = friction(hasDirection);
    grip.friction[1] = friction(false);
    grip.restitution = Combine(a.restitution, b.restitution, std::max(a.restitutionCombine, b.restitutionCombine));
    return grip;
}

// Between steps, a point stores its friction impulse along the two axes that btPlaneSpace1 makes of its normal: the
// narrow phase keeps the impulses of a point that it finds again, but not their directions.
btVector3 GetFrictionImpulse(const btManifoldPoint& point) {
    btVector3 first, second;
    btPlaneSpace1(point.m_normalWorldOnB, first, second);
    return first * point.m_appliedImpulseLateral1 + second * point.m_appliedImpulseLateral2;
}

void KeepFrictionImpulse(btManifoldPoint& point, const btVector3& impulse) {
    btVector3 first, second;
    btPlaneSpace1(point.m_normalWorldOnB, first, second);
    point.m_appliedImpulseLateral1 = impulse.dot(first);
    point.m_appliedImpulseLateral2 = impulse.dot(second);
}

} // namespace PhysicsKit
