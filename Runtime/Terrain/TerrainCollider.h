#pragma once
#include "Runtime/Core/MemberList.h"
#include "Runtime/Physics/Colliders/Collider.h"
#include "Runtime/Terrain/TerrainVector.h"

class CapsuleCollider;
class TerrainData;
struct Forest;

/// Makes a terrain solid: a height field at its game object's position, ignoring rotation and scale, and a
/// static capsule for each tree whose prefab has one. On the game object of a Terrain with the same asset, the capsules
/// follow felled and planted trees.
class TerrainCollider : public Collider {
    ENGINE_CLASS(TerrainCollider, Collider, 154)
public:
    static constexpr int kSampleMaterialMask = 0x7F; // the low bits of a material's index, which fit into a sample

    void SetTerrainData(PPtr<TerrainData> data);
    std::span<PhysicsKit::Shape* const> GetTreeShapes() const { return m_TreeShapes; }

    bool SupportsMaterial() const override { return false; } // the height map has its own material
    void Create(const Rigidbody* ignoredBody) override;
    void Cleanup() override;
    void TransformChanged(int changes) override;
    void OnTerrainChanged(int flags);

private:
    PhysicsKit::Pose CalculateTransform() const override;
    void ScaleChanged() override {}
    static void FitCapsule(PhysicsKit::ShapeDesc& desc, const CapsuleCollider& capsule, const Forest& forest, int tree);
    PhysicsKit::Shape* CreateTreeShape(const PhysicsKit::ShapeDesc& desc) const; // null if the kit refuses it
    void UpdateTreeColliders();
    void ReleaseTreeColliders();

    PPtr<TerrainData> m_TerrainData{0};
    bool m_CreateTreeColliders = true;
    MemberList<TerrainCollider>::Node m_HeightmapNode{this};
    TerrainVector<PhysicsKit::Shape*> m_TreeShapes; // each has an actor of its own
};
