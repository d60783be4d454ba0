// The height field that the physics kit makes of a height map.
#include "Platform/Physics/HeightField.h"
#include "Runtime/Modules/IPhysics.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Physics/PhysicMaterial.h"
#include "Runtime/Terrain/Ground/Heightmap.h"
#include "Runtime/Terrain/TerrainCollider.h"
#include <utility>

int Heightmap::PhysicsMaterialIndex() const {
    PhysicMaterial* material = m_DefaultPhysicMaterial;
    return material ? material->GetMaterialIndex() : 0;
}

void Heightmap::CreateOrRefreshHeightField() {
    IPhysics* physics = GetIPhysics();
    if (!physics) return;
    if (IsEmpty()) return ReleaseHeightField();

    m_MaterialInHeightField = PhysicsMaterialIndex();
    PhysicsKit::HeightFieldSample sample = {};
    sample.material0 = sample.material1 = m_MaterialInHeightField & TerrainCollider::kSampleMaterialMask;
    sample.tessellated = true; // splits cells along the same diagonal as InterpolatedHeightAt
    TerrainVector<PhysicsKit::HeightFieldSample> samples(m_Heights.size(), sample);
    for (size_t i = 0; i < samples.size(); ++i) samples[i].height = m_Heights[i];

    const PhysicsKit::HeightFieldDesc desc = {m_Width, m_Height, samples};
    if (m_HeightField)
        m_HeightField->LoadFromDesc(desc);
    else
        m_HeightField = physics->CreateHeightField(desc);
}

// A material's index changes when the physics scene is replaced between levels.
PhysicsKit::HeightField* Heightmap::PhysicsHeightField() {
    if (!m_HeightField || m_MaterialInHeightField != PhysicsMaterialIndex()) CreateOrRefreshHeightField();
    return m_HeightField;
}

void Heightmap::AfterLoad() {
    CreateOrRefreshHeightField();
    m_Colliders.ForEach([](TerrainCollider& collider) { collider.Create(nullptr); });
}

// A collider isn't a user of the asset unless its terrain is enabled, so it is cleaned up here.
void Heightmap::ReleaseHeightField() {
    m_Colliders.ForEach([](TerrainCollider& collider) { collider.Cleanup(); });
    if (m_HeightField) GetIPhysics()->ReleaseHeightField(std::exchange(m_HeightField, nullptr));
}
