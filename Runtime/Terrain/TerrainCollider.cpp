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
}

PhysicsKit::Pose TerrainCollider::CalculateTransform() const { return ToKit(GetTransform().GetPosition(), {}); }

void TerrainCollider::TransformChanged(int changes) {
    Super::TransformChanged(changes);
    SetShapePoseFromTransform();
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
    if (m_CreateTreeColliders) CreateTreeColliders(*data);
}

void TerrainCollider::Cleanup() {
    Super::Cleanup();
    ReleaseTreeColliders();
    m_HeightmapNode.Leave();
}

void TerrainCollider::CreateTreeColliders(TerrainData& data) {
    const Forest forest = {data.GetTreeDatabase(), GetTransform().GetPosition(),
                           GetITerrainManager()->GetHeightmapSize(data.GetHeightmap())};
    PhysicsKit::Scene& scene = *GetPhysicsScene();
    PhysicsKit::ActorDesc actorDesc;
    actorDesc.group = GetActorGroupForMessages(GetGameObject()->GetMessagesMask());
    PhysicsKit::ShapeDesc desc;
    desc.material = GetMaterialIndex();
    desc.userData = static_cast<Collider*>(this);

    for (int index = 0; index < forest.GetTreeCount(); ++index) {
        const TreeInstance& tree = forest.GetTree(index);
        const GameObject* prefab = forest.database.prototypes[size_t(tree.index)].prefab;
        const CapsuleCollider* capsule = prefab ? prefab->FindComponent<CapsuleCollider>() : nullptr;
        if (!capsule) continue;
        const float radius = std::abs(tree.widthScale) * capsule->GetRadius();
        const float height = std::max(std::abs(capsule->GetHeight() * tree.heightScale), kMinSize);
        desc.geometry =
            PhysicsKit::CapsuleGeometry{std::max(radius, kMinSize), std::max(height - 2 * radius, kMinSize)};
        desc.group = prefab->GetLayer();
        desc.localPose = ToKit(forest.GetRoot(index) + Scale(capsule->GetCenter(), tree.GetScale()), {});

        PhysicsKit::Actor* actor = scene.CreateActor(actorDesc);
        PhysicsKit::Shape* shape = actor ? actor->CreateShape(desc) : nullptr;
        if (!shape) {
            if (actor) scene.ReleaseActor(*actor);
            ReportErrorAbout(GetInstanceID(),
                             "Could not create tree colliders. Maybe there are more Trees then PhysX can handle?");
            return ReleaseTreeColliders();
        }
        m_TreeShapes.push_back(shape);
    }
}

void TerrainCollider::ReleaseTreeColliders() {
    for (PhysicsKit::Shape* shape : m_TreeShapes) shape->GetActor().GetScene().ReleaseActor(shape->GetActor());
    m_TreeShapes.clear();
}
