#include "Runtime/Terrain/TerrainCollider.h"
#include "Platform/Physics/Actor.h"
#include "Platform/Physics/Scene.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Modules/ITerrainManager.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Physics/Colliders/CapsuleCollider.h"
#include "Runtime/Physics/KitConversion.h"
#include "Runtime/Physics/PhysicsScenes.h"
#include "Runtime/Terrain/TerrainData.h"
#include "Runtime/Terrain/TerrainFlags.h"
#include "Runtime/Terrain/Trees/Forest.h"
#include "Runtime/Transfer/Transfer.h"

template <class Kind> void TerrainCollider::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Align();
    transfer.Transfer(m_TerrainData, "m_TerrainData");
    transfer.Transfer(m_CreateTreeColliders, "m_CreateTreeColliders");
}
IMPLEMENT_TRANSFER(TerrainCollider)

void TerrainCollider::SetTerrainData(PPtr<TerrainData> data) {
    if (data.GetInstanceID() == m_TerrainData.GetInstanceID()) return;
    m_TerrainData = data;
    ForceRecreate();
}

void TerrainCollider::OnTerrainChanged(int flags) {
    if (flags == TerrainChanged::kWillBeDestroyed) Cleanup();
    if (flags & TerrainChanged::kTreeInstances) UpdateTreeColliders();
}

PhysicsKit::Pose TerrainCollider::CalculateTransform() const { return ToKit(GetTransform().GetPosition(), {}); }

void TerrainCollider::TransformChanged(int changes) {
    Super::TransformChanged(changes);
    SetShapePoseFromTransform();
    UpdateTreeColliders();
}

void TerrainCollider::Create(const Rigidbody* ignoredBody) {
    Cleanup();
    TerrainData* data = m_TerrainData;
    ITerrainManager* terrains = GetITerrainManager();
    if (!data || !terrains || !GetPhysicsScene()) return;
    Heightmap& heightmap = data->GetHeightmap();
    PhysicsKit::HeightField* field = terrains->GetPhysicsHeightField(heightmap);
    if (!field) return;

    const Vector3f& scale = heightmap.GetScale();
    FinalizeCreate(PhysicsKit::HeightFieldGeometry{.field = field,
                                                   .heightScale = scale.y / Heightmap::kFullSample,
                                                   .rowScale = scale.x,
                                                   .columnScale = scale.z,
                                                   .materialHighBits = terrains->GetPhysicsMaterialIndex(heightmap) &
                                                                       ~kSampleMaterialMask},
                   ignoredBody);
    heightmap.AddCollider(m_HeightmapNode);
    UpdateTreeColliders();
}

void TerrainCollider::Cleanup() {
    Super::Cleanup();
    ReleaseTreeColliders();
    m_HeightmapNode.Leave();
}

void TerrainCollider::FitCapsule(PhysicsKit::ShapeDesc& desc, const CapsuleCollider& capsule, const Forest& forest,
                                 int tree) {
    const Vector3f scale = forest.GetTree(tree).GetScale();
    const float radius = std::abs(scale.x) * capsule.GetRadius();
    const float height = std::max(std::abs(capsule.GetHeight() * scale.y), kMinSize);
    desc.geometry = PhysicsKit::CapsuleGeometry{std::max(radius, kMinSize), std::max(height - 2 * radius, kMinSize)};
    desc.group = capsule.GetGameObject()->GetLayer();
    desc.localPose = ToKit(forest.GetRoot(tree) + Scale(capsule.GetCenter(), scale), {});
}

static bool IsUnchanged(const PhysicsKit::Shape& shape, const PhysicsKit::ShapeDesc& wanted) {
    const PhysicsKit::ShapeDesc& desc = shape.GetDesc();
    const auto &capsule = std::get<PhysicsKit::CapsuleGeometry>(desc.geometry),
               &wantedCapsule = std::get<PhysicsKit::CapsuleGeometry>(wanted.geometry);
    return desc.localPose == wanted.localPose && capsule.radius == wantedCapsule.radius &&
           capsule.height == wantedCapsule.height && desc.group == wanted.group;
}

PhysicsKit::Shape* TerrainCollider::CreateTreeShape(const PhysicsKit::ShapeDesc& desc) const {
    PhysicsKit::ActorDesc actorDesc;
    actorDesc.group = GetActorGroupForMessages(GetGameObject()->GetMessagesMask());
    PhysicsKit::Actor* actor = GetPhysicsScene()->CreateActor(actorDesc);
    PhysicsKit::Shape* shape = actor ? actor->CreateShape(desc) : nullptr;
    if (actor && !shape) GetPhysicsScene()->ReleaseActor(*actor);
    return shape;
}

/// The capsule of each kind of tree, or null.
static TempVector<const CapsuleCollider*> FindCapsules(const TreeDatabase& trees) {
    TempVector<const CapsuleCollider*> capsules;
    for (const TreePrototype& prototype : trees.prototypes) {
        const GameObject* prefab = prototype.prefab;
        capsules.push_back(prefab ? prefab->FindComponent<CapsuleCollider>() : nullptr);
    }
    return capsules;
}

/// Keeps the capsules of unchanged trees, so that felling or planting a tree is cheap in a large forest. Trees keep
/// their order, and new ones come last.
void TerrainCollider::UpdateTreeColliders() {
    TerrainData* data = m_TerrainData;
    if (!m_CreateTreeColliders || !GetShape() || !data) return;
    const Forest forest = {data->GetTreeDatabase(), GetTransform().GetPosition(),
                           GetITerrainManager()->GetHeightmapSize(data->GetHeightmap())};
    const TempVector<const CapsuleCollider*> capsules = FindCapsules(forest.database);
    PhysicsKit::ShapeDesc desc;
    desc.material = GetMaterialIndex();
    desc.userData = static_cast<Collider*>(this);

    const TerrainVector<PhysicsKit::Shape*> previous = std::exchange(m_TreeShapes, {});
    auto next = previous.begin();
    const auto releaseNext = [&] { GetPhysicsScene()->ReleaseActor((*next++)->GetActor()); };
    for (int index = 0; index < forest.GetTreeCount(); ++index) {
        const CapsuleCollider* capsule = capsules[size_t(forest.GetTree(index).index)];
        if (!capsule) continue;
        FitCapsule(desc, *capsule, forest, index);
        while (next != previous.end() && !IsUnchanged(**next, desc)) releaseNext();
        if (next != previous.end()) {
            m_TreeShapes.push_back(*next++);
            continue;
        }
        PhysicsKit::Shape* shape = CreateTreeShape(desc);
        if (!shape) {
            ReportErrorAbout(GetInstanceID(),
                             "Could not create tree colliders. Maybe there are more Trees then PhysX can handle?");
            return ReleaseTreeColliders();
        }
        m_TreeShapes.push_back(shape);
    }
    while (next != previous.end()) releaseNext();
}

void TerrainCollider::ReleaseTreeColliders() {
    for (PhysicsKit::Shape* shape : m_TreeShapes) shape->GetActor().GetScene().ReleaseActor(shape->GetActor());
    m_TreeShapes.clear();
}
