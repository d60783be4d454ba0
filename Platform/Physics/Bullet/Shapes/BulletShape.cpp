#include "Platform/Physics/Bullet/Shapes/BulletShape.h"
#include "Platform/Physics/Bullet/BulletScene.h"
#include "Platform/Physics/Bullet/Shapes/BulletMesh.h"
#include "Platform/Physics/Refusal.h"
#include <algorithm>
#include <cassert>

namespace PhysicsKit {

/// The radius of a box's edges and corners, in metres, where balls and capsules meet them. If it is too large, these
/// are thrown off where two boxes adjoin; if too small, deep overlaps cost more time.
static constexpr float kMaxBoxRounding = 0.005f;
/// A shape whose diagonal is shorter has vanished. In metres, squared.
static constexpr float kSmallestDiagonalSquared = 1e-4f * 1e-4f;
/// The smallest half extent in the narrow phase, which needs some thickness. Rays and bounds use the true size.
static constexpr float kMinContactHalfExtent = 1e-4f;

static bool IsValidKind(const BoxGeometry& box) {
    return IsUsableSize(box.halfExtents.x) && IsUsableSize(box.halfExtents.y) && IsUsableSize(box.halfExtents.z);
}

static bool IsValidKind(const SphereGeometry& sphere) { return sphere.radius > 0 && IsUsable(sphere.radius); }

static bool IsValidKind(const CapsuleGeometry& capsule) {
    return capsule.radius > 0 && IsUsable(capsule.radius) && IsUsableSize(capsule.height);
}

static bool IsValidCurve(const TireCurve& curve) {
    return curve.extremumSlip > 0 && curve.asymptoteSlip > curve.extremumSlip && IsUsable(curve.asymptoteSlip) &&
           curve.extremumValue > 0 && IsUsable(curve.extremumValue) && curve.asymptoteValue > 0 &&
           IsUsable(curve.asymptoteValue) && IsUsableSize(curve.stiffnessFactor);
}

static bool IsValidKind(const WheelGeometry& wheel) {
    const Spring& suspension = wheel.suspension;
    return wheel.radius > 0 && IsUsable(wheel.radius) && IsUsableSize(wheel.suspensionTravel) &&
           IsUsableSize(suspension.spring) && IsUsableSize(suspension.damper) && IsUsable(suspension.target) &&
           IsValidCurve(wheel.longitudinal) && IsValidCurve(wheel.lateral) && IsUsableSize(wheel.inverseMass);
}

static bool IsValidKind(const MeshGeometry& geometry) { return geometry.mesh; }

static bool IsValidKind(const HeightFieldGeometry& geometry) {
    Vec3 scale{geometry.rowScale, geometry.heightScale, geometry.columnScale};
    return geometry.field && scale.x > 0 && scale.y > 0 && scale.z > 0 && IsUsable(scale);
}

static bool IsValidGeometry(const Geometry& geometry) {
    return std::visit([](const auto& kind) { return IsValidKind(kind); }, geometry);
}

static bool IsValidSkeleton(const CCDSkeleton& skeleton) {
    return skeleton.vertexCount >= 0 && skeleton.vertexCount <= CCDSkeleton::kMaxVertices &&
           std::ranges::all_of(skeleton.vertices, [](const Vec3& vertex) { return IsUsable(vertex); });
}

static bool IsValidGroup(int group) { return group >= 0 && group < kCollisionGroupCount; }

bool ShapeDesc::IsValid() const {
    return IsValidGeometry(geometry) && IsUsable(localPose) && IsValidGroup(group) && IsValidSkeleton(skeleton);
}

static void RetainSharedData(const Geometry& geometry) {
    if (auto* mesh = std::get_if<MeshGeometry>(&geometry)) static_cast<BulletMesh*>(mesh->mesh)->Retain();
    if (auto* ground = std::get_if<HeightFieldGeometry>(&geometry))
        static_cast<BulletHeightField*>(ground->field)->Retain();
}

static void ReleaseSharedData(const Geometry& geometry) {
    if (auto* mesh = std::get_if<MeshGeometry>(&geometry)) mesh->mesh->Release();
    if (auto* ground = std::get_if<HeightFieldGeometry>(&geometry)) ground->field->Release();
}

BulletShape::BulletShape(BulletActor& owner, const ShapeDesc& desc)
    : actor(owner),
      serialNumber(owner.scene.nextShapeNumber++),
      m_Desc(desc),
      m_LocalTransform(ToBullet(desc.localPose)) {
    assert(!actor.scene.IsReporting());
    RetainSharedData(m_Desc.geometry);
    BuildCollisionShape();
    UpdateTransformAndBounds();
    m_Leaf = GetTree().Insert(*this, m_Bounds);
    actor.scene.pairs.SearchAround(*this);
}

BulletShape::~BulletShape() {
    assert(!actor.scene.IsReporting());
    actor.scene.pairs.Forget(*this);
    GetTree().Remove(m_Leaf);
    ReleaseSharedData(m_Desc.geometry);
}

Actor& BulletShape::GetActor() const { return actor; }

ShapeTree& BulletShape::GetTree() const {
    return actor.IsDynamic() ? actor.scene.dynamicShapes : actor.scene.staticShapes;
}

void BulletShape::BuildCollisionShape() {
    btCollisionShape* shape;
    if (auto* box = As<BoxGeometry>()) {
        btVector3 halfExtents = ToBullet(box->halfExtents);
        halfExtents.setMax(UniformVector(kMinContactHalfExtent));
        shape = &m_OwnShape.emplace<btBoxShape>(halfExtents);
        shape->setMargin(std::min(shape->getMargin(), kMaxBoxRounding));
    } else if (auto* sphere = As<SphereGeometry>())
        shape = &m_OwnShape.emplace<btSphereShape>(sphere->radius);
    else if (auto* capsule = As<CapsuleGeometry>())
        shape = &m_OwnShape.emplace<btCapsuleShape>(capsule->radius, capsule->height);
    else if (auto* disc = As<WheelGeometry>())
        shape = &m_OwnShape.emplace<btSphereShape>(disc->radius); // for triggers: contacts use a ray
    else if (auto* ground = As<HeightFieldGeometry>())
        shape = &m_OwnShape.emplace<HeightFieldShape>(*ground);
    else
        shape = &static_cast<BulletMesh*>(As<MeshGeometry>()->mesh)->GetCollisionShape();
    m_Object.setCollisionShape(shape);
}

void BulletShape::UpdateTransformAndBounds() {
    btTransform pose = actor.GetTransform() * m_LocalTransform;
    m_Object.setWorldTransform(pose);
    btVector3 low, high;
    if (auto* box = As<BoxGeometry>())
        btTransformAabb(ToBullet(box->halfExtents), 0, pose, low, high);
    else
        GetCollisionShape().getAabb(pose, low, high);
    if (auto* disc = As<WheelGeometry>()) {
        btVector3 lowest = pose * btVector3(0, -disc->radius - disc->suspensionTravel, 0);
        low.setMin(lowest);
        high.setMax(lowest);
    }
    m_Bounds = btDbvtVolume::FromMM(low, high);
}

btVector3 BulletShape::GetMiddle() const {
    auto* geometry = As<MeshGeometry>();
    if (!geometry) return GetTransform().getOrigin();
    return GetTransform() * static_cast<BulletMesh*>(geometry->mesh)->GetMassProperties().center;
}

void BulletShape::FollowActor(const btVector3& expectedMotion) {
    UpdateTransformAndBounds();
    if (GetTree().Update(m_Leaf, m_Bounds, expectedMotion)) actor.scene.pairs.SearchAround(*this);
}

/// Returns how far a turn about its origin takes the farthest corner of a shape, or a little more.
static float GetWayOfRim(const btCollisionShape& shape, const btMatrix3x3& from, const btMatrix3x3& to) {
    btVector3 low, high;
    shape.getAabb(btTransform::getIdentity(), low, high);
    btVector3 rim = low.absolute();
    rim.setMax(high.absolute());
    return ((to - from).absolute() * rim).length();
}

void BulletShape::FollowTeleport() {
    const btTransform start = GetTransform();
    FollowActor(ZeroVector());
    float way = start.getOrigin().distance(GetTransform().getOrigin());
    // With the turns of simulated bodies, foes in a crowd that turn to their prey would jump out of each other.
    if (!actor.IsSimulated()) way += GetWayOfRim(GetCollisionShape(), start.getBasis(), GetTransform().getBasis());
    actor.scene.pairs.FollowTeleport(*this, way);
}

void BulletShape::SetGeometry(const Geometry& geometry) {
    bool isValid = geometry.index() == m_Desc.geometry.index() && IsValidGeometry(geometry);
    if (!Require(isValid, "A collider's size is negative, infinite or NaN, and stays as it was.")) return;
    RetainSharedData(geometry);
    ReleaseSharedData(m_Desc.geometry);
    m_Desc.geometry = geometry;
    const bool hadVanished = HasVanished();
    BuildCollisionShape();
    FollowTeleport();
    if (HasVanished() != hadVanished) actor.scene.pairs.Refilter(*this);
    actor.scene.pairs.DropContacts(*this);
    actor.WakeUp();
}

void BulletShape::SetLocalPose(const Pose& pose) {
    if (!Require(IsUsable(pose), "A collider's pose is out of range, infinite or NaN, and stays as it was.")) return;
    if (pose == m_Desc.localPose) return;
    m_Desc.localPose = pose;
    m_LocalTransform = ToBullet(pose);
    FollowTeleport();
    actor.WakeUp();
}

void BulletShape::SetGlobalPose(const Pose& pose) {
    bool actorIsAtOrigin = actor.GetGlobalPose() == Pose{};
    SetLocalPose(actorIsAtOrigin ? pose : FromBullet(actor.GetTransform().inverseTimes(ToBullet(pose))));
}

void BulletShape::Refilter() { actor.scene.pairs.Refilter(*this); }

void BulletShape::SetGroup(int group) {
    if (!Require(IsValidGroup(group), "A collision group is not between 0 and 31.") || group == m_Desc.group) return;
    m_Desc.group = group;
    actor.scene.pairs.Refilter(*this);
}

void BulletShape::SetTrigger(bool isTrigger) {
    if (isTrigger == m_Desc.isTrigger) return;
    m_Desc.isTrigger = isTrigger;
    actor.scene.pairs.Refilter(*this);
}

void BulletShape::SetCCDSkeleton(const CCDSkeleton& skeleton) {
    if (IsValidSkeleton(skeleton)) m_Desc.skeleton = skeleton; // an invalid one follows a size that was reported
}

bool BulletShape::HasVanished() const {
    return (m_Bounds.Maxs() - m_Bounds.Mins()).length2() < kSmallestDiagonalSquared &&
           (m_Desc.isTrigger || !actor.IsSimulated());
}

bool BulletShape::Passes(const QueryFilter& filter) const {
    if (!(filter.groups >> m_Desc.group & 1) || As<WheelGeometry>()) return false;
    if (filter.skipTriggers && m_Desc.isTrigger) return false;
    if (std::ranges::find(filter.skipped, this) != filter.skipped.end()) return false;
    return !filter.isIgnored || !filter.isIgnored(*filter.asker, *this);
}

int BulletShape::GetMaterialAt(int triangle) const {
    auto* ground = std::get_if<HeightFieldShape>(&m_OwnShape);
    return ground ? ground->GetTriangleMaterial(triangle) : m_Desc.material;
}

MassProperties BulletShape::GetMassProperties() const {
    MassProperties own;
    if (auto* box = As<BoxGeometry>())
        own = MassProperties::OfBox(ZeroVector(), ToBullet(box->halfExtents));
    else if (auto* sphere = As<SphereGeometry>())
        own = MassProperties::OfCapsule(sphere->radius, 0);
    else if (auto* capsule = As<CapsuleGeometry>())
        own = MassProperties::OfCapsule(capsule->radius, capsule->height);
    else if (auto* geometry = As<MeshGeometry>())
        own = static_cast<BulletMesh*>(geometry->mesh)->GetMassProperties();
    else {
        btVector3 low, high;
        GetCollisionShape().getAabb(btTransform::getIdentity(), low, high);
        own = MassProperties::OfBox((low + high) / 2, (high - low) / 2);
    }
    return own.Transformed(m_LocalTransform);
}

} // namespace PhysicsKit
