/*
 * Spawns and destroys a thousand objects that each made their own copy of a material and a mesh,
 * then checks that the copies go too. One material is handed to another renderer first and has to
 * survive.
 */
#include "Runtime/MeshRenderers/MeshFilter.h"
#include "Runtime/MeshRenderers/MeshRenderer.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Shaders/Material.h"
#include "Tests/Support/PackedGame.h"
#include <gmock/gmock.h>

// An endless level tints and reshapes all that it spawns.
TEST(OrphanedCopies, GoInTimeUnlessOthersTookThemOver) {
    constexpr int kEnemies = 1000, kSeconds = 10;
    PackedGame game({{"Empty", [](auto&) {}}});
    auto* heir = GameObject::Create("Heir")->AddComponent<MeshRenderer>();
    heir->SetMaterialCount(1);
    for (int i = 0; i < kEnemies; ++i) {
        GameObject* enemy = GameObject::Create("Enemy");
        Material* tinted = enemy->AddComponent<MeshRenderer>()->GetInstantiatedMaterial(0);
        enemy->AddComponent<MeshFilter>()->GetInstantiatedMesh();
        // The handover must come before the enemy is destroyed, while the material still belongs
        // to it.
        if (i == 0) heir->SetMaterialPPtr(0, tinted);
        DestroyObjectChecked(enemy);
    }
    Material* inherited = heir->GetMaterial(0);
    // 10 * 50 = 500 frames give the player time to clear away the copies.
    game.RunFrames(kSeconds * 50);
    EXPECT_EQ(FindObjectsOfClass<Mesh>().size(), 0u);
    EXPECT_THAT(FindObjectsOfClass<Material>(), testing::Contains(inherited));
    EXPECT_LT(FindObjectsOfClass<Material>().size(), 10u);
}
